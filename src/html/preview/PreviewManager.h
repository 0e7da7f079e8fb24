// Documents on the server are previewed page by page: the server converts one page at a time. Every request
// for such a page goes through here, and is answered from the cache or by the server; PreviewCtrlInfo shows
// the page.
#pragma once

#include "conn/PreviewDataInfo.h"
#include "view/cache/CacheManager.h"

class HtmlPage;

/// What a preview's page keeps of the form that has asked for it: the document's other pages, and what lies
/// in an archive, go with the same values.
struct PreviewedForm : public Object {
    static constexpr char Parameter[] = "previewform";
    std::shared_ptr<SubmitFormEvent> form;
};

class PreviewManager : public CacheManager {
  public:
    static PreviewManager* getInstance();
    static void releaseInstance();
    static void createCacheDirectory();

    /// The first page of what a link of the page names, for its reader. Callers may change it before they
    /// ask.
    static JRef<PreviewDataInfo*> requestFor(const HtmlPage& page, const JRef<String*>& link, char target);
    void processPreviewRequest(const JRef<PreviewDataInfo*>& request);
    /// False when the page can't be kept, and so not be shown.
    bool processPreviewResponse(const JRef<PreviewDataInfo*>& answer);
    /// The server doesn't answer: the page as an earlier day has brought it. False without one.
    bool showKept(const JRef<PreviewDataInfo*>& request);
    /// The page has come or won't: the status bar names it no more.
    void forgetAnnouncedPage(const JRef<String*>& pageNum);

    static JRef<ByteStream*> getUUid(const JRef<String*>& url, const JRef<String*>& pathOrNumber);

  private:
    PreviewManager();
    void forgetArchive(const PreviewDataInfo& list);
    void forgetOtherKind(const PreviewDataInfo& answer);
    static void show(const JRef<PreviewDataInfo*>& cached, const PreviewDataInfo& request);

    JRef<String*> announcedPage_;  // the number that the status bar names until its page has come
};
