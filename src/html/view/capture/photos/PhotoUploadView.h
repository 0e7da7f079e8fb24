// <photoupload>: gathers a few photos from the camera and the album, shows them in a strip and sends each
// with its form. They lie in a folder of their own below data/camera, by whose name a page gets them back
// later.
#pragma once

#include "html/view/capture/photos/PhotoScreens.h"
#include "html/view/core/View.h"
#include "html/view/form/Field.h"
#include "markup/HtmlIds.h"

class PhotoUploadUIView;
class UIActionSheet;

class PhotoUploadView : public View, public Field {
  public:
    explicit PhotoUploadView(Element* element);
    ~PhotoUploadView() override;
    void removeView() override;

    /// The free width and the parent's height, unless the style says otherwise.
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void initCssProperties() override;
    void createSysView() override;
    void placeNativeParts() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    void setDefaultValue() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    std::optional<KeptValue> getCacheValue() override;
    void setCacheValue(const KeptValue& kept) override;

    // For scripts.
    PhotoCollection& photos() const { return *photos_; }
    /// Of the photo that is shown; -1 without any.
    int getCurrentIndex() const;
    const std::string& getRootPath() const;
    const std::string& getFolerName() const { return folderName_; }
    /// Opens the camera, or lets the user choose between it and the album. Not while the field is locked.
    void openCameraUpload(bool choose);
    /// Shows the photos of another folder; false, and nothing changed, when there is none of that name.
    bool preLoad(const std::string& folderName);

    // For the strip.
    void onScroll() { runLink(AttrOnscroll); }
    void showPhotoView();
    /// With its file and its row.
    void deletePhoto(int index);

  private:
    bool holds(const KeptValue& kept);
    void useFolder(const std::string& folderName, const char* pathEnd);
    std::string newFolderName() const;
    void askForSource();
    void gather(PhotoScreen::Kind from);
    void take(const std::shared_ptr<PhotoCollection>& gathered);
    void takeRest(PhotoCollection& gathered);
    void add(const std::string& file, const std::string& description, const std::string& imageUrl);
    void keepCopyOf(const std::string& path);
    void closeSheet();
    void reloadStrip(int index);
    void runLink(int attributeId);

    std::string folderName_;
    std::shared_ptr<PhotoCollection> photos_;  // another folder has another one
    std::shared_ptr<PhotoUploadUIView> strip_;
    std::weak_ptr<UIActionSheet> sheet_;  // that asks where the photos come from
};
