// "ProgressBar" for page scripts. All such objects of a page drive its one progress box, and share its
// time-out.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSProgressBarValue : public Object {
  public:
    static const ScriptClass progressBarClass_;
};
