// For controls that take only some properties of their skin, or that take them over the page's own.
// Whoever lays the whole skin under the page's style calls View::copySkinStyle.
#pragma once

#include <initializer_list>

#include "html/css/SkinInfo.h"
#include "os/base/JRef.h"

class View;

namespace SkinStyle {

/// The skin of a control type in the theme of the view's page, else the built-in one; may be none.
JRef<SkinInfo*> find(const View& view, int controlType);

/// Puts those of the properties that the skin gives a value into the style, replacing what is there.
void copy(const SkinInfo& skin, std::initializer_list<const char*> names, StyleMap& into);

}  // namespace SkinStyle
