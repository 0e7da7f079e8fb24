// <handwriting>: a box that shows a handwritten text or a free drawing, made on a screen of its own. The
// field keeps the whole picture and each character in a folder below data/handwriting, which a page can open
// again by its name; the form sends the whole picture.
#pragma once

#include <set>
#include <vector>

#include "html/view/capture/CaptureBox.h"
#include "html/view/pens/penColorView.h"
#include "os/utils/Sizes.h"

class HandWritingView : public CaptureBox {
  public:
    using Images = std::vector<std::shared_ptr<UIImage>>;

    explicit HandWritingView(Element* element);
    ~HandWritingView() override;
    void removeView() override;

    /// Takes an existing folder as its own, with what was saved there.
    bool preLoad(const std::string& folder);
    /// Empty until the field has a folder.
    const std::string& getShortFolderName() const { return folderName_; }
    /// Of all fields of all open pages, and of all that has been written for open apps.
    static std::set<std::string> foldersInUse();

    /// What the screen starts with, and leaves for the next time.
    struct Pen {
        bool isTuYaMode = false;  // drawing freely, not writing characters
        int colorIndex = penColorView::Black;
        int penSize = Utils::getPixelByDp(10);
        int tuYaPenSize = Utils::getPixelByDp(5);

        int& size() { return isTuYaMode ? tuYaPenSize : penSize; }
        UIColor color() const { return UIColor::colorWithARGB(penColorView::Colors[colorIndex]); }
    } pen;

    /// The saved characters, up to the first that is missing.
    Images smallImages() const;
    /// In place of all that was saved before. A failure is told to the user.
    bool saveFullImageWithImage(const std::shared_ptr<UIImage>& fullImage, const Images& characters);
    /// Deletes the saved characters, up to the first that is missing. The whole picture stays.
    void removeAllSmallImage();

    /// The files go too.
    void clearInput() override;
    /// A form's reset leaves the folder as it is: the page may load it again. What is written next gets
    /// another one, unless the markup names a folder.
    void setDefaultValue() override;
    /// The whole picture and the characters, so that the text can be written on.
    std::optional<KeptValue> getCacheValue() override;
    void setCacheValue(const KeptValue& kept) override;

  private:
    bool hasContent() const override { return !filePath().empty(); }
    void paintValue(Graphics& graphics, const RectExt& area) override;
    void fetch() override;

    std::string pathOf(const std::string& fileName) const;
    std::string pathOfCharacter(size_t index) const;
    std::string nameOfFullImage() const;
    void createImageFolder();
    void removeFilesBut(const std::vector<std::string>& kept) const;
    void take(const std::string& path);

    std::string folderName_;
    std::string writtenFolder_;  // which the screen was opened for
    std::weak_ptr<UIViewController> screen_;
    JRef<ImageExt*> fullImage_;
};
