// The VPN as the client asks for it. No VPN is built in: there is never a session, and connections go to the
// network directly.
#pragma once

#include <string>

class AuthHelper {
  public:
    static constexpr int NoSession = -1;

    static bool getisusevpn() { return false; }

    AuthHelper(const std::string& /*host*/, unsigned short /*port*/) {}
    int setUserNamePassword(const std::string& /*name*/, const std::string& /*password*/) {
        return NoSession;
    }
    void setAuthParam(const std::string& /*key*/, const std::string& /*value*/) {}
    std::string getAuthParam(const std::string& /*key*/) const { return {}; }
    void clearAuthParam(const std::string& /*key*/) {}
    void setDnsServer(const std::string& /*address*/) {}
    /// 1: name and password, 0: certificate.
    int loginVpn(int /*kind*/) { return NoSession; }
    int logoutVpn() { return NoSession; }
    int quitLogin() { return NoSession; }
    int getRndCode() { return NoSession; }
    int queryAuthState() const { return NoSession; }
};
