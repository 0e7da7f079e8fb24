#include "html/js/client/JSDownloadInfoValue.h"

#include "os/files/FileInformation.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

using enum ScriptProperty::Access;

JRef<String*> JSDownloadInfoValue::resolvedPath() const {
    if (!download->path->str().starts_with(Utils::rootPath() + "/data/downloadcache")) return download->path;
    const JRef<String*> whole = newString(Utils::rootPath() + "/data/download/" + download->name->str());
    return Utils::isSingleName(download->name) && Utils::isFileExist(whole) ? whole : String::nullString();
}

JRef<String*> JSDownloadInfoValue::getFilePath() {
    // An unfinished download still needs the path of its part.
    if (!isFinished()) return resolvedPath();
    return download->path = resolvedPath();
}

using Info = JSDownloadInfoValue;

static JRef<String*> updateTime(Info& info) {
    const JRef<String*> path = info.isFinished() ? info.resolvedPath() : nullptr;
    return isEmpty(path) ? String::nullString() : FileInformation(path, false).getCreateTime();
}

const ScriptClass JSDownloadInfoValue::downloadInfoClass_{
    .name = "DownloadInfo",
    .construct = [](ScriptCall&) { return new Info(new DownLoadInfo); },
    .properties =
        {
            {"objName", 0, ReadOnly, "downloadinfo"},
            {"type // '1' when it is complete, else '0'", 1, Enumerable,
             [](Info& info) { return info.isFinished() ? "1" : "0"; }},
            {"fileName", 2, Enumerable, [](Info& info) { return info.download->name; }},
            {"filePath // empty until it is complete", 3, Enumerable,
             [](Info& info) { return info.isFinished() ? info.getFilePath() : String::nullString(); }},
            {"url", 4, Enumerable, [](Info& info) { return info.download->url->toString(); }},
            {"totalSize // bytes", 5, Enumerable,
             [](Info& info) { return std::to_string(info.download->totalSize); }},
            {"downloadedSize", 6, Enumerable,
             [](Info& info) { return std::to_string(info.download->currentSize); }},
            {"updateTime // when it was completed", 7, Enumerable, updateTime},
        },
    .methods = {{"getFilePath() -> text", [](Info& info) { return info.getFilePath(); }}},
};
