// The picture of the page below that a pop-up floats over, and that a new page slides over. A page's screen
// is a new one each time, so the page below itself can't be seen through it.
#pragma once

#include <memory>

#include "platform/views/UIView.h"

namespace PagePicture {

/// Puts a picture of what the view shows now behind everything in the new screen's view, in place of an
/// earlier one. Answers the picture.
std::shared_ptr<UIView> put(UIView& into, UIView& shown);
/// Hands the picture of one screen's view on to the next, which takes its place.
void pass(UIView& from, UIView& to);
void remove(UIView& screen);

}  // namespace PagePicture
