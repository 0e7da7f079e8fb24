// The buttons of tool bars that are a picture of the bundle and nothing else.
#pragma once

#include "platform/controls/UIButton.h"
#include "platform/graphics/UIImage.h"

/// The action isn't called any more once its target is gone. Without a pressed picture the first one stays.
inline std::shared_ptr<UIButton> makePictureButton(const std::string& picture, const std::string& pressed,
                                                   const Weakable* target, std::function<void()> action) {
    const auto button = std::make_shared<UIButton>();
    button->setImage(UIImage::imageNamed(picture), UIControlStateNormal);
    if (!pressed.empty()) button->setImage(UIImage::imageNamed(pressed), UIControlStateHighlighted);
    button->addTarget(
        target, [action = std::move(action)](UIControl&) { action(); }, UIControlEventTouchUpInside);
    return button;
}
