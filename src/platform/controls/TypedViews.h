// The views that can have the keyboard, in the order in which people read them.
#pragma once

#include <memory>
#include <vector>

class UIView;

namespace TypedViews {

std::vector<std::shared_ptr<UIView>> below(const UIView& top);
/// Whether a finger gets at the view, after scrolling up or down if need be.
bool isInReach(const UIView& view);
/// Of all windows the first one, or the last, that a finger gets at; none when there is none.
std::shared_ptr<UIView> firstInReach(bool forward);

}  // namespace TypedViews
