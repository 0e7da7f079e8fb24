// Who hears the outcome of a request. The event names the object (formView, storeCallback), and the
// connection layer finds out through these interfaces what it can be told. What is gone is told nothing.
#pragma once

#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "os/base/JRef.h"
#include "os/base/String.h"

/// Who has heard how a request has ended.
enum class Hearer {
    Client,  // nobody else: the client shows the answer, or tells of the failure
    Script,  // a function has been called
    Gone     // there was a function, which has ended with its page
};

/// A form that was submitted to the server.
class SubmittingForm {
  public:
    virtual ~SubmittingForm() = default;
    /// Calls the function that the page gave for this outcome ("success" for status 200, else "fail"). The
    /// bytes are the answer as it came, of the given type.
    virtual Hearer callResultFunction(int status, const JRef<ByteStream*>& answer,
                                      const std::string& contentType) = 0;
    /// Whether its page would take a login page for a success: it has a function for one, and asks for no
    /// password itself.
    virtual bool mistakesLoginPages() const { return false; }
};

/// A script's download of a file.
class DownloadCaller {
  public:
    virtual ~DownloadCaller() = default;
    /// Where the script wants the file; empty for the download folder.
    virtual JRef<String*> targetPath() = 0;
    /// Calls the script's function for this outcome with the path.
    virtual Hearer downloadFinished(bool success, const JRef<String*>& path) = 0;
};

/// A page's app manager object, or a management screen, that installs an app.
class AppInstallCaller {
  public:
    virtual ~AppInstallCaller() = default;
    /// The install runs behind the unpacking dialog.
    virtual bool isSetupAppShowProgress() { return false; }
    virtual Hearer onSetupCallBack(bool success, const JRef<String*>& appId) = 0;
};

/// A page's app manager object, or a screen, that asks for the list of apps or removes one.
class AppListCaller {
  public:
    virtual ~AppListCaller() = default;
    virtual bool isGetAppsShowProgress() { return false; }
    /// AppDataInfos: the server's apps that aren't installed, then the installed ones.
    virtual void onGetAppsCallBack(bool success, const JRef<ArrayList*>& apps) = 0;
    /// The reason is empty when the user knows it already.
    virtual void onGetAppsFailure(const JRef<String*>& /*reason*/) { onGetAppsCallBack(false, nullptr); }
    virtual bool isRemoveAppShowProgress() { return false; }
    virtual void onRemoveCallBack(bool /*success*/) {}
};

struct RegistrationAnswer {
    int status = 0;  // 0: the server knows the user now. Else its fault's code, or the answer's status
    JRef<String*> text = String::nullString();  // of the fault
};

/// A script that registers the user.
class RegistrationCaller {
  public:
    virtual ~RegistrationCaller() = default;
    /// Calls the script's function for this outcome; false without one.
    virtual bool registrationAnswered(const RegistrationAnswer& answer) = 0;
    /// Whether it has one for a refusal, which the client then keeps to itself.
    virtual bool hearsRefusal() const = 0;
};

/// A screen of the native app store that waits for a list.
class StoreCaller {
  public:
    virtual ~StoreCaller() = default;
    /// The answer's text and the HttpRequestType it answers.
    virtual void processHttpResponse(const JRef<String*>& text, int requestType) = 0;
    /// No answer came, or one that is none; the user has been told, unless the request was a quiet one.
    virtual void requestFailed(int /*requestType*/) {}
};

/// A view that fetches its own content through a script's request: a page of a paged container, an embedded
/// browser. The session by which it can drop the request comes to View::processSessionId.
class AjaxView {
  public:
    virtual ~AjaxView() = default;
    virtual void processAjaxResponse(int status, const JRef<String*>& text) = 0;
    virtual void processAjaxInterrupt() {}
};

/// A page that is made of several, which it asks the server for one by one.
class GroupedPages {
  public:
    virtual ~GroupedPages() = default;
    virtual void pagecallback(int child, const JRef<String*>& markup) = 0;
};
