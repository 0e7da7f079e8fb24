// What the stand-in server and its tests talk about: a request as it came, an answer as it goes, and the
// rules that make an answer late, short, wrong or missing.
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace standin {

using Headers = std::vector<std::pair<std::string, std::string>>;

/// The first header of that name in any case; empty when missing.
std::string header(const Headers& headers, const std::string& name);

struct Request {
    std::string method;
    std::string path;
    Headers headers;   // in their order, names as sent
    std::string body;  // in the list of requests only its first megabyte
    size_t bodySize = 0;
    size_t bodyHash = 0;  // std::hash of the whole body

    std::string operator[](const std::string& name) const { return header(headers, name); }
    /// The entries "key:value" + zero byte of a platform request's body.
    Headers fields() const;
    /// The value of one of them.
    std::string field(const std::string& name) const { return header(fields(), name); }
};

struct Answer {
    int status = 200;
    Headers headers;
    std::string body;
};

/// Changes the answers to requests that it fits; the rule added last is looked at first.
struct Rule {
    Headers when = {};     // request headers and their values; "path" is the path; none: every request
    int times = -1;        // so often; -1: always
    int delay = 0;         // milliseconds before the answer begins
    int status = 0;        // 0: as it would have been
    Headers headers = {};  // set, or with an empty value taken away
    std::optional<std::string> body = {};  // in place of the answer's
    long cut = -1;                         // the connection ends after so many bytes of the answer's body
    long take = -1;                        // the connection ends after so many bytes of the request's body
    long pace = 0;                         // bytes a second; 0: at once
    bool silent = false;                   // never answers
    bool nonsense = false;                 // sends what is no HTTP at all
};

}  // namespace standin
