// The tags that show documents and photos.
#include "html/ViewTable.h"
#include "html/view/album/AlbumView.h"
#include "html/view/preview/FilePreview.h"
#include "html/view/preview/Preview.h"

ViewTable previewViews() {
    return {
        {TagAlbum, make<AlbumView>},
        {TagFilepreview, make<FilePreview>},
        {TagPreview, make<Preview>},
    };
}
