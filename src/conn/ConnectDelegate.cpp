#include "conn/ConnectDelegate.h"

#include "os/global/Global.h"
#include "os/utils/Encodings.h"

namespace {
ConnectDelegate nobody;
ConnectDelegate* chosen = &nobody;
}  // namespace

ConnectDelegate* ConnectDelegate::current() {
    return chosen;
}

void ConnectDelegate::setCurrent(ConnectDelegate* delegate) {
    chosen = delegate ? delegate : &nobody;
}

JRef<String*> ConnectDelegate::appOfAsker(const HttpReqInfo&) {
    return Global::getGlobal()->getCurrentAppId();
}

JRef<String*> ConnectDelegate::getUUidString(const JRef<String*>& key, const char* type) {
    return Utils::md5(newString(std::string(cText(key)) + type))->toString();
}
