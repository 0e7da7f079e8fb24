// What the whole client shares: the settings of the server in force, the identity of the device, the session,
// the measures of the screen and the marks by which modules tell each other what is going
// on. One object; main thread only. It doesn't grow: a feature keeps its state in its own folder.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "os/base/HashMap.h"
#include "os/base/String.h"
#include "os/global/AppUnits.h"
#include "os/graphics/Geometry.h"
#include "os/net/OaSetInfo.h"
#include "platform/device/PropertyList.h"

class NSURL;
class UITextField;
class UITextView;
class UIViewController;
class VantroRsa;
struct NSURLRequest;

/// What the shared state sets going in windows and connections, and asks them.
class GlobalDelegate {
  public:
    /// The id of the app in front; the home app's while the client's own screens are seen.
    virtual JRef<String*> frontAppId() = 0;
    virtual void openApp(const JRef<String*>& appId) = 0;
    virtual void sendUserDefRequest(int requestType, Object* callback, const JRef<ArrayList*>& parameters,
                                    bool isQuiet) = 0;

  protected:
    ~GlobalDelegate() = default;
};

class Global {
  public:
    /// The client's main object makes it at start-up and ends it. From its making on everybody finds it, also
    /// what its own loading calls.
    Global();
    ~Global();
    Global(const Global&) = delete;
    Global& operator=(const Global&) = delete;
    static Global* getGlobal();
    /// Not owned.
    void setDelegate(GlobalDelegate* delegate) { delegate_ = delegate; }

    /// All that is loaded at start-up, in its order.
    void loadBaseInfo();

    // ---- settings of the server: one file and one record for the own server, one for the demo centre
    void loadKESTDictionary();
    void loadSetting();
    void loadDemoSettingDictionary();
    void loadDemoSettingInfo();
    /// Keeps the own server's record; false while the demo centre is in force. Whoever changes the server or
    /// the user does so through ServerSettings or Registration.
    bool saveSetting();
    /// Writes the own server's dictionary as it is.
    bool saveKESTDictionary();
    /// The record in force is again as its file has it.
    void reloadSetting();
    /// Writes another server into a settings file, for a client that is yet to start.
    static void presetServer(const NSURL& address, bool isDemoCentre);
    /// The dictionary in force, to read and to change.
    PropertyList& getKESTDictionary();
    /// The one that a record of this object belongs to.
    const PropertyList& getKESTDictionary(const OaSetInfo& server) const;
    /// The record in force, or with true always the own server's. Changes count at once.
    JRef<OaSetInfo*> getOaSetInfo(bool ownServer = false);
    /// Of the server that an app belongs to, whichever is in force: an app of the company's talks to the
    /// company's server also while the phone stands in the demo centre. The one in force for what isn't
    /// installed.
    JRef<OaSetInfo*> getServerOf(const JRef<String*>& appId);
    const OaSetInfo& demoCentre() const { return *demoInfo_; }
    NetWorkSettingType getNetWorkSetingType() const { return networkType_; }
    void setNetWorkSettingType(NetWorkSettingType type) { networkType_ = type; }
    /// The own address of the server in force, with "/process/c".
    JRef<String*> getServerUrl();
    bool isDemo() const { return demo_; }
    void setIsDemo(bool on) { demo_ = on; }

    // ---- identity of the device
    JRef<String*> getESN() const { return esn_; }
    JRef<String*> getIMSI() const { return imsi_; }
    /// These change the identity for this run; savedeviceDictionary keeps it.
    JRef<String*> setESN(const JRef<String*>& esn);
    JRef<String*> setIMSI(const JRef<String*>& imsi);
    bool savedeviceDictionary();
    JRef<String*> getOpenudid() const { return openudid_; }
    /// The token of remote notifications; empty until there is one.
    JRef<String*> getDeviceToken() const { return deviceToken_; }
    void setDeviceToken(const JRef<String*>& token);

    // ---- session with the server
    JRef<String*> getCookie() const { return cookie_; }
    void setCookie(const JRef<String*>& cookie);
    const std::shared_ptr<NSURLRequest>& getCookieRequest() const { return cookieRequest_; }
    void setCookieRequest(const std::shared_ptr<NSURLRequest>& request) { cookieRequest_ = request; }
    JRef<String*> getCookieReqPath() const { return cookieReqPath_; }
    void setCookieReqPath(const JRef<String*>& path);
    const JRef<OaSetInfo*>& getCookieReqServer() const { return cookieReqServer_; }
    void setCookieReqServer(const JRef<OaSetInfo*>& server) { cookieReqServer_ = server; }
    /// The 1024 bytes that bodies are scrambled with in this run; null without a key text of the deployment.
    const char* getSecretKey() const;
    /// The header that keeps the session; empty without the server's public key.
    JRef<ByteStream*> getSessionKeepCookieValue();
    /// What the server offers, separated by ";".
    void setServerFeature(const JRef<ByteStream*>& features);
    static bool hasFeature(const std::string& features, const std::string& name);
    JRef<String*> getServerFeature() const { return serverFeature_; }
    bool isSupportAppdiffupdate() const { return supportsAppDiffUpdate_; }
    bool isUploadstatisticaldata() const { return uploadsStatistics_; }
    /// Texts that the usage report has sent in this run.
    ArrayList& getUploadedInfos() { return uploadedInfos_; }
    /// The header by which background positions are told apart; empty without the deployment's key.
    JRef<String*> getXLocationKey(const std::string& userId, const std::string& ecid);
    JRef<String*> getClientDownLoadUrl() const { return clientDownloadUrl_; }
    void setClientDownLoadUrl(const JRef<String*>& url) { clientDownloadUrl_ = url; }
    JRef<String*> getNativeDownLoadUrl();
    void setNativeDownLoadUrl(const JRef<String*>& url) { nativeDownloadUrl_ = url; }

