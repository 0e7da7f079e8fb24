// <handsign>: a box that shows a signature. A tap opens a square to sign on; the form sends the result as a
// PNG file.
#pragma once

#include <optional>

#include "html/js/engine/ScriptValue.h"
#include "html/view/capture/CaptureBox.h"
#include "platform/loop/RunLoop.h"

class IdiographView;

class HandSignView : public CaptureBox {
  public:
    explicit HandSignView(Element* element);
    ~HandSignView() override;

    void showIdiographView();
    void clearPaintPlane();
    /// Empty while it isn't signed.
    const std::string& getHandSignImagePath() const { return filePath(); }

    int getPenSize() const;
    void setPenSize(int size);
    /// As a script has set it.
    const JRef<String*>& getPenColorText() const { return penColorText_; }
    /// Counts from the next signing on.
    void setPenColor(const JRef<String*>& text);

    /// Called so many seconds after a signing, in place of "savedcallback".
    ScriptObject onSignFinish;
    int timerInterval = 3;

    void clearInput() override;
    /// The pad may be open, and what is on it is for the next record: the last one's signature leaves it.
    void setDefaultValue() override { setCacheValue({}); }
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    void setCacheValue(const KeptValue& kept) override;
    /// A signature doesn't outlive a change of its field's look. It does when the field is hidden and shown.
    void setCssStyleFromJS(const JRef<String*>& property, const JRef<String*>& text, int code) override;
    void removeView() override;

  private:
    bool hasContent() const override { return !filePath().empty(); }
    void paintValue(Graphics& graphics, const RectExt& area) override;
    void fetch() override { showIdiographView(); }

    void removeIdiographView();
    void confirm(const std::shared_ptr<UIImage>& drawn);
    void finishLater();
    std::function<void()> holdFinish() override;
    bool saveSignToFile(const std::shared_ptr<UIImage>& signature);
    std::string pathToSaveAt();
    void take(const std::shared_ptr<UIImage>& signature, const std::string& path);
    /// Link to the picture over which the next signing begins.
    JRef<String*> earlier() const;

    const bool showMode_;
    std::optional<int> penSize_;  // of an attribute or a script; else the style's counts
    std::optional<unsigned> penColor_;
    JRef<String*> penColorText_ = newString("#000000");
    JRef<ImageExt*> signature_;
    JRef<String*> earlier_;  // the same while the field holds none
    std::weak_ptr<IdiographView> pad_;
    bool isFinishDue_ = false;         // it has been signed, and the function hasn't been called
    RunLoop::CallId finishTimer_ = 0;  // none also while that waits for the user
};
