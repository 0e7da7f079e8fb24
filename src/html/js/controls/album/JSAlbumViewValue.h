// The script object of an <album>. Its photos are "Photo" objects, which stay good when they are removed.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JSAlbumViewValue {
    static const ScriptClass albumClass_;
};
