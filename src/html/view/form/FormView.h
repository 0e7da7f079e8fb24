// A form: a block that collects the values of the controls in it, and sends them to the server, or hands them
// to another page of the app. What happens to them is said by the form's attributes; "script:..." links of
// the page take them as well. FormViewSubmit.cpp holds all kinds of sending.
#pragma once

#include <memory>
#include <vector>

#include "html/ViewRoles.h"
#include "html/view/core/BlockView.h"

class PreviewDataInfo;
class SubmitFormEvent;

class FormView : public BlockView, public FormRole {
  public:
    explicit FormView(Element* element);
    ~FormView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;

    // ---- Values
    /// Names and values in the order of the controls. A value that its control refuses ends the list; the
    /// user is told by that control, and nothing is submitted.
    JRef<LinkerHashMap*> getPostParams() override;
    /// The same as a list of DirectFormSubmitInfo, for scripts.
    JRef<ArrayList*> getSubmitData();
    /// Gives every control the value that the markup gave it.
    virtual void reset();

    /// A file that a control adds beside its values, while these are collected. Several may share a name.
    struct Attachment {
        std::string path, name, description;
        int place = 0;  // so many values stand before it
    };
    void addAttachment(Attachment file) { attachments_.push_back(std::move(file)); }

    // ---- Sending
    /// Sends the values as "urltype" and "action" say.
    virtual void submit();
    /// Whether the values go to a page of the app and not to the server.
    bool isLocalAction() const;
    /// A page gets the ticks of one name as one value. A script gets them so only if the action says plainly
    /// that it is a page of the app: it may send them on to a server.
    bool joinsTicks() const;
    /// Asks for a preview of a document with the form's values.
    void previewSubmit(const JRef<String*>& link);
    /// The filled-in form as the connection module takes it; none when a control refuses its value or a file
    /// can't be read, which the user is told.
    std::unique_ptr<SubmitFormEvent> getFormSubmitEvent();

    // ---- For the page's scripts
    const JRef<String*>& getTarget() const { return target; }
    void setTarget(const JRef<String*>& newTarget);
    bool getHideProcess() const { return hidesProgress_; }
    void setHideProcess(const JRef<String*>& text) {
        hidesProgress_ = text && text->equalsIgnoreCase("true");
    }
    /// The direct children; the runs of one text count once.
    int getChildViews() const;

  private:
    JRef<String*> resolvedAction() const;
    JRef<String*> charset() const;
    /// A LinkTarget. A script may have set any name.
    char targetCode() const;
    /// None when there is nothing to send.
    JRef<PreviewDataInfo*> previewRequest(const JRef<String*>& link);
    void submitForSignature(const JRef<String*>& kind);
    void processSubmitToLocalPage();
    void submitToServer();
    void download();
    void downloadAndOpen();

    bool isReadByScript_ = false;
    bool hidesProgress_ = false;
    std::vector<Attachment> attachments_;  // of the last collection
};
