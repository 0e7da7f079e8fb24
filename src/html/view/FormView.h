// A form: a block that collects the values of the controls in it. So far commands take them ("script:..."
// links of the page); sending them to an address is still to come.
#pragma once

#include "html/ViewRoles.h"
#include "html/view/BlockView.h"

class FormView : public BlockView, public FormRole {
  public:
    explicit FormView(Element* element) : BlockView(element) {}

    /// Names and values in the order of the controls. A value that its control refuses ends the list.
    JRef<LinkerHashMap*> getPostParams() override;
    /// Gives every control the value that the markup gave it.
    void reset();
};
