// Prepares a mail and hands it to the user's mail program. Nothing is sent without the user.
#pragma once

#include <string>
#include <vector>

#include "os/base/Object.h"

class MailManager : public Object {
  public:
    struct Attachment {
        std::string path;  // empty for a file that the page may not read
        std::string mimeType;
        std::string fileName;
        std::string originalPath;  // as the script wrote it
    };

    std::string to, cc, bcc;  // addresses with ";" between them
    std::string subject, body;
    std::vector<Attachment> attachmentArray;

    static std::vector<std::string> splitRecipients(const std::string& addresses);
    /// The user is told when there is no mail program, when it fails, and when a file is left out.
    void displayComposerSheet() const;
};
