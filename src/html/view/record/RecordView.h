// <input type="record">: the user records voice memos and chooses one of them, which the form sends. The
// button opens the recording screen; a tap on the chosen memo plays it in the list of all.
#pragma once

#include "html/view/capture/CaptureField.h"
#include "html/view/record/Recording.h"

class UIViewController;

class RecordView : public CaptureField {
  public:
    explicit RecordView(Element* element);
    ~RecordView() override;
    void removeView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int handleOtherEvent(EventObj& event) override;
    JRef<String*> getValue() override;
    bool isValidateViewSuccess() override { return true; }
    void clearInput() override;
    /// A form's reset takes the memos off the list, too: the next report has its own.
    void setDefaultValue() override;
    /// All memos, with the chosen one marked.
    std::optional<KeptValue> getCacheValue() override;
    void setCacheValue(const KeptValue& kept) override;

    /// The chosen recording, or none.
    const std::shared_ptr<Recording>& getSelectInfo() const { return chosen_; }
    /// Those whose files are still there: clearing the cache takes them.
    const std::shared_ptr<Recordings>& recordings();
    /// One from a screen that was open while the field got others, as those of a draft; the only marked one.
    void add(const std::shared_ptr<Recording>& memo);

    /// Under it the field makes a folder of its own, once.
    const std::string& getRecordFolderPath() const { return folderPath_; }
    void setRecordFolderPath(const std::string& link);
    void tryCreateRecordFolderIfNeed() override;
    /// That folder, as a link with a slash at its end.
    const std::string& recordFolder() const { return recordFolder_; }

    double maxTime;  // seconds

  private:
    void loadImages() override;
    bool hasContent() const override { return chosen_ != nullptr; }
    void paintValue(Graphics& graphics, const RectExt& area) override;
    void fetch() override;
    void onContentTap() override;
    bool createFolder(const std::string& link);
    /// The field's copy of a memo from an open list, if the page has loaded its draft meanwhile.
    std::shared_ptr<Recording> own(const std::shared_ptr<Recording>& listed) const;
    void present(const std::shared_ptr<UIViewController>& screen);

    std::shared_ptr<Recordings> recordings_ = std::make_shared<Recordings>();
    std::shared_ptr<Recording> chosen_;
    std::string folderPath_;
    std::string recordFolder_;
    JRef<ImageExt*> fileIcon_;
    std::weak_ptr<UIViewController> screen_;  // recorder or list, while it is open for this field
};
