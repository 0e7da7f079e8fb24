// One page of a document preview: what was asked for and, once it is there, the server's answer.
#pragma once

#include "event/HttpReqEvent.h"

/// What a page is.
struct PreviewType {
    static constexpr char Text[] = "0";
    static constexpr char Image[] = "1";
    static constexpr char Archive[] = "2";  // the list of its entries
    static constexpr char Sheet[] = "3";
};

class PreviewDataInfo : public Object {
  public:
    PreviewDataInfo() = default;
    /// From a link, which may begin with "(style)", and a page number.
    PreviewDataInfo(const JRef<String*>& link, const JRef<String*>& page);

    JRef<String*> url = new String();
    JRef<String*> previewPath = new String();  // the entry, when the document is an archive
    JRef<String*> charset = new String();
    JRef<String*> pageNum = new String();
    JRef<String*> totalPage = new String();
    JRef<String*> previewType = new String();  // a PreviewType
    JRef<String*> switchType = new String();   // the type that the server has it in as well
    JRef<String*> appId = new String();
    std::string origin;  // whose it was when it was asked for
    JRef<String*> updateTime = new String();
    JRef<String*> previewFile = new String();  // the local file that holds the page
    JRef<String*> urlMd5 = new String();
    JRef<String*> dataType = new String("0");  // "1": the server renders the page
    JRef<String*> pageUrl = new String();      // uniqueId of the page that asked
    WeakRef<View> callerView;                  // the view that asked; none for a link or a form
    JRef<ByteStream*> cacheKey = new ByteStream();
    signed char targetFlag = 0;
    std::shared_ptr<SubmitFormEvent> formEvent;  // the form whose answer is previewed
    std::string sentForm;  // the contents of a plain form that was answered with a picture
    NSData pageData;
    JRef<LinkerHashMap*> headers = new LinkerHashMap();
    bool isSignature = false;
    bool isReadonly = false;
    bool isReadahead = false;    // fetched before it is shown
    bool hidesProgress = false;  // as the form that asks for it says
    bool showLoading = false;    // tell the page number while the request runs
    bool isOutdated = false;     // of an earlier day, and the server doesn't answer: the user is told
    JRef<String*> fileName = new String();
    JRef<String*> parentUrl = new String();     // of the archive whose entry this is
    JRef<String*> previewParam = new String();  // the style in front of the link
    JRef<HashMap*> extra;                       // "srcfileurl", "srcfilemd5", "parenturl", "previewstyle"

    bool isRendered() const { return dataType->equals("1"); }
    /// Of the form, whose values make one address many documents; empty without one.
    std::string formContents() const;
    /// What the answer's header says: "totalpage=12;type=3;switch=1;datatype=0".
    void readHeader();
    /// Whether the type is a PreviewType.
    bool hasType() const;
    /// Whether the page is what its type says. One of text may be empty.
    bool isReadable() const;
    /// False when its end is missing, or when it may be no page: it is shown, and not kept.
    bool isWhole() const;
};