    // ---- parameters that another program hands over
    /// Takes them from a query text. An app named there becomes the direct-load app and is opened.
    void setAnotherAppParameter(const JRef<String*>& query, bool isEncoded);
    JRef<String*> getAnotherAppParameter(const JRef<String*>& name) const;
    HashMap& getAnotherAppParameters() { return anotherAppParameters_; }

    // ---- direct-load app: the one that the client opens in place of the desktop
    void setDirectLoadApp();
    bool isDirectLoadApp() const { return directLoad_; }
    void setIsDirectLoadApp(bool on) { directLoad_ = on; }
    JRef<String*> getDirectLoadAppId() const { return directLoadAppId_; }
    bool isDerectAppLoding() const { return directAppLoading_; }
    void setIsDerectAppLoding(bool on) { directAppLoading_ = on; }
    /// The app's waiting picture becomes the launch picture of the next start.
    void setWaitingImage();

    // ---- paths and fixed texts
    void loadApplicationPath();
    JRef<String*> getAppPath() const { return appPath_; }
    JRef<String*> getVersion() const;
    JRef<String*> getPlatFormOS() const;
    JRef<String*> getOSIDByKEST() const;
    JRef<String*> getPhoneModel() const;
    /// Pixels of the screen, such as "640*960".
    JRef<String*> getResolution() const;

    // ---- screen
    int getScreenWidth() const { return screenWidth_; }
    int getScreenHeight() const { return screenHeight_; }
    /// What pages can use as the device is held now.
    CGSize getCurrentScreenSize() const { return currentScreenSize_; }
    void setCurrentScreenSize(CGSize size) { currentScreenSize_ = size; }
    int getMenuHeight() const { return menuHeight_; }
    /// Density class: 120, 160, 240 or 320.
    int getDPI();
    void loadDPI();
    void loadMobileInfo();
    /// The factor of sizes made for a screen 240 wide; fixed by the first call.
    double getScreenWidthNumber();
    double getScreenHeightNumber() { return getScreenWidthNumber(); }
    int getSliderToastViewHeight();

    // ---- the app in front, as the window manager says. A page has its own app: it asks its window.
    JRef<String*> getCurrentAppId() const;

    // ---- marks
    bool getIsFullScreen() const { return fullScreen_; }
    void setIsFullScreen(bool on) { fullScreen_ = on; }
    bool isAppExit() const { return appExit_; }
    void setIsAppExit(bool on) { appExit_ = on; }
    bool isFirstNetRequest() const { return firstNetRequest_; }
    void setIsFirstNetRequest(bool on) { firstNetRequest_ = on; }
    bool isInNativeView() const { return inNativeView_; }
    void setisInNativeView(bool on) { inNativeView_ = on; }
    /// Whether the app whose page is at work is of the new kind.
    bool isNewApp() const { return AppUnits::inForce().isNewApp; }
    /// False once a control's check has failed while a form collects its values.
    bool getCanFormSubmitData() const { return canFormSubmitData_; }
    void setCanFormSubmitData(bool on) { canFormSubmitData_ = on; }
    bool getIsNeedQureyFormSubmitState() const { return needQueryFormSubmitState_; }
    void setIsNeedQureyFormSubmitState(bool on) { needQueryFormSubmitState_ = on; }
    bool getwaiteforprent() const { return waitsForPresentation_; }
    void setwaiteforprent(bool on) { waitsForPresentation_ = on; }

    bool isPatternLockShowing = false;
    bool isIdentityFromOtherApp = false;  // the identity of this device was handed over in this run
    bool isWipeStarted = false;           // the remote wipe starts only once

    // ---- touches
    /// (-1, -1) when the finger was lifted from the navigation bar.
    PointExt getLastPenUpPointRelativeToScreen() const;
    void setLastPenUpPointRelativeToScreen(int x, int y) { lastPenUpOnScreen_.set(x, y); }
    PointExt getLastPenUpPoint() const { return lastPenUp_; }
    void setLastPenUpPoint(int x, int y) { lastPenUp_.set(x, y); }
    PointExt getLastStaticPenDownPoint() const { return lastStaticPenDown_; }
    void setLastStaticPenDownPoint(int x, int y) { lastStaticPenDown_.set(x, y); }
    PointExt getLastStaticPenUpPoint() const { return lastStaticPenUp_; }
    void setLastStaticPenUpPoint(int x, int y) { lastStaticPenUp_.set(x, y); }

