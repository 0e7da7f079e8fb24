// The script object of a page's "html" element: the page's id, and the classes of its root view.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JShtmlpageValue {
    static const ScriptClass htmlpageClass_;
};
