// The "push" element: a form with which the user chooses the channels that an app subscribes to. Inputs named
// "push_channel" stand for channels, a box named "ispush" for all of them; other values go along.
#pragma once

#include "html/view/form/FormView.h"

class PushView : public FormView {
  public:
    using FormView::FormView;

    /// Ticks the boxes of the channels that the server's last list marks as subscribed.
    void setParent(View* newParent) override;
    /// Hands the choice to the push module; the page stays.
    void submit() override;
};
