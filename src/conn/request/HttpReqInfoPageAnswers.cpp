// Answers that become something visible: a page in the app's window, a picture for a view, a document
// preview, a downloaded file.
#include <algorithm>
#include <array>

#include "conn/ConnectDelegate.h"
#include "conn/Faults.h"
#include "conn/PartialDownload.h"
#include "conn/ReceivedFile.h"
#include "conn/RequestOwners.h"
#include "conn/events/GetImageRspEvent.h"
#include "conn/request/RequestTable.h"
#include "event/Alerts.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "event/SubmitFormEvent.h"
#include "os/global/Global.h"
#include "os/global/Origin.h"
#include "os/global/ResMng.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "os/xml/XmlParser.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/media/PictureFile.h"
#include "platform/net/HttpRequest.h"

namespace {

std::string pathOf(const JRef<ByteStream*>& path) {
    return path->toString()->str();
}

/// Puts the file in its new place at once or not at all, over one that is there.
bool moveOver(const std::string& from, const std::string& to) {
    NSFileManager::createFolder(to.substr(0, to.rfind('/')));
    return NSFileManager::putInPlace(from, to);
}

/// Whether nothing in a page could bring its reader on or back.
bool leadsNowhere(const std::string& markup) {
    using Expression = NSRegularExpression;
    // What browsers know of a site's pages and of other programs does nothing here.
    static const auto inBrowsersAlone = Expression::create(
        R"(<noscript[\s\S]*?</noscript>|<(link|base)\b[^<>]*>|\bhref\s*=\s*["'](mailto:|tel:|#))"
        R"(|(\b\w{1,12}\s*=\s*["'](javascript:)?\s*)?\b(window|document|location|history))"
        R"(\.(location|history|forms|href|replace|reload|back|go)\b[^;"'<]*)",
        Expression::CaseInsensitive);
    static const auto way = Expression::create(
        R"((href|\bon[a-z]+)\s*=\s*["']|["'.:]submit|["']script:|\b(open|close)\w*\(|\bclose\s*[,)])"
        R"(|\bopenner\b|<script[^<>]*res:|<page\b|<html[^<>]*\s(type|id|islogin)\s*=)",
        Expression::CaseInsensitive);
    return !way->firstMatch(inBrowsersAlone->replace(markup, ""));
}

/// Whether the app begins with what was asked for, also anew. What its old pages have asked for may end while
/// that is still on its way.
bool startsApp(const HttpReqInfo& request) {
    return isEmpty(request.pageUrl) || request.pageUrl->equals(request.appId);
}

/// What a start app begins with needs no way back, as a board on a wall whose script writes the news.
bool isBoard(const HttpReqInfo& request, const std::string& markup) {
    const Global& global = *Global::getGlobal();
    return global.isDirectLoadApp() && global.getDirectLoadAppId()->equalsIgnoreCase(request.appId) &&
           startsApp(request) && findIgnoringCase(markup, "<script") != markup.npos;
}

/// Where the body begins, and no text of a script that names one.
size_t bodyIn(std::string_view markup) {
    for (size_t from = 0;;) {
        const std::string_view rest = markup.substr(from);
        const size_t body = findIgnoringCase(rest, "<body"), script = findIgnoringCase(rest, "<script");
        if (body == rest.npos || body < script) return body == rest.npos ? body : from + body;
        const size_t end = findIgnoringCase(rest.substr(script), "</script");
        if (end == rest.npos) return end;
        from += script + end;
    }
}

/// A page for browsers, such as the login page of a hotel's network, may come in place of the one that was
/// asked for. Nothing in it would lead back to the app.
JRef<String*> withWayBack(const JRef<String*>& page, const HttpReqInfo& request) {
    const std::string& markup = page->str();
    const auto has = [&markup](const char* part) {
        return findIgnoringCase(markup, part) != std::string::npos;
    };
    if (has("titlebar") || has("script:close") || has("close(")) return page;
    const ByteStream& type = request.contentType;
    const bool isHtml = type.startsWith("text/html") || type.startsWith("application/xhtml");
    const bool isForBrowsers = has("<!doctype html") || has("\"http://www.w3.org/1999/xhtml\"") ||
                               (isHtml && leadsNowhere(markup) && !isBoard(request, markup));
    const size_t body = bodyIn(markup), end = body == markup.npos ? findIgnoringCase(markup, "</html")
                                                                  : XmlParser::endOfTag(markup, body);
    if (!isForBrowsers || end == markup.npos) return page;
    const std::string back =
        "<input type=\"button\" value=\"@{%common.titleback%}@\" onclick=\"script:close\"/>";
    std::string result = markup;
    if (body == markup.npos) return newString(result.insert(end, "<body>" + back + "</body>"));
    if (markup[end - 2] == '/') return newString(result.replace(end - 2, 2, ">" + back + "</body>"));
    return newString(result.insert(end, back));
}

/// An app that was to start anew with a page that hasn't come has no other.
void closeEmptyApp(const HttpReqInfo& request) {
    if (request.imageRequest || !startsApp(request)) return;
    auto* event = new CloseApplicationEvent(request.appId, true);
    event->hasBeenOpen = false;
    EventManager::postEvent(ModuleWindows, event);
}

}  // namespace

