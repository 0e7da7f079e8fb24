// Between a scanner screen and who wants a code, an input or a script: opens the screen that suits the system
// and keeps what was read last.
#pragma once

#include <functional>
#include <string>

#include "os/base/Object.h"
#include "os/base/String.h"

/// What the screens that read codes offer.
class ScannerScreen {
  public:
    /// Called at most once, while the screen closes; never when the user gives up.
    virtual void setDelegate(std::function<void(const std::string& text)> read) = 0;

  protected:
    ~ScannerScreen() = default;
};

class HtmlPage;

class DecodeWindow : public Object {
  public:
    /// Without a camera that the app may use, an alert is all that happens.
    void showDecodeView(HtmlPage& page);

    const std::string& result() const { return result_; }
    /// When it was read: "2014-03-05 14:05:00".
    const std::string& time() const { return time_; }
    /// Whether a code has ever been read.
    bool isSuccess() const { return !time_.empty(); }

  protected:
    /// A code has been read.
    virtual void dealDecordValue() = 0;

  private:
    void decordHasFinished(const std::string& text);

    std::string result_;
    std::string time_;
};
