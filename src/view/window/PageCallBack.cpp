#include "view/window/PageCallBack.h"

void PageCallBack::callBack() {
    const ScriptObject once = function;
    function.clear();
    if (page && once) once.call();
    page = nullptr;
}