bool HttpReqInfo::processUrlResponse() {
    const int kind = answerKind();
    const bool isGif = httpContentTypeToId(contentType) == ContentTypeGif;
    // Servers that don't know a picture's type call it binary, or text.
    if (imageRequest && (kind == AnswerPicture || kind == AnswerPage)) return processImageResponse(isGif);
    if (kind == AnswerPage && processPageResponse()) return true;
    if (!imageRequest && PictureFile::isPicture(responseData)) return processImageResponse(isGif);
    if (kind == AnswerPicture) return false;
    if (kind == AnswerFile) {
        closeEmptyApp(*this);
        return processBinaryResponse();
    }
    // What the server's side of a page has done may end without another page.
    if (!param("actionid") || statusCode / 100 != 2) return false;
    // But a program that has failed writes markup, too.
    if (kind == AnswerPage && responseText->toString()->trim()->startsWith("<"))
        tellWhereAsked([] { Utils::showAlertTexts(AlertPlain, "common.tip", "connection.sent"); });
    return true;
}

bool HttpReqInfo::processPageResponse() {
    if (isAppClosed) return statusCode == 200 || !isForm();
    const JRef<String*> text = responseText->toString();
    if (isEmpty(text)) {
        if (requestType == RequestFormSubmit || param("actionid"))
            return false;  // it has arrived all the same
        tellWhereAsked([] { Utils::showAlertTexts(AlertError, "common.tip", "http.readurlfail"); });
        closeEmptyApp(*this);
        return true;
    }
    // The error page of a machine on the way is made for browsers, and nothing in it would lead back.
    if (statusCode != 200 && httpContentTypeToId(contentType) != ContentTypePage) return false;
    // Of a plain text, or of what a program writes that has failed, a page would show nothing. Programs on
    // servers write many empty lines before a page.
    const std::string& markup = text->str();
    const bool isPage = std::ranges::any_of(
        std::array{"<html", "<uixml", "<body", "<alert"},
        [&markup](const char* tag) { return findIgnoringCase(markup, tag) != markup.npos; });
    if (!isPage || !trimmed(markup).starts_with('<') || isCalledFile()) return false;
    if (linkData > 0) {
        if (page) ConnectDelegate::current()->pagecallback(page.get(), linkData, text);
        return true;
    }
    auto* event = new OpenPageEvent();
    event->sourceModule = ModuleConnect;
    event->content = withWayBack(text, *this);
    if (targetUrl) event->basePath = targetUrl->toString();
    // The server knows its page by the address, but a link to where a form was sent leads to another page.
    event->answersForm = requestType == RequestFormSubmit;
    if (targetUrl && !event->answersForm) event->serverPageId = event->basePath;
    event->isNewPage = targetFlag;
    event->appId = appId;
    event->referrerId = pageUrl;
    event->url = pageLocation;
    event->pageUrl = pageLocation;
    event->pushId = pushIdentifier;
    event->pushText = channelId;
    if (extra) {
        event->opened = extra->get(OpenPageEvent::Opened);
        event->sessions = jrefCast<HashMap*>(extra->get(OpenPageEvent::Sessions));
    }
    event->askedOver = askedOver;
    EventManager::getInstance()->postEvent(ModuleWindows, event);
    return true;
}

// ---- Pictures

bool HttpReqInfo::processImageResponse(bool isGif) {
    if (!responseData && filePath->getLength() > 0) {
        responseData = NSFileManager::readFile(pathOf(filePath));
        if (!pageFlag) NSFileManager::removeItem(pathOf(filePath));
    }
    sendPicture(responseData, isGif);
    return !foundNoRoom;
}

