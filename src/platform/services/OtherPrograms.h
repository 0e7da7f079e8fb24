// Hands addresses, files and mails over to the other programs of the machine. No shell is involved, and
// nothing is ever run: web pages, mail and calls open at once, other schemes after the user has agreed,
// programs never.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/device/NSURL.h"

struct MailDraft {
    std::vector<std::string> to, copies, blindCopies;
    std::string subject;
    std::string text;
    std::vector<std::string> files;  // paths
};

class OtherPrograms {
  public:
    /// What does the real work; a test sets its own.
    struct Backend {
        virtual ~Backend() = default;
        /// Whether some program opens addresses of this scheme.
        virtual bool handlesScheme(const std::string& scheme) = 0;
        /// Starts the program with these arguments, each one word; false when it can't be started.
        virtual bool start(const std::string& program, const std::vector<std::string>& arguments) = 0;
        /// Starts the program for this file. That there is none may turn out later: `failed` is called then.
        virtual bool show(const std::string& path, std::function<void()> failed) = 0;
        /// Asks the user; the answer comes on the main thread.
        virtual void ask(const std::string& question, std::function<void(bool)> answer) = 0;
        /// Whether the device sends text messages ("sms" is started for them).
        virtual bool sendsTexts() { return false; }
    };
    static OtherPrograms& shared();
    /// None: back to the desktop's own.
    void setBackend(std::shared_ptr<Backend> backend);

    bool canOpen(const NSURL& url);
    /// True when it was handed over or the user is being asked.
    bool open(const NSURL& url);
    /// Opens the program that shows files of this kind. Programs, scripts and starters are refused.
    /// `failed` is called when the desktop takes the file and then finds no program for it.
    bool openFile(const std::string& path, std::function<void()> failed = {});
    /// Opens the user's mail program with a draft.
    bool composeMail(const MailDraft& mail);
    bool canSendTexts() const;
    bool sendText(const std::vector<std::string>& recipients, const std::string& text);

    /// Everything that was handed over in this run.
    const std::vector<std::string>& opened() const { return opened_; }

  private:
    OtherPrograms();
    bool handOver(const std::string& program, const std::vector<std::string>& arguments,
                  const std::string& what);
    std::shared_ptr<Backend> backend_;
    std::vector<std::string> opened_;
};

/// Notes instead of starting. Agrees to every question unless told otherwise.
struct RecordingPrograms : OtherPrograms::Backend {
    std::vector<std::string> schemes{"http", "https", "mailto", "tel"};
    bool agrees = true;
    bool texts = false;
    bool showsFiles = true;
    std::vector<std::vector<std::string>> started;  // program and arguments
    std::vector<std::string> questions;

    bool handlesScheme(const std::string& scheme) override;
    bool start(const std::string& program, const std::vector<std::string>& arguments) override;
    bool show(const std::string& path, std::function<void()> failed) override;
    void ask(const std::string& question, std::function<void(bool)> answer) override;
    bool sendsTexts() override { return texts; }
};
