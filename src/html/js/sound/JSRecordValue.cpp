#include "html/js/sound/JSRecordValue.h"

#include "html/HtmlPage.h"
#include "html/PageLinks.h"
#include "os/base/Texts.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "view/device/sound/AudioManager.h"

using enum ScriptProperty::Access;

namespace {

AudioManager& audio() {
    return AudioManager::getInstance();
}

/// The path of the folder, made when it is missing; empty when it can't be.
std::string readyFolder(const std::string& link, HtmlPage* page) {
    const std::string path = Utils::allowedPath(cText(Utils::getAbsolutionPath(newString(link), page)), true);
    return !path.empty() && NSFileManager::createFolder(path) ? path : "";
}

/// Takes the folder for new recordings, or else the default one, and answers its path.
std::string useFolder(std::string link, HtmlPage* page) {
    if (readyFolder(link, page).empty()) link = AudioManager::DefaultRecordFolder;
    audio().scriptRecording.folder = link;
    return readyFolder(link, page);
}

void setPath(JSRecordValue&, ScriptCall& call) {
    if (const JRef<String*> link = call[0].text(); !isEmpty(link)) useFolder(link->str(), call.page());
}

bool startRecord(JSRecordValue&, ScriptCall& call) {
    if (!call.page() || !AudioManager::hasRecordPermission(JRef<String*>(call.page()->appId))) return false;
    if (!call.page()) return false;  // closed while the user was asked
    if (audio().isRecording()) return true;
    AudioManager::ScriptRecording& next = audio().scriptRecording;
    const std::string path =
        Utils::normalizedPath(useFolder(next.folder, call.page()) + "/record" +
                              NSDateFormatter("yyyyMMddHHmmss").stringFromDate(NSDate::date()) + ".mp4");
    const bool records = audio().StartRecord(path, next.limit);
    if (records) next.filePath = path;
    return records;
}

bool stopRecord(JSRecordValue&) {
    if (audio().isRecording()) audio().StopRecord();
    return true;
}

}  // namespace

const ScriptClass JSRecordValue::recordClass_{
    .name = "Record",
    .properties = {{"objName", 0, ReadOnly, "record"},
                   {"path // the folder of new memos", 1, Enumerable,
                    [](JSRecordValue&) { return audio().scriptRecording.folder; }, setPath},
                   {"value // the memo's file", 2, ReadOnly,
                    [](JSRecordValue&) {
                        return audio().isRecording() ? "" : audio().scriptRecording.filePath;
                    }},
                   {"maxtime // seconds", 3, Enumerable,
                    [](JSRecordValue&) { return std::to_string(audio().scriptRecording.limit); },
                    [](JSRecordValue&, ScriptArgument value) {
                        const int limit = AudioManager::recordLimitOf(value.text());
                        audio().scriptRecording.limit = limit;
                    }},
                   {"recordtime // the memo's length in seconds; 0 while it is recorded", 4, Enumerable,
                    [](JSRecordValue&) {
                        return std::to_string(
                            std::min(audio().getRecordTime(), audio().scriptRecording.limit));
                    }}},
    .methods = {{"startRecord() -> boolean", startRecord},
                {"isRecord() -> boolean", [](JSRecordValue&) { return audio().isRecording(); }},
                {"stopRecord() -> true", stopRecord},
                {"startPlay() -> boolean",
                 [](JSRecordValue&) {
                     return audio().isPlaying() || audio().StartPlay(audio().scriptRecording.filePath);
                 }},
                {"isPlay() -> boolean", [](JSRecordValue&) { return audio().isPlaying(); }},
                {"stopPlay() -> boolean",
                 [](JSRecordValue&) { return !audio().isPlaying() || audio().StopPlay(); }}},
};
