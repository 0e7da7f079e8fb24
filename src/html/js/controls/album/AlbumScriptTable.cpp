// What scripts know of albums.
#include "html/js/ScriptTable.h"
#include "html/js/controls/album/JSAlbumViewValue.h"

ScriptTable albumScripts() {
    return {.controls = {{TagAlbum, &JSAlbumViewValue::albumClass_}}};
}
