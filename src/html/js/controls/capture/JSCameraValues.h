// The camera for page scripts: "camera" is an input of a form, "CameraWindow" needs none.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JSCameraValue {
    static const ScriptClass cameraClass_;
};

struct JSCameraWindowValue {
    static const ScriptClass cameraWindowClass_;
};