/// Whoever waits for a picture gets what has come, or nothing.
void HttpReqInfo::sendPicture(const NSData& picture, bool isGif) {
    if (pageFlag && picture) {
        showProgress = false;
        const JRef<PreviewDataInfo*> preview = previewData();
        preview->pageData = picture;
        preview->pageNum = newString("1");
        preview->previewType = newString("1");
        foundNoRoom = !ConnectDelegate::current()->processPreviewResponse(preview);
        return;
    }
    if (!isEmpty(pageParam))
        return ConnectDelegate::current()->completeImageFetch(std::exchange(pageParam, nullptr), picture);

    auto* event = new GetImageRspEvent();
    event->callerView = callerView;
    event->page = page;
    event->imageKey = pageUrl;
    event->appId = appId;
    event->imageData = picture;
    event->imageFlag = isGif;
    event->photoId = newString(paramOr("photoid", ""));
    event->mayBeKept = origin == Origin::ofApp(appId);
    EventManager::getInstance()->postEvent(ModuleWindows, event);
}

bool HttpReqInfo::processUrlFailure(const RequestOutcome& outcome) {
    if (saveToFile) processDownloadCache();  // the link has led to a file, which is listed
    if (imageRequest) {
        // What isn't there needn't be asked for again.
        const bool isMissing = outcome.isNothingThere || Fault(responseText->toString()).code == 404;
        sendPicture(isMissing && !pageFlag ? NSData(std::string()) : NSData(), false);
        return false;
    }
    closeEmptyApp(*this);
    return false;
}

/// What previews, signatures and pictures have in common for the preview manager.
JRef<PreviewDataInfo*> HttpReqInfo::previewData() {
    const JRef<PreviewDataInfo*> preview = new PreviewDataInfo();
    preview->headers = responseHeaders;
    preview->readHeader();
    preview->url = targetUrl ? targetUrl->toString() : String::nullString();
    preview->urlMd5 = Utils::md5(preview->url)->toString();
    preview->appId = appId;
    preview->origin = origin;
    preview->previewPath = newString(paramOr("path", ""));
    preview->targetFlag = targetFlag;
    preview->pageData = responseData;
    preview->pageNum = newString(paramOr("pagenum", "1"));
    preview->pageUrl = pageUrl;
    preview->callerView = callerView;
    preview->formEvent = formEvent;
    if (requestType == RequestFormSubmit)
        preview->sentForm = SubmitFormEvent::contentsOf(*formHeaders, *formFields);
    preview->isReadahead = isAppClosed || param("isReadahead");  // kept, but not shown
    preview->isReadonly = bool(param("isReadonly"));
    return preview;
}

// ---- Files

bool HttpReqInfo::isFollowedLink() const {
    return requestType == RequestUrl && !imageRequest && !isEmpty(pageUrl);
}

bool HttpReqInfo::isForView() const {
    return requestType != RequestFormSubmit && !isEmpty(pageUrl) && !showProgress && !backgroundDownload &&
           !quietProgress && !openAfterDownload;
}

void HttpReqInfo::openReceived(std::string received) {
    if (NSFileManager::fileSize(received) == 0) {
        NSFileManager::removeItem(received);  // the user hears that there is none
    } else if (!ReceivedFile::isFailure(Utils::getFileExtByString(fileName)->str(), received)) {
        // Only now it takes the place of the one that is kept.
        const std::string place = received.substr(0, received.rfind(PartialDownload::OpenedEnding));
        if (rename(received.c_str(), place.c_str()) == 0) received = place;
        filePath = new ByteStream(received.c_str());
        processDownloadCache();
    }
    tellWhereAsked([received, name = fileName] {
        ConnectDelegate::current()->openFileByOtherApp(newString(received), name);
    });
    processJSDownloadFileCallBack(true, nullptr);
}

/// Where the script wants its download; empty unless that is a place below the storage root, however it is
/// written.
static std::string placeOfScript(Object* asking, const JRef<String*>& appId) {
    auto* caller = dynamic_cast<DownloadCaller*>(asking);
    const JRef<String*> wanted = caller ? caller->targetPath() : nullptr;
    if (isEmpty(wanted)) return {};
    const std::string root = Utils::rootPath() + "/";
    const JRef<String*> whole =
        wanted->str().starts_with(root) ? wanted : Utils::getAbsolutionPathByappid(wanted, appId);
    const std::string path = Utils::allowedPath(whole->str(), /*forWriting=*/true);
    return path.starts_with(root) && !NSFileManager::isFolder(path) ? path : std::string();
}

