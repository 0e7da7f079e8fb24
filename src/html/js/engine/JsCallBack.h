// The functions that a script hands to an alert, a download or another job, to be called with its outcome.
#pragma once

#include "conn/RequestOwners.h"
#include "html/js/engine/JScript.h"

class JsCallBack : public Object, public DownloadCaller {
  public:
    ~JsCallBack() override;

    ScriptObject okFunction;
    ScriptObject cancelFunction;
    WeakRef<JScript> script;  // of the page that both functions belong to
    JRef<Object*> payload;    // kept for the creator: the record of a job, or a download's target path

    JRef<String*> targetPath() override;
    Hearer downloadFinished(bool success, const JRef<String*>& path) override;
};
