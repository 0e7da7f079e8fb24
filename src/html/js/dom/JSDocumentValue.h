// The document object of a page, and the script objects that stand for views.
#pragma once

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptValue.h"

class View;

class JSDocumentValue : public JSCtrlValue {
  public:
    using JSCtrlValue::JSCtrlValue;

    /// The script object for a view: of the class that belongs to its tag, else a plain "Element"; null for
    /// tags without one. It keeps the view alive as long as the script holds it.
    static ScriptValue createNewValue(View* view);

    static const ScriptClass documentClass_;
};
