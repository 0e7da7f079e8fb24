// Asks the window module to open a page: its markup, the app whose window shows it, and what the new page
// has to know of where it came from.
#pragma once

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/ByteStream.h"
#include "os/base/HashMap.h"
#include "os/base/String.h"
#include "platform/base/NSData.h"
#include "platform/base/WeakRef.h"

class View;

class OpenPageEvent : public EventObj {
  public:
    /// Where a request carries `opened` and `sessions` until its answer.
    static constexpr char Opened[] = "opened";
    static constexpr char Sessions[] = "sessions";

    OpenPageEvent() : EventObj(EventOpenPage) {}
    /// A new page from a file of an app. What follows a "?" in the address is for the page.
    static OpenPageEvent* ofFile(const JRef<String*>& address, const JRef<String*>& appId);

    JRef<String*> basePath;  // folder or server address that relative links resolve against
    // True adds the page above the current one. False lets it take that page's place.
    bool isNewPage = false;
    bool answersForm = false;  // whose entries have arrived, whatever becomes of the page
    JRef<String*> content;     // the markup
    int sysPageIndex = -1;     // a built-in page of the window module; -1: a page of an app
    JRef<String*> appId = newString("");
    JRef<String*> referrerId = newString("");    // the uniqueId of the page that asked
    JRef<String*> serverPageId = newString("");  // the server's own id of the page
    NSData responseData;
    JRef<String*> url = newString("");  // the page's folder
    // A report page: both set, it slides in over the page below without a screen of its own.
    int reportKind = -1;
    WeakRef<View> reportOpener;
    JRef<HashMap*> params = new HashMap();
    int64_t pushId = 0;  // the push message that opened the page
    JRef<String*> pushText = newString("");
    WeakRef<View> callerView;  // a view of another page that waits for what is chosen in this one
    JRef<String*> pageUrl = newString("");  // the page's own address
    JRef<Object*> opened;                   // a PageCallBack that waits for the page
    JRef<HashMap*> sessions;                // what the app is opened with: texts by name, for all its pages
    JRef<Object*> askedOver;                // see RequestFields
};
