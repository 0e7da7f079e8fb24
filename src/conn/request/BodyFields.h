// The body of a platform request: entries "key:value", each ended by a zero byte.
#pragma once

#include "os/base/ByteStream.h"

namespace BodyFields {

/// What stands for "$" and ":" in the key of a form's or download's entry.
std::string escapedKey(const JRef<ByteStream*>& key);
/// The key goes in as it is.
void append(ByteStream& body, const std::string& key, const JRef<ByteStream*>& value);
void append(ByteStream& body, const std::string& key, const std::string& value);
/// Whether the value is the path of a file whose bytes are sent in its place.
bool isFile(const std::string& escapedKey);

}  // namespace BodyFields
