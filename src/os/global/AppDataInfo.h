// The record of one app that the client lists, installs, opens and removes.
#pragma once

#include "os/global/ServiceInfo.h"

/// How the installed app stands against the server's.
enum AppListStatus {
    AppNeedsUpdate = 1,
    AppNotInstalled = 2,
    AppNewerThanServer = 3,
    AppCurrent = 4,
    AppOnlyLocal = 5
};

class AppDataInfo : public Object {
  public:
    JRef<String*> appId = new String();        // lower case
    JRef<String*> originAppId = new String();  // as written
    JRef<String*> name = new String();
    JRef<String*> scope = new String();
    JRef<String*> version = new String();  // the installed one
    JRef<String*> serverVersion = new String();
    JRef<String*> description = new String();
    JRef<String*> date = new String();
    JRef<String*> vendor = new String();
    JRef<String*> vendorUrl = new String();
    JRef<String*> vendorEmail = new String();
    JRef<String*> homePage = new String();
    JRef<String*> defaultPage = new String();
    JRef<String*> logo = new String();
    JRef<String*> selectedLogo = new String();
    JRef<String*> mainIcon = new String();

    // What the app may use; no description takes any of it away.
    bool isNetWork = true;
    bool isGps = true;
    bool isCamera = true;
    bool isCertificate = true;
    bool isBarScan = true;
    bool isTwoBar = true;
    bool isRecord = true;
    bool isMultiFile = true;

    int orientation = AppPortrait;
    int unit = AppUnitDp;
    AppListStatus status = AppNotInstalled;
    JRef<String*> statusText = new String();
    int sizeKB = 0;
    JRef<String*> sizeText;  // as the server writes it, or none
    bool installed = false;
    bool isDemo = false;
};
