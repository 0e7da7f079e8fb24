// What a server says about an answer in its header "Content-Disposition".
#pragma once

#include <string>

struct ContentDisposition {
    explicit ContentDisposition(const std::string& header);

    bool isGiven;
    bool isInline;  // to be shown, not to be kept

    /// The file's name without a path; empty when the server gives none. The platform writes names in Base64,
    /// other servers as they are or with percent escapes.
    std::string fileName(bool mayBeBase64) const;

  private:
    std::string name_;         // as it stands there, without its quotation marks
    std::string unicodeName_;  // the one for clients that know more than English letters
};