bool HttpReqInfo::processBinaryResponse() {
    // Servers that don't know a picture's type call it binary.
    if (imageRequest && (!saveToFile || pageFlag || !isEmpty(pageParam)))
        return processImageResponse(responseData.view().starts_with("GIF"));
    if (!saveToFile && isForView()) {
        decodeResponse();  // servers that don't know a text's type call it binary
        return sendToView(responseText, responseData);
    }
    const std::string received = pathOf(filePath);
    if (!saveToFile || !NSFileManager::fileExistsAtPath(received)) return false;
    if (openAfterDownload) {
        if (ReceivedFile::isMessage(cText(fileName), received)) {
            NSFileManager::removeItem(received);
            return false;
        }
        openReceived(received);
        return true;
    }
    if (isForView()) {
        const bool isSent = sendFileToView(received);
        NSFileManager::removeItem(received);  // nothing stays
        return isSent;
    }

    const std::string own = Utils::rootPath() + "/data/download/" + Utils::getFileShortName(fileName)->str();
    const std::string usual = Utils::getFileName(newString(own))->str();
    std::string target = quietProgress ? placeOfScript(formView.get(), appId) : "";
    if (target.empty()) target = usual;
    if (ReceivedFile::isMessage(target, received) || ReceivedFile::wouldSpoil(target, received)) {
        NSFileManager::removeItem(received);
        return false;
    }
    const std::string result = moveOver(received, target)  ? target
                               : moveOver(received, usual) ? usual
                                                           : received;

    if (showProgress || backgroundDownload) {
        ConnectDelegate& screens = *ConnectDelegate::current();
        screens.downloadComplete(screens.getUUidString(downloadKey, "0"), result);
    } else if (!quietProgress) {
        return sendFileToView(result);
    } else {
        NSNotificationCenter::defaultCenter().postSoon(ReceivedFile::ByScript);
    }
    processJSDownloadFileCallBack(true, newString(result));
    return true;
}

/// A view asked for the file: for its text, or for the picture in it.
bool HttpReqInfo::sendFileToView(const std::string& path) {
    if (NSFileManager::fileSize(path).value_or(0) > HttpRequest::MostInMemory) return false;
    const JRef<String*> text =
        Utils::inUtf8(Utils::readTxtFile(newString(path)), contentType.toString()->str());
    return sendToView(text->toByteStream(), NSFileManager::readFile(path));
}

bool HttpReqInfo::sendToView(const JRef<ByteStream*>& text, const NSData& content) {
    // Half of a chart's rows would look like all of them.
    const bool isData = requestType == RequestDownload && isForView() && !imageRequest;
    const JRef<String*> data = isData ? text->toString() : nullptr;
    if (data && trimmed(data->str()).starts_with('<') && !DomParser::parseWhole(data)) return false;
    auto* event = new GetImageRspEvent();
    event->callerView = callerView;
    event->page = page;
    event->isFileAnswer = !imageRequest;
    event->imageKey = pageUrl;
    event->appId = appId;
    event->fileText = text;
    if (imageRequest) {
        event->imageData = content;
        event->imageFlag = content.length() > 10 && content.view().starts_with("GIF");
        event->photoId = newString(paramOr("photoid", ""));
        event->mayBeKept = origin == Origin::ofApp(appId);
    }
    EventManager::getInstance()->postEvent(ModuleWindows, event);
    return true;
}

bool HttpReqInfo::processJSDownloadFileCallBack(bool success, const JRef<String*>& path) {
    auto* caller = quietProgress ? dynamic_cast<DownloadCaller*>(formView.get()) : nullptr;
    if (!caller) return false;
    const JRef<Object*> kept = std::exchange(keptCaller, nullptr);
    formView = nullptr;  // hears of it once
    success = success && !isEmpty(path);
    return isHeard(caller->downloadFinished(success, path ? path : String::nullString()), success);
}

/// Without its server a document opens as an earlier day has brought it, and the user hears that.
bool HttpReqInfo::openKeptDocument() {
    ConnectDelegate& downloads = *ConnectDelegate::current();
    const auto kept = downloads.getCacheFile(downloads.getUUidString(downloadKey, "2"));
    if (!kept || kept->size <= 0 || kept->held != kept->size) return false;
    // The other program would cover what isn't read yet.
    tellWhereAsked([path = newString(kept->path), name = kept->name] {
        Utils::showAlertTexts(AlertPlain, "common.tip", "connection.keptdocument",
                              [path, name] { ConnectDelegate::current()->openFileByOtherApp(path, name); });
    });
    return true;
}

bool HttpReqInfo::processDownloadFailure(const RequestOutcome& outcome) {
    if (isServerSilent(outcome) && openAfterDownload && !isResume && openKeptDocument()) return true;
    if (outcome.how != RequestOutcome::Interrupted) processDownloadCache();
    if (imageRequest) sendPicture(NSData(), false);
    if (processJSDownloadFileCallBack(false, nullptr)) return true;
    // Who has left a download to itself isn't held up, but hears of it: a phone lists none that rests.
    if (!background || outcome.isTold || isForView()) return false;
    const JRef<HttpResponseProgressInfo*> tip = new HttpResponseProgressInfo(ProgressFailed);
    tip->text = newString(outcome.reason);
    postProgressMsgToNcView(tip);
    return true;
}
