// The "SangforInfo" of page scripts: the VPN settings of the client. It reads and writes the client's own
// record; that reaches its file with the next save.
#pragma once

#include "html/js/client/JSSettingInfoValue.h"

class JSSangforInfoValue : public JSSettingInfoValue {
  public:
    explicit JSSangforInfoValue(const HtmlPage* page) : JSSettingInfoValue(recordFor(page)) {}

    static const ScriptClass sangforInfoClass_;
};
