// An input of type "file": shows the name of the file that its form will send. A tap opens the chooser.
#pragma once

#include <optional>

#include "html/view/capture/CaptureField.h"
#include "html/view/files/FileBrowserSelectView.h"

class InputFileView : public CaptureField, public FileChoiceRole {
  public:
    explicit InputFileView(Element* element);

    /// Opens the chooser at the folder of the present file, else at the default folder.
    void click();
    void fileChosen(const JRef<String*>& path) override;
    /// A file that the page may not send leaves the field without one.
    void setValue(const JRef<String*>& link) override;
    JRef<String*> getValue() override;
    /// As markup, script or chooser gave it.
    const JRef<String*>& getValueWithoutHandled() const { return rawValue_; }
    /// Unlike a reset, this satisfies "required".
    void clearInput() override { setValue(nullptr); }
    void setDefaultValue() override;

    JRef<String*> getCtrlName() override { return newString("file"); }
    std::optional<KeptValue> getCacheValue() override;
    void setCacheValue(const KeptValue& kept) override;
    /// Whether it keeps the file that it has rather than take that one.
    bool holds(const KeptValue& kept) const;
    /// The page is about to keep the field under this key, or to fill it with what is kept there.
    void noteSave(const std::string& key);
    void noteLoad(const std::string& key);
    void childViewOnStart() override { isJustChosen_ = false; }

    JRef<String*> getType() const;
    const JRef<String*>& getDefaultPath() const { return defaultPath_; }
    /// The field shows the folder's name until a file is chosen.
    void setDefaultPath(const JRef<String*>& link);

  private:
    bool hasContent() const override;
    void paintValue(Graphics& graphics, const RectExt& area) override;
    void fetch() override { click(); }
    JRef<ImageExt*> buttonIcon() override;

    std::string resolved(const JRef<String*>& link);
    /// By which drafts tell one choice from the next.
    std::string nameInDraft() const;
    void setResultFilePath(const JRef<String*>& raw, const std::string& path);
    const std::string& shownPath() const { return filePath().empty() ? shownFolder_ : filePath(); }

    JRef<String*> rawValue_;
    JRef<String*> defaultPath_;
    std::string shownFolder_;
    std::string nameInDraft_;  // of a file that a draft has brought
    /// Another key may be another record's, whose file had the same path.
    struct Save {
        std::string key;
        std::string name;
    };
    std::optional<Save> lastSave_;
    /// The page hasn't started again since, nor emptied the field: the draft that it may load is older.
    bool isJustChosen_ = false;
};
