#include "html/js/controls/capture/JSCameraValues.h"

#include "html/js/FieldRows.h"
#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/capture/camera/CameraView.h"
#include "html/view/capture/camera/CameraWindow.h"

using namespace ElementRows;
using namespace FormRows;

namespace {

/// Pages rely on this odd reading: false, null and the integers 0 to 3 are off, all else is on.
bool albumFlagOf(ScriptArgument value) {
    if (value.isBoolean()) return value.truth();
    double number = 0;
    if (value.isNumber() && value.toNumber(number))
        return number < 0 || number > 3 || number != std::trunc(number);
    return !value.isNull();
}

ScriptProperty mode(int number) {
    return {"mode // 'still', 'video' or 'videoaudio'", number, Enumerable,
            [](CameraSource& source) { return source.getMode(); },
            [](CameraSource& source, ScriptArgument text) { source.setMode(text.text()); }};
}

ScriptProperty fileName(int number) {
    return {"filename // of the next photo. End it with .jpeg or .png, or .jpeg is added", number, Enumerable,
            [](CameraSource& source) { return source.getFileName(); },
            [](CameraSource& source, ScriptArgument text) { source.setFileName(text.text()); }};
}

ScriptProperty pictureWidth(int number) {
    return {"pwidth // the width that the photo is reduced to", number, Enumerable,
            [](CameraSource& source) { return source.getPwidth(); },
            [](CameraSource& source, ScriptArgument text) { source.setPwidth(text.text()); }};
}

ScriptProperty saveAlbum(int number) {
    return {"savealbum // whether it also goes to the album", number, Enumerable,
            [](CameraSource& source) { return source.savesToAlbum; },
            [](CameraSource& source, ScriptArgument flag) { source.savesToAlbum = albumFlagOf(flag); }};
}

}  // namespace

const ScriptClass JSCameraValue::cameraClass_{
    .name = "camera",
    .base = &JSElementValue::elementClass_,
    .properties = {id(0),
                   ElementRows::name(1),
                   mode(2),
                   {"quality // of a film: 'high', 'normal' or 'low'", 3, Enumerable,
                    [](CameraView& input) { return input.getVideoQuality(); },
                    [](CameraView& input, ScriptArgument text) { input.setVideoQuality(text.text()); }},
                   {"path // the folder of new photos", 4, Enumerable,
                    [](CameraView& input) { return input.getPath(); },
                    [](CameraView& input, ScriptArgument text) { input.setPath(text.text()); }},
                   {"value // the file's path; empty without one", 5, ReadOnly,
                    [](CameraView& input) { return input.filePath(); }},
                   className(6),
                   objName(7, "camera"),
                   fileName(8),
                   pictureWidth(9),
                   saveAlbum(10)},
    .methods = {blur(), focus()},
};

const ScriptClass JSCameraWindowValue::cameraWindowClass_{
    .name = "CameraWindow",
    .construct = [](ScriptCall& call) { return new CameraWindow(call.page()); },
    .properties = {{"id", 0, ReadOnly},
                   {"name", 1, ReadOnly},
                   ofScript("className", 2),
                   mode(3),
                   FieldRows::callback<&CameraWindow::onCallback>(
                       4,
                       "onCallback -> function() // when there is a photo or a film, or access is refused; "
                       "not after Cancel"),
                   {"quality // of a film: 'high', 'normal' or 'low'", 5, Enumerable,
                    [](CameraWindow& window) { return window.getQuality(); },
                    [](CameraWindow& window, ScriptArgument text) { window.setQuality(text.text()); }},
                   {"value // the file's path; empty without one", 6, Enumerable,
                    [](CameraWindow& window) { return window.getValue(); }},
                   {"path // has no effect: photos lie in data/tmp, see value", 7, Enumerable,
                    [](CameraWindow& window) { return window.getPath(); },
                    [](CameraWindow& window, ScriptArgument link) { window.setPath(link.text()); }},
                   {"objName", 8, ReadOnly, "camerawindow"},
                   fileName(9),
                   pictureWidth(10),
                   saveAlbum(11)},
    .methods = {{"isSuccess() -> boolean", [](CameraWindow& window) { return window.isSuccess(); }},
                {"startCamera()", [](CameraWindow& window) { window.startCamera(); }}},
};
