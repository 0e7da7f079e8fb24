// "DownloadInfo" for page scripts: one unfinished download, or one downloaded file. Nothing can be written.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "view/download/DownLoadManager.h"

class JSDownloadInfoValue : public Object {
  public:
    /// Shows the download manager's own record, so its numbers move on.
    explicit JSDownloadInfoValue(DownLoadInfo* download) : download(download) {}

    bool isFinished() const {
        return download->state != DownloadRunning && download->state != DownloadInterrupted;
    }
    /// Where the whole file lies; empty when only a part of it is there.
    JRef<String*> resolvedPath() const;
    /// The same; the record of a finished download keeps it.
    JRef<String*> getFilePath();

    const JRef<DownLoadInfo*> download;

    static const ScriptClass downloadInfoClass_;
};
