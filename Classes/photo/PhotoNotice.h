// A word of warning over a photo screen.
#pragma once

#include <memory>

class UIView;

/// Shows the text of the key for a second.
void showPhotoNotice(const char* key, const std::shared_ptr<UIView>& over);
