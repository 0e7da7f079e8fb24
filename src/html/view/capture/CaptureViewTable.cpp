// The tags that take something from the user's surroundings or hand.
#include "html/ViewTable.h"
#include "html/view/capture/camera/CameraView.h"
#include "html/view/capture/code/DecodeView.h"
#include "html/view/capture/photos/PhotoUploadView.h"

ViewTable captureViews() {
    return {
        {TagInput, make<CameraView>, "camera"},
        {TagInput, make<DecodeView>, "decode"},
        {TagPhotoupload, make<PhotoUploadView>},
    };
}
