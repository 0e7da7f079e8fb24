// <album>: a grid of thumbnails with captions, one for each child element. A tap opens the photo on a page of
// its own, where swipes lead through the album; the neighbours of the photo shown are fetched ahead.
#pragma once

#include <vector>

#include "html/view/album/PhotoInfo.h"
#include "html/view/album/Thumbnails.h"
#include "html/view/core/TouchedRoles.h"

class FilePreview;

class AlbumView : public View, public ChangingPartsRole {
  public:
    explicit AlbumView(Element* element);
    ~AlbumView() override;

    const std::vector<JRef<PhotoInfo*>>& photos() const { return photos_; }
    /// Of the first photo with that id, in any letter case; -1 when there is none.
    int indexOfPhoto(const JRef<String*>& photoId) const;
    /// At the end for an index outside the list.
    void addPhoto(const JRef<PhotoInfo*>& photo, int index);
    bool removePhotoAt(int index);

    /// Moves the preview to the next photo or the one before, if there is one.
    void getLargerImage(FilePreview& preview, bool forward);
    /// What the preview shows until it has the photo itself; may be none.
    std::shared_ptr<UIImage> standInOfShownPhoto();

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt point) override;
    const Object* thingIn(int index) const override { return photos_[size_t(index)].get(); }
    void onTap(int index) override;
    void setNSImageBody(const NSData& data, bool isGif, const JRef<String*>& address,
                        bool mayBeKept) override;
    void deleteNetRequest() override;
    void childViewOnStart() override;

  private:
    int count() const { return int(photos_.size()); }
    /// Without the caption's row below it.
    RectExt cellOf(int index) const;
    int rowStep() const;
    void setShown(int index);
    /// The list has changed, perhaps as it is filled anew: the same photo stays the shown one.
    void findShown();
    void onPaintPhoto(Graphics& graphics, int index, const RectExt& cell);
    JRef<String*> titleOfShownPhoto() const;
    void previewPhoto();
    void readAhead(int index);

    std::vector<JRef<PhotoInfo*>> photos_;
    int columns_;
    const bool hidesCaptions_;
    int shownIndex_ = -1;       // in the preview, and framed afterwards
    JRef<String*> shownPhoto_;  // its address
    JRef<ImageExt*> defaultIcon_;
    Thumbnails thumbnails_{*this};
};
