// Addresses and headers as pages, scripts and servers write them, made fit to be sent or compared.
#pragma once

#include <optional>
#include <string>

#include "os/base/ByteStream.h"
#include "platform/device/NSURL.h"

class HttpRequest;

/// Escapes what can't stand in an address and leaves valid escapes alone, so that "%26" in a value stays one.
/// None when no web address comes out.
std::optional<NSURL> webAddress(const std::string& text);
std::optional<NSURL> webAddress(const JRef<ByteStream*>& text);

/// Whether the text can stand in a request's header: a line break would begin a header of its own.
bool isHeaderText(const std::string& text);
/// The name of a request's header: no blanks and no colon either.
bool isHeaderName(const std::string& text);
/// Adds what a page or a script gives. Blanks and line ends around the value go, as answers that became a
/// part of it often end with one. What can't stand in a header is left out, with a line in the log.
void addGivenHeader(HttpRequest& request, const std::string& name, const std::string& value);
/// What an answer's header says, in small letters and without blanks: "Text/XML; charset=UTF-8" is
/// "text/xml;charset=utf-8".
std::string plainHeader(std::string_view value);
