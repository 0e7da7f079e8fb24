// The screens on which the user finishes a mail or text message. Writing itself happens in another program:
// once the screen has appeared the draft is handed over there and the result reported; whoever presented the
// screen dismisses it then.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/base/NSData.h"
#include "platform/screens/UIViewController.h"
#include "platform/services/OtherPrograms.h"

enum class ComposeResult { Cancelled = 0, Saved = 1, Sent = 2, Failed = 3 };

class MFMailComposeViewController : public UIViewController {
  public:
    static bool canSendMail();
    /// Where the attachments of drafts lie, each in a folder of its own; the system's temporary folder unless
    /// set. Whoever sets it tidies up there.
    static void setFilesFolder(const std::string& folder);

    void setToRecipients(const std::vector<std::string>& addresses) { mail_.to = addresses; }
    void setCcRecipients(const std::vector<std::string>& addresses) { mail_.copies = addresses; }
    void setBccRecipients(const std::vector<std::string>& addresses) { mail_.blindCopies = addresses; }
    void setSubject(const std::string& subject) { mail_.subject = subject; }
    void setMessageBody(const std::string& text) { mail_.text = text; }
    /// False when the file can't be put where the mail program finds it.
    bool addAttachmentData(const NSData& data, const std::string& mimeType, const std::string& fileName);
    /// Saved: the draft lies in the mail program. Whether it is sent there nobody tells.
    void setFinished(std::function<void(ComposeResult)> finished) { finished_ = std::move(finished); }

    void viewDidAppear(bool animated) override;

  private:
    MailDraft mail_;
    std::function<void(ComposeResult)> finished_;
};

class MFMessageComposeViewController : public UIViewController {
  public:
    /// False on devices without a telephone.
    static bool canSendText();

    void setRecipients(const std::vector<std::string>& numbers) { recipients_ = numbers; }
    void setBody(const std::string& text) { body_ = text; }
    void setFinished(std::function<void(ComposeResult)> finished) { finished_ = std::move(finished); }

    void viewDidAppear(bool animated) override;

  private:
    std::vector<std::string> recipients_;
    std::string body_;
    std::function<void(ComposeResult)> finished_;
};
