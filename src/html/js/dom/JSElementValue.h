// What the script object of every page view can do: attributes and style. The classes of the controls build
// on it (ScriptClass::base). The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class View;

class JSElementValue {
  public:
    static const ScriptClass elementClass_;
    /// "<li>", for the log: many tags have no class of their own.
    static std::string tagOf(const View& view);
};

/// The "style" of an element: style.fontSize and the like. Its numbers are known to the views, see
/// View::setCssStyleFromJS.
class JSStyleValue {
  public:
    /// Tells the log of a style that a script sets in vain.
    static void noteFault(const JRef<String*>& name, const JRef<String*>& value);
    static const ScriptClass styleClass_;
};
