// The "SangforInfo" of page scripts: the VPN settings of the client. It reads and writes the settings in
// force themselves; they reach their file with the next save.
#pragma once

#include "html/js/client/JSSettingInfoValue.h"

class JSSangforInfoValue : public JSSettingInfoValue {
  public:
    /// Stays with the settings that are in force now.
    JSSangforInfoValue();

    static const ScriptClass sangforInfoClass_;
};
