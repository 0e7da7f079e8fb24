// Documents on the server are previewed page by page: the server converts one page at a time. Every request
// for such a page goes through here, and is answered from the cache or by the server; PreviewCtrlInfo shows
// the page.
#pragma once

#include "conn/PreviewDataInfo.h"
#include "view/cache/CacheManager.h"

class HtmlPage;
class View;

class PreviewManager : public CacheManager {
  public:
    static PreviewManager* getInstance();
    static void releaseInstance();
    static void createCacheDirectory();

    /// The view that waits for preview pages; it is forgotten when it goes.
    void setFocusView(View* view);
    View* getFocusView() const { return focusView_.get(); }
    /// The focus view when it is a table, or lies in the page with that app and unique id; else null.
    View* filePreviewCtrl(const JRef<String*>& appId, const JRef<String*>& pageId) const;

    /// The first page of what a link of the page names, for its reader. Callers may change it before they
    /// ask.
    static JRef<PreviewDataInfo*> requestFor(const HtmlPage& page, const JRef<String*>& link, char target);
    void processPreviewRequest(const JRef<PreviewDataInfo*>& request);
    void processPreviewResponse(const JRef<PreviewDataInfo*>& answer);

    static JRef<ByteStream*> getUUid(const JRef<String*>& url, const JRef<String*>& pathOrNumber);

  private:
    PreviewManager();
    void forgetArchive(const PreviewDataInfo& list);

    WeakRef<View> focusView_;
    JRef<String*> announcedPage_;  // the number that the status bar names until its page has come
};
