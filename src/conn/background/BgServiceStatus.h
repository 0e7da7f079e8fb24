// How a background job stands: its row in the job store and in the list of jobs, and the uploader's message.
#pragma once

#include "os/base/String.h"
#include "os/json/JsonObject.h"

/// How far the client has come with a job. What the server said of it is its result.
enum class JobState {
    Waiting = 0,         // also after a failure that can pass
    PerhapsArrived = 1,  // under way, or ended without an answer: the server knows
    Arrived = 2,
    Refused = 3,  // by the server's own words
    Failed = 4    // whatever answered there wanted none of it
};

class BgServiceStatus : public Object {
  public:
    static constexpr int Running = 1;                              // a status
    static constexpr int Waiting = -1, Succeeded = 0, Failed = 1;  // results

    bool isOnlyWifi = false;
    JobState state = JobState::Waiting;
    int status = 0;  // Running, or 0
    int type = 0;
    int result = 0;  // one of the above, or the server's own number
    int requestId = 0;
    JRef<String*> jobName = new String();
    JRef<String*> parameter = new String();     // the job's parameters, as JSON
    JRef<String*> formSubmitId = new String();  // as it was when the job was made
    JRef<String*> resultText = new String();
    JRef<String*> startTime = new String();  // "YYYY-MM-DD HH:mm:ss"
    JRef<String*> endTime = new String();
    long uploadedByte = 0;
    long totalByte = 0;

    /// It is sent again when there is a chance.
    bool isOpen() const { return state != JobState::Arrived && state != JobState::Refused; }
    /// What a page's script gets to know.
    JsonObject getStatusJsonObjectWithBgServiceStatus() const;
};
