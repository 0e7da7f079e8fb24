// Keeps the movie that the camera has recorded for a camera input or a script's camera window.
#pragma once

#include <string>

class View;

namespace RecordVideoDelegate {

/// Moves the clip to where the source wants it, and sends the source a PickerImageEvent of that type with the
/// path: an empty one, after a word to the user, when it can't be kept. Without a source the clip is dropped.
void didFinishPickingMedia(View* source, int type, const std::string& clip);

}  // namespace RecordVideoDelegate
