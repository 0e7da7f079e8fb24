#include "html/js/controls/album/JSAlbumViewValue.h"

#include "html/js/controls/capture/JSPhotoValues.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptElements.h"
#include "html/view/album/AlbumView.h"

namespace {

ScriptValue getPhotos(AlbumView& album) {
    return ScriptElements::of(JSPhotoValue::photoClass_, album.photos());
}

ScriptValue getPhoto(AlbumView& album, ScriptCall& call) {
    const int index = album.indexOfPhoto(call.count() == 1 ? call[0].text() : String::nullString());
    if (index < 0) return nullptr;
    return JSPhotoValue::photoClass_.of(album.photos()[index].get());
}

bool addPhoto(AlbumView& album, ScriptCall& call) {
    const JRef<PhotoInfo*> photo = call[0].native<PhotoInfo>();
    if (photo) album.addPhoto(photo, call.count() == 2 ? call[1].integer(-1) : -1);
    return true;
}

bool removePhotoAt(AlbumView& album, ScriptCall& call) {
    return call.count() != 1 || album.removePhotoAt(call[0].integer(-1));
}

bool removePhotoById(AlbumView& album, ScriptCall& call) {
    return call.count() != 1 || album.removePhotoAt(album.indexOfPhoto(call[0].text()));
}

}  // namespace

const ScriptClass JSAlbumViewValue::albumClass_{
    .name = "Album",
    .base = &JSElementValue::elementClass_,
    .properties = {ElementRows::id(0),
                   ElementRows::name(1),
                   ElementRows::className(2),
                   {"objName", 3, ScriptProperty::Enumerable, "album"}},
    .methods = {{"getPhotos() -> Photo[]", getPhotos},
                {"getPhoto(id) -> Photo or null", getPhoto},
                {"addPhoto(photo, index?) -> true", addPhoto, ScriptMethod::NeedsNoLayout},
                {"removePhotoAt(index) -> boolean", removePhotoAt, ScriptMethod::NeedsNoLayout},
                {"removePhotoById(id) -> boolean", removePhotoById, ScriptMethod::NeedsNoLayout}},
};
