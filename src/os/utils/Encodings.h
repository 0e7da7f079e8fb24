// Texts in the standard encodings: Base64, MD5, references of XML, escapes of addresses and forms.
#pragma once

#include <optional>
#include <string>

#include "os/base/ByteStream.h"
#include "os/base/JRef.h"
#include "os/base/String.h"

namespace Utils {

JRef<String*> base64Encode(const JRef<String*>& text, bool lineBreaks = false);
JRef<String*> base64Encode(const char* bytes, int count, bool lineBreaks = false);
JRef<String*> base64EncodeByte(const JRef<ByteStream*>& bytes);
/// For Base64 that carries text: ends at the first zero byte.
JRef<String*> base64Decode(const JRef<String*>& text);
/// All bytes; none for a text with other than ASCII characters.
JRef<ByteStream*> base64DecodeByte(const JRef<String*>& text);

/// 32 lower-case hexadecimal digits.
JRef<ByteStream*> md5(const JRef<String*>& text);

/// For texts that are put into markup. "&amp;" and "&nbsp;" in the text stay as they are.
JRef<String*> escapexml(const JRef<String*>& text);
/// References become their characters, tabs become spaces; what is no reference stays.
JRef<String*> unescapeXml(const JRef<String*>& text);

/// Markup, scripts and answers that may have come in another encoding: the one that they or their content
/// type name, or else that of older Chinese editors, GB 18030. What is UTF-8 stays as it is, unless the type
/// names an encoding in which the same few letters make sense.
JRef<String*> inUtf8(const JRef<String*>& text, const std::string& contentType = {});

/// As forms encode values: a blank becomes "+", all but ASCII letters and digits "%XX".
JRef<String*> urlEncoding(const JRef<ByteStream*>& bytes);
/// "%XX" read as UTF-8, "+" stays; none when no text comes out.
std::optional<std::string> URLDecodedString(const std::string& text);

}  // namespace Utils
