// The VPN as the client asks for it. No VPN is built in: there is never a session, and connections go to the
// network directly.
#pragma once

#include <string>

/// Hears how the steps of a VPN session end.
class AuthHelperDelegate {
  public:
    enum Result { InitFailed = -2, AuthFailed = -1, InitDone = 1, AuthStepDone = 2, LoggedOut = 3 };
    enum AuthType { ByCertificate = 0, ByPassword = 1, Authenticated = 17 };

    virtual ~AuthHelperDelegate() = default;
    /// After a step, authType says what the server wants next.
    virtual void onCallBack(int result, int authType) = 0;
};

class AuthHelper {
  public:
    static constexpr int NoSession = -1;

    static bool getisusevpn() { return false; }

    AuthHelper(const std::string& /*host*/, unsigned short /*port*/) {}
    void setDelegate(AuthHelperDelegate* /*delegate*/) {}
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