    // ---- keyboard
    /// The field that is being edited, or none.
    const std::shared_ptr<UITextField>& getUITextFieldView() const { return textField_; }
    void setUITextFieldView(const std::shared_ptr<UITextField>& field) { textField_ = field; }
    /// The one editor that all text areas share.
    const std::shared_ptr<UITextView>& getUITextView();
    void hideKeyBoard();
    static void closeKeyBoard();
    /// Height of the keyboard, above which toasts stand; -1 when there is none.
    int getTextViewHeight() const { return textViewHeight_; }
    void setTextViewHeight(int height) { textViewHeight_ = height; }

    // ---- screens
    /// The screen that was presented last, or none.
    std::shared_ptr<UIViewController> getTopVc() const { return topVc_.lock(); }
    void setTopVc(const std::shared_ptr<UIViewController>& controller) { topVc_ = controller; }
    /// Root screens that were put aside while an app's own stands in the window; the last comes back first.
    std::vector<std::shared_ptr<UIViewController>> savedRootControllers;

    // ---- colours and icons of the download list, as the app's theme gives them
    void setDownloadDicWithKeyValue(const JRef<String*>& key, const JRef<String*>& value);
    /// Null when the theme gives none.
    JRef<String*> getDownloadDicValueWithKey(const std::string& key) const;
    JRef<String*> getDownloadDicFilePathWithExt(const std::string& extension) const;
    void resetDownLoadDic() { downloadDictionary_.clear(); }
    void clearDownLoadDic() { resetDownLoadDic(); }

    // ---- others
    /// Push channels by id, as the server has last listed them for that app and the user in force.
    HashMap& getChangeList(const JRef<String*>& appId);
    /// The next id of a dialog or of a script's request.
    int getDlgId();
    /// This system makes no backups that a file could be left out of.
    void markFileWithFilePath(const JRef<String*>&) {}
    /// Days that saved data of pages stay; a negative number is refused.
    bool setPageDataClearDay(int days);
    static int getPageDataClearDay();
    /// Sends a request of the home app, whose answer goes to the callback object while that lives.
    void sendUserDefRequest(int requestType, Object* callback, const JRef<ArrayList*>& parameters,
                            bool isQuiet);

  private:
    void loadIdentity();
    void makeSessionKeys();

    GlobalDelegate* delegate_ = nullptr;

    // settings
    NetWorkSettingType networkType_{};
    PropertyList ownDictionary_;
    PropertyList demoDictionary_;
    JRef<OaSetInfo*> ownInfo_;
    JRef<OaSetInfo*> demoInfo_;
    bool demo_ = false;

    // identity and session
    PropertyList deviceDictionary_;
    JRef<String*> esn_;
    JRef<String*> imsi_;
    JRef<String*> openudid_;
    JRef<String*> deviceToken_;
    JRef<String*> cookie_;
    std::shared_ptr<NSURLRequest> cookieRequest_;
    JRef<String*> cookieReqPath_;
    JRef<OaSetInfo*> cookieReqServer_;
    std::string sessionToken_;  // 10 capital letters, new in every run
    std::string secretKey_;     // empty without a key text of the deployment
    std::unique_ptr<VantroRsa> rsa_;
    JRef<String*> serverFeature_;
    bool supportsAppDiffUpdate_ = false;
    bool uploadsStatistics_ = false;
    ArrayList uploadedInfos_;
    HashMap anotherAppParameters_;
    JRef<String*> clientDownloadUrl_;
    JRef<String*> nativeDownloadUrl_;

    // direct-load app
    bool directLoad_ = false;
    JRef<String*> directLoadAppId_;
    bool directAppLoading_ = false;

    // paths and screen
    JRef<String*> appPath_;
    int screenWidth_ = 0;
    int screenHeight_ = 0;
    CGSize currentScreenSize_;
    int density_ = 0;
    double screenNumber_ = -1;
    int menuHeight_ = 0;

    bool fullScreen_ = true;
    bool appExit_ = false;
    bool firstNetRequest_ = true;
    bool inNativeView_ = false;
    bool canFormSubmitData_ = false;
    bool needQueryFormSubmitState_ = false;
    bool waitsForPresentation_ = false;

    PointExt lastPenUpOnScreen_;
    PointExt lastPenUp_;
    PointExt lastStaticPenDown_;
    PointExt lastStaticPenUp_;

    std::shared_ptr<UITextField> textField_;
    std::shared_ptr<UITextView> textView_;
    int textViewHeight_ = 0;
    std::weak_ptr<UIViewController> topVc_;

    std::map<std::string, JRef<String*>> downloadDictionary_;
    std::map<std::string, HashMap> pushChannels_;  // by app
    std::string channelsUser_, channelsServer_;    // whose they are
    int dlgId_ = 0;
};
