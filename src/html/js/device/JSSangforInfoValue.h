// The "SangforInfo" of page scripts: the VPN settings of the client. It reads and writes the settings in
// force themselves; they reach their file with the next save.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "os/net/OaSetInfo.h"

class JSSangforInfoValue : public Object {
  public:
    /// Stays with the settings that are in force now.
    JSSangforInfoValue();
    static const ScriptClass sangforInfoClass_;

    /// An address that can't be one is ignored.
    void setVpnIp(const JRef<String*>& address);
    void setVpnPort(const JRef<String*>& port);
    void setCertFile(const JRef<String*>& link);
    OaSetInfo& settings() { return *settings_; }

  private:
    const JRef<OaSetInfo*> settings_;
};
