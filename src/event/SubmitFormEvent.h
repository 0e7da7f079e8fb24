// A filled-in form on its way to the server. The maps' keys are a contract with the connection module:
// "url", "enctype" (1 or 2), "charset", "method" (1 GET, 2 POST) and "#name" for values; for files
// "@name.filename" and "@name.data=SIZE" with the file's path.
#pragma once

#include <memory>
#include <optional>

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"

class TakenFile;
class UnderWay;

/// A file of the form, by its path.
class SentFile : public ByteStream {
  public:
    explicit SentFile(const std::string& path) : ByteStream(path.c_str()) {}
    /// What it holds now is sent, whatever becomes of it before the server wants it.
    void take();
    /// Empty when there is none, or none that may be read.
    std::string readablePath() const;
    const std::shared_ptr<const TakenFile>& taken() const { return taken_; }

  private:
    std::shared_ptr<const TakenFile> taken_;
};

class SubmitFormEvent : public EventObj {
  public:
    SubmitFormEvent() : EventObj(EventSubmitForm) {}
    JRef<LinkerHashMap*> headers = new LinkerHashMap();  // how to send it, then the values
    JRef<LinkerHashMap*> params = new LinkerHashMap();   // the files
    JRef<String*> url;
    JRef<String*> enctype;
    JRef<String*> charset = newString("GB2312");
    JRef<String*> method;
    JRef<String*> appId_ = newString("");
    char target = 0;                       // a LinkTarget
    JRef<String*> pageId = newString("");  // the uniqueId of the page with the form
    int requestType = 5;                   // an HttpRequestType
    int64_t pushId = 0;
    JRef<String*> pushText = newString("");
    bool hideProgress = false;
    bool isUnasked = false;  // see RequestFields
    JRef<Object*> caller;    // a SubmittingForm, or none
    std::shared_ptr<UnderWay> underWay;

    /// The path in a value that stands for a file ("tempfilepath:..."); none for any other value.
    static std::optional<std::string> fileOf(const JRef<String*>& value);
    /// Says by url, enctype, charset and method how to send it. Comes before the values.
    void addAddress();
    void addValue(const std::string& name, const std::string& value);
    void addFile(const std::string& name, const std::string& path,
                 const std::optional<std::string>& description = {});
    /// Comes before the user and the page's scripts go on.
    void takeFiles();
    /// Another text for other values. Files that were taken are others each time.
    std::string contents() const { return contentsOf(*headers, *params); }
    static std::string contentsOf(const LinkerHashMap& headers, const LinkerHashMap& params);
};
