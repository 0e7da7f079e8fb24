// What the inputs share whose value the user fetches from elsewhere: a file, a photo, a bar code, a
// signature. The field shows its content or its prompt, has a button that fetches and one that clears, can be
// required, and sends its file with the form.
#pragma once

#include <string>

#include "html/view/form/DropDownControl.h"

class CaptureField : public DropDownControl {
  public:
    ~CaptureField() override;

    /// The free width, and one line's height.
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int partAt(PointExt point) override;
    void onTap(int part) override;
    /// With validate="required" the value must not be empty.
    bool isValidateViewSuccess() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    /// A form's reset clears the field.
    void setDefaultValue() override { clearInput(); }
    /// The file, or without one the value.
    std::optional<KeptValue> getCacheValue() override;

    /// What the clear button does. The base forgets file and value.
    virtual void clearInput();
    /// Calls the page's global function that "savedcallback" names, which may close the page. False when
    /// there is none.
    bool savedCallback(const JRef<String*>& path);
    /// The whole path of the file that the form would send; empty when there is none.
    const std::string& filePath() const { return filePath_; }
    /// For who is about to write a new file there: other fields that hold the one of that name keep it, as a
    /// copy. They would send what they don't show.
    static void makeRoomAt(const std::string& path, const CaptureField* writer);

    JRef<String*> getPrompt() const;
    void setPrompt(const JRef<String*>& prompt);

  protected:
    enum Part { ButtonPart = WholeView, ContentPart, ClearPart };

    /// The icon is the bundle's picture in the button; null for a field without that button.
    CaptureField(Element* element, const char* icon);
    void initCssProperties() override;
    void loadImages() override;

    /// Whether there is something to show in place of the prompt, and so to clear.
    virtual bool hasContent() const = 0;
    /// The area lies inside the paddings and ends before the clear button.
    virtual void paintValue(Graphics& graphics, const RectExt& area) = 0;
    /// The button was tapped.
    virtual void fetch() = 0;
    /// The rest of the field was tapped.
    virtual void onContentTap() { fetch(); }
    /// Adds what a valid, enabled field with a name sends: the base its file, also when that is none.
    virtual void putValue(LinkerHashMap& values, const JRef<String*>& key);

    // The look of a one-line field; CaptureBox has another.
    /// Empty while none is shown.
    virtual RectExt clearButtonArea() const;
    virtual const char* clearButtonImage(bool pressed) const;
    virtual void paintPrompt(Graphics& graphics, const RectExt& area);
    unsigned promptColor() const;
    /// One line in the field's font, colour and alignment.
    void paintLine(Graphics& graphics, const JRef<String*>& text, const RectExt& area) const;
    /// As large as fits, in its own proportions, in the middle.
    static void paintFitted(Graphics& graphics, const JRef<ImageExt*>& image, const RectExt& area);

    /// Makes it the file that is sent, and the value "tempfilepath:PATH". A path that the user didn't pick
    /// and the field didn't write must have passed FormValues::mayBeNamedByPage.
    void setFilePath(const std::string& path);

  private:
    void paintContent(Graphics& graphics, const RectExt& textArea) final;

    const bool hasButton_;
    std::string filePath_;
    JRef<ImageExt*> clearImage_;
    JRef<ImageExt*> pressedClearImage_;
};
