// The colours that the platform's own controls have until somebody sets others.
#pragma once

#include "platform/graphics/UIColor.h"

namespace ControlColors {

inline UIColor tint() {
    return UIColor::colorWithARGB(0xff2f7de1);
}
/// A track, or a mark that isn't the chosen one.
inline UIColor idle() {
    return UIColor::colorWithARGB(0xffcbd3dd);
}
/// The ground that a field or a segment lies in.
inline UIColor well() {
    return UIColor::colorWithARGB(0xffe3e8ee);
}
inline UIColor caption() {
    return UIColor::colorWithARGB(0xff6b7785);
}
inline UIColor destructive() {
    return UIColor::colorWithARGB(0xffd9433b);
}

}  // namespace ControlColors
