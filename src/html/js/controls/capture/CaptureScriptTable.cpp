// What scripts know of the camera, the code scanner and the user's photos.
#include "html/js/ScriptTable.h"
#include "html/js/controls/capture/JSCameraValues.h"
#include "html/js/controls/capture/JSDecodeValues.h"
#include "html/js/controls/capture/JSPhotoValues.h"

ScriptTable captureScripts() {
    return {
        .controls =
            {
                {TagInput, &JSCameraValue::cameraClass_, "camera"},
                {TagInput, &JSDecodeValue::decodeClass_, "decode"},
                {TagPhotoupload, &JSPhotoUpLoadValue::photoUpLoadClass_},
            },
        .classes = {&JSCameraWindowValue::cameraWindowClass_, &JSDecodeValue::decodeClass_,
                    &JSDecodeWindowValue::decodeWindowClass_, &JSImageChoiceValue::imageChoiceClass_,
                    &JSPhotoValue::photoClass_},
    };
}
