#include "platform/views/UITouch.h"

#include "platform/views/UIView.h"

CGPoint UITouch::locationInView(const UIView* view) const {
    return view ? view->convertPointFromView(location_, nullptr) : location_;
}

CGPoint UITouch::previousLocationInView(const UIView* view) const {
    return view ? view->convertPointFromView(previous_, nullptr) : previous_;
}
