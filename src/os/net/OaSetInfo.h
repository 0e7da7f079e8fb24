// Everything the client knows about the server it talks to and about its user: addresses, registration,
// push, VPN, cache and animation settings. Global owns one record for the own server and one for the demo
// centre; a change in the record in force counts from the next request on.
#pragma once

#include <string>

#include "os/base/JRef.h"
#include "os/base/String.h"

/// Which of the two settings records is in force.
enum NetWorkSettingType { NetWorkSettingDemoCentre = 1, NetWorkSettingOwnServer = 2 };

/// What the server's answer to the version query told about its interface.
enum ServerKind {
    ServerKindPlain = 1,      // no platform server announced
    ServerKindAnnounced = 2,  // requests go to the announced platform server
    ServerKindVersion4 = 3    // none announced, but the newer push interface
};

/// The keys of one sharing service.
struct _WeiboInfo {
    JRef<String*> appkey = new String();
    JRef<String*> secretkey = new String();
    JRef<String*> redirecturl = new String();
};

/// What the server has told about itself since the client turned to it. Of another server none of it is true.
struct AnnouncedServer {
    // The platform server and the push server, and their parts.
    JRef<String*> bcsurl_ = new String();
    JRef<String*> bcssslurl_ = new String();
    JRef<String*> pnsurl_ = new String();
    JRef<String*> pnssslurl_ = new String();
    int bcsport_ = -1;
    int bcssslport_ = -1;
    JRef<String*> bcshost_ = new String();
    int serverKind_ = ServerKindPlain;
    bool wantsScrambledBodies_ = false;  // says so with each answer

    bool newPushType_ = false;  // push goes through the announced push service
    bool pushSubscribed_ = false;
    JRef<String*> pushServiceHost_ = new String();
    JRef<String*> pushServicePort_ = new String();
    JRef<String*> pushServiceSslPort_ = new String();
    JRef<String*> pushServicePath_ = new String();
    JRef<String*> pushServiceUrl_ = new String();
    JRef<String*> pushType_ = new String();
};

/// Where a server listens.
struct ServerAddress {
    bool isHttps = false;
    std::string host;
    int port = -1;

    /// Such as "https://host:8443".
    std::string text() const;
};

/// No text is ever a null reference; the empty text stands for an unset value.
class OaSetInfo : public Object, public AnnouncedServer {
  public:
    OaSetInfo() = default;
    /// The defaults, then copyFrom.
    explicit OaSetInfo(const JRef<OaSetInfo*>& other) { copyFrom(other); }
    /// Takes the settings over, but not what no settings page shows: what the server has announced, the push
    /// messages reached, and the keys of the sharing and map services.
    void copyFrom(const JRef<OaSetInfo*>& other);

    /// The server itself, by HTTP or HTTPS as the user has chosen.
    ServerAddress ownAddress() const;
    /// Where requests go: to the platform that the server has announced, if that listens for the chosen of
    /// the two, else to the server itself.
    ServerAddress platformAddress() const;
    /// The same for the native store, which has no other place at an announced server of any kind.
    ServerAddress storeAddress() const;

    JRef<String*> ip_ = new String();  // host name or address of the server
    int port_ = 8001;
    int sslport_ = 8443;
    bool usessl_ = false;

    JRef<String*> userdefinedhome_ = new String();  // app id of the start app that the settings file presets
    JRef<String*> clientid_ = new String();
    JRef<String*> name_ = new String();
    JRef<String*> phone_ = new String();

    JRef<String*> pushIp_ = new String();
    int pushPort_ = 8001;
    JRef<String*> pushDocId_ = new String();
    JRef<String*> pushMaxDocId_ = new String("0");  // highest push message received so far

    JRef<String*> vpnName_ = new String();
    JRef<String*> vpnPassword_ = new String();
    JRef<String*> vpnCertFile_ = new String();  // absolute path
    JRef<String*> vpnCertPassword_ = new String();
    JRef<String*> vpnIp_ = new String();
    int vpnPort_ = 443;

    JRef<String*> ec_ = new String();                // enterprise code
    JRef<String*> savecacheDays_ = new String("3");  // days that cached pages and files stay
    int downloadCount_ = 2;
    JRef<String*> latedate_ = new String();  // day of the last save from the settings page
    JRef<String*> home_ = new String();      // app id of the start app chosen on the settings page
    bool networkChanged_ = false;            // a script has changed an address or port
    JRef<String*> upgradeUrl_ = new String();
    JRef<String*> openAnimation_ = new String("slideleft");
    JRef<String*> closeAnimation_ = new String("slideright");
    bool isAnimation_ = true;
    bool nonwifitip_ = true;
    JRef<String*> uaaurl_ = new String();  // address of the usage analytics

    _WeiboInfo sinaWeibo_;
    _WeiboInfo tencentWeibo_;
    JRef<String*> weixin_ = new String();  // app key of the chat-sharing service
    JRef<String*> mapkey_ = new String();
};
