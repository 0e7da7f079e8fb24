#include "Classes/photo/MultiImagePicker.h"

#include "Classes/common/ActionButton.h"
#include "Classes/photo/ChosenPhotosPanel.h"
#include "Classes/photo/PhotoNotice.h"
#include "html/view/capture/photos/PhotoCollection.h"
#include "platform/media/PictureFile.h"

MultiImagePicker::MultiImagePicker() {
    setSourceType(UIImagePickerControllerSourceTypeSavedPhotosAlbum);
    setFinished([this](const std::optional<PickedMedia>&) { close(false); });
}

std::shared_ptr<UIView> MultiImagePicker::makeAlbumFooter() {
    panel_ = std::make_shared<ChosenPhotosPanel>(request.photos, [this] { updateMarks(); });
    panel_->doneButton().onTap(this, [this] { close(true); });
    return panel_;
}

bool MultiImagePicker::isChosen(const std::string& path) const {
    return photos().hasFromAlbum(path);
}

void MultiImagePicker::photoTapped(const std::string& path) {
    if (photos().isFull()) return;
    if (photos().hasFromAlbum(path)) return showPhotoNotice("common.photoreadyexist", view());
    constexpr CGFloat any = std::numeric_limits<int>::max();
    const auto picture = PictureFile::read(path, {photos().maxWidth > 0 ? photos().maxWidth : any, any});
    if (!picture) return tellUnreadable();
    if (photos().add(picture, path)) panel_->updateTableView();
}

void MultiImagePicker::close(bool isConfirmed) {
    const auto kept = shared_from_this();
    dismissViewControllerAnimated(true);
    tellClosed(isConfirmed);
}
