// The description of one app as the server's app list or the app's own config.xml gives it.
#pragma once

#include "os/base/JRef.h"
#include "os/base/String.h"

/// Which way an app may be held.
enum AppOrientation { AppPortrait = 0, AppLandscape = 1, AppBothOrientations = 2 };

/// What plain numbers in an app's pages mean.
enum AppUnit { AppUnitDp = 1, AppUnitPx = 2 };

class ServiceInfo : public Object {
  public:
    int unit = AppUnitDp;
    bool isDemo = false;
    JRef<String*> appId = new String();  // lower case: the name of the app's folder
    JRef<String*> originAppId;           // as written
    JRef<String*> name = new String();
    JRef<String*> version = new String();
    JRef<String*> description = new String();
    JRef<String*> homePage = new String();
    JRef<String*> faultConfig = new String();  // file with the app's rules for server faults
    JRef<String*> defaultPage = new String();  // shown while the home page can't be reached
    JRef<String*> date = new String();
    JRef<String*> scope = new String();
    JRef<String*> vendor = new String();
    JRef<String*> vendorUrl;
    JRef<String*> vendorEmail;
    int orientation = AppPortrait;
    JRef<String*> logo = new String();
    JRef<String*> selectedLogo = new String();
    JRef<String*> mainIcon = new String();
};
