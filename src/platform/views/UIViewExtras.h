// The parts of a view that only few views have. For the files that lay out, animate and paint views.
#pragma once

#include "platform/animation/ViewAnimator.h"
#include "platform/views/CALayer.h"
#include "platform/views/UIGestureRecognizer.h"
#include "platform/views/UIView.h"

struct UIView::Extras {
    CGAffineTransform transform;
    std::unique_ptr<CALayer> layer;
    std::vector<std::shared_ptr<UIGestureRecognizer>> recognizers;
    std::unique_ptr<ViewAnimations> animations;  // those that run
};
