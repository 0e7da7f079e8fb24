#include "html/js/sound/JSRecordValue.h"

#include "html/HtmlPage.h"
#include "html/PageGuests.h"
#include "html/PageLinks.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/view/capture/CapturedFiles.h"
#include "os/base/Integer.h"
#include "os/base/Texts.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "view/device/sound/AudioManager.h"
#include "view/screens/ScreenUtils.h"

using enum ScriptProperty::Access;

namespace {

AudioManager& audio() {
    return AudioManager::getInstance();
}

AudioManager::ScriptRecording& recordingOf(const HtmlPage* page) {
    return audio().scriptRecording(page ? page->appId : nullptr);
}

/// Another app's recording is none of this page's business.
bool isRecordingFor(const HtmlPage* page) {
    return page && audio().isRecordingFor(page->appId);
}

/// The path of the folder, made when it is missing; empty when it can't be.
std::string readyFolder(const std::string& link, HtmlPage* page) {
    const std::string path = Utils::allowedPath(cText(Utils::getAbsolutionPath(newString(link), page)), true);
    return !path.empty() && NSFileManager::createFolder(path) ? path : "";
}

/// Takes the folder for new recordings, or else the default one, and answers its path.
std::string useFolder(std::string link, HtmlPage* page) {
    if (readyFolder(link, page).empty()) link = AudioManager::DefaultRecordFolder;
    recordingOf(page).folder = link;
    return readyFolder(link, page);
}

void setPath(JSRecordValue&, ScriptCall& call) {
    if (const JRef<String*> link = call[0].text(); !isEmpty(link)) useFolder(link->str(), call.page());
}

bool startRecord(JSRecordValue&, ScriptCall& call) {
    const bool mayRecord =
        call.page() && AudioManager::hasRecordPermission(JRef<String*>(call.page()->appId));
    if (!call.page()) return false;  // closed while the user was asked
    if (isRecordingFor(call.page())) return true;
    // Whoever speaks into the app in front isn't cut off by one behind it.
    if (audio().isRecording() && !Utils::isInFront(*call.page())) return false;
    AudioManager::ScriptRecording& next = recordingOf(call.page());
    next.filePath.clear();  // whoever can't speak now would send what was said before
    if (!mayRecord) return false;
    const std::string path = CapturedFiles::freePath(
        Utils::normalizedPath(useFolder(next.folder, call.page()) + "/record" +
                              NSDateFormatter("yyyyMMddHHmmss").stringFromDate(NSDate::date()) + ".mp4"));
    const bool records = audio().StartRecord(path, next.limit, call.page()->appId);
    if (records) {
        next.filePath = path;
        CapturedFiles::keepFor(call.page(), path);
    }
    PageGuests::add(call.page(), audio().recording(), [] { audio().StopRecord(); });
    return records;
}

bool startPlay(JSRecordValue&, ScriptCall& call) {
    if (!call.page()) return false;
    if (audio().isPlaying()) return true;
    const bool plays = audio().StartPlay(recordingOf(call.page()).filePath);
    PageGuests::add(call.page(), audio().sound(), [] { audio().StopPlay(); });
    return plays;
}

bool stopRecord(ScriptCall& call) {
    if (isRecordingFor(call.page())) audio().StopRecord();
    return true;
}

}  // namespace

int JSRecordValue::limitFrom(const JRef<String*>& text) {
    const int limit = AudioManager::recordLimitOf(text);
    if (limit != Integer::parseInt(*text))
        noteScriptFault("A recording can't last \"" + text->str() + "\" seconds: it gets " +
                        std::to_string(limit));
    return limit;
}

const ScriptClass JSRecordValue::recordClass_{
    .name = "Record",
    .properties = {{"objName", 0, ReadOnly, "record"},
                   {"path // the folder of new memos", 1, Enumerable,
                    [](ScriptCall& call) { return recordingOf(call.page()).folder; }, setPath},
                   {"value // the last memo's file, of any page: take it at stopRecord()", 2, ReadOnly,
                    [](ScriptCall& call) {
                        const std::string& file = recordingOf(call.page()).filePath;
                        // One that couldn't be written has gone.
                        const bool isThere =
                            !isRecordingFor(call.page()) && NSFileManager::fileExistsAtPath(file);
                        return isThere ? file : "";
                    }},
                   {"maxtime // seconds, 1 to 3600, for all pages of the app; **any other number counts as "
                    "60**, as at first. Then the recording ends without a word, and isRecord() is false: a "
                    "button that starts and stops must remember "
                    "what it did, or its next tap begins another memo",
                    3, Enumerable,
                    [](ScriptCall& call) { return std::to_string(recordingOf(call.page()).limit); },
                    [](ScriptCall& call) { recordingOf(call.page()).limit = limitFrom(call[0].text()); }},
                   {"recordtime // the memo's length in seconds; 0 while it is recorded", 4, Enumerable,
                    [](ScriptCall& call) {
                        return std::to_string(
                            std::min(audio().getRecordTime(), recordingOf(call.page()).limit));
                    }}},
    .methods = {{"startRecord() -> boolean // true also while another page of the app records, which goes "
                 "on: let onstop of each such page stop its recording",
                 startRecord},
                {"isRecord() -> boolean", [](ScriptCall& call) { return isRecordingFor(call.page()); }},
                {"stopRecord() -> true", stopRecord},
                {"startPlay() -> boolean", startPlay},
                {"isPlay() -> boolean", [](JSRecordValue&) { return audio().isPlaying(); }},
                {"stopPlay() -> boolean",
                 [](JSRecordValue&) { return !audio().isPlaying() || audio().StopPlay(); }}},
};
