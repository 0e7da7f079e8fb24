// "ProgressBar" for page scripts. All such objects drive the client's one progress box, and share its
// time-out.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSProgressBarValue : public Object {
  public:
    static const ScriptClass progressBarClass_;
};
