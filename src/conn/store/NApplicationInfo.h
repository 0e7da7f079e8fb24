// The records of the native app store: one installable app, one category of apps.
#pragma once

#include "os/base/ArrayList.h"
#include "os/base/String.h"

class NApplicationInfo : public Object {
  public:
    /// State 1 with the text for "not downloaded".
    NApplicationInfo();

    JRef<String*> appId = new String();        // lower case: the key under which the client knows the app
    JRef<String*> serverAppId = new String();  // as the server wrote it
    JRef<String*> appName = new String();
    JRef<String*> version = new String();
    JRef<String*> description = new String();
    JRef<String*> starNumber = new String();
    JRef<String*> totalDowns = new String();
    JRef<String*> author = new String();
    JRef<ArrayList*> screenshotUrls = new ArrayList();  // of String
    JRef<String*> releaseDate = new String();
    JRef<String*> fileSize = new String();
    JRef<String*> downloadUrl = new String();
    JRef<String*> briefDescription = new String();
    JRef<String*> artworkUrl = new String();  // the icon
    int updateFlag = 2;
    int appType = 1;
    JRef<String*> appEntry = new String();  // the app's URL scheme
    int browserOpenType = 1;
    JRef<String*> plistDownloadUrl = new String();
    int appState = 1;  // kept by the store's screens, like the next
    JRef<String*> stateText;
    int appRule = 0;
    bool listFlag = false;
};

class ApplicationCategoryInfo : public Object {
  public:
    JRef<String*> categoryName = new String();
    JRef<String*> artworkUrl = new String();
    int appCount = 0;
};

/// Asks which apps can open a document.
class RecommedAppInfo : public Object {
  public:
    /// "ios", and "pad" or "phone" as the device is.
    RecommedAppInfo();
    JRef<String*> filename = new String();
    JRef<String*> clientos;
    JRef<String*> ossize;
};
