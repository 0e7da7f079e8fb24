// How a background job stands: its row in the job store and in the list of jobs, and the uploader's message.
#pragma once

#include "os/base/String.h"
#include "os/json/JsonObject.h"

class BgServiceStatus : public Object {
  public:
    bool isOnlyWifi = false;
    int status = 0;  // 1 while the upload runs
    int type = 0;
    int result = 0;  // -1 not finished, 0 done, 1 failed, or the server's own number
    int requestId = 0;
    JRef<String*> jobName = new String();
    JRef<String*> parameter = new String();  // the job's parameters, as JSON
    JRef<String*> resultText = new String();
    JRef<String*> startTime = new String();  // "YYYY-MM-DD HH:mm:ss"
    JRef<String*> endTime = new String();
    long uploadedByte = 0;
    long totalByte = 0;

    /// What a page's script gets to know.
    JsonObject getStatusJsonObjectWithBgServiceStatus() const;
};
