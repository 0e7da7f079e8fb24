// Hands addresses and files over to the other programs of the machine. No shell is involved, and nothing is
// ever run: web pages, mail and calls open at once, other schemes after the user has agreed, programs never.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/device/NSURL.h"

class OtherPrograms {
  public:
    /// What does the real work; a test sets its own.
    struct Backend {
        virtual ~Backend() = default;
        /// Whether some program opens addresses of this scheme.
        virtual bool handlesScheme(const std::string& scheme) = 0;
        /// Starts the program with these arguments, each one word; false when it can't be started.
        virtual bool start(const std::string& program, const std::vector<std::string>& arguments) = 0;
        /// Asks the user; the answer comes on the main thread.
        virtual void ask(const std::string& question, std::function<void(bool)> answer) = 0;
    };
    static OtherPrograms& shared();
    void setBackend(std::shared_ptr<Backend> backend);

    bool canOpen(const NSURL& url);
    /// True when it was handed over or the user is being asked.
    bool open(const NSURL& url);
    /// Offers a file to the program that shows files of its kind; programs and starters are refused.
    bool openFile(const std::string& path);
    /// Opens the user's mail program with a new message.
    bool composeMail(const std::vector<std::string>& to, const std::vector<std::string>& copies,
                     const std::vector<std::string>& blindCopies, const std::string& subject,
                     const std::string& text, const std::vector<std::string>& files);

    /// Everything that was handed over in this run.
    const std::vector<std::string>& opened() const { return opened_; }

  private:
    OtherPrograms();
    std::shared_ptr<Backend> backend_;
    std::vector<std::string> opened_;
};

/// Notes instead of starting. Agrees to every question unless told otherwise.
struct RecordingPrograms : OtherPrograms::Backend {
    std::vector<std::string> schemes{"http", "https", "mailto", "tel"};
    bool agrees = true;
    std::vector<std::vector<std::string>> started;  // program and arguments
    std::vector<std::string> questions;

    bool handlesScheme(const std::string& scheme) override;
    bool start(const std::string& program, const std::vector<std::string>& arguments) override;
    void ask(const std::string& question, std::function<void(bool)> answer) override;
};
