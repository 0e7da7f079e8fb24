// The plan of the background location task: where it reports, how often, and on which days and at which hours
// it is in force.
#pragma once

#include <string>

#include "platform/loop/NSDate.h"

class DomElement;
struct JsonNode;

struct BackgroundGpsInfo {
    std::string querytaskUrl;
    std::string confirmtaskUrl;
    std::string uploadurl;
    std::string taskid;
    int gpsfrequence = 5;     // minutes between two positions
    int reportfrequence = 5;  // minutes between two reports
    std::string startdate;    // "yyyy-MM-dd"
    std::string enddate;      // the task ends when this day begins
    std::string weekfilter;   // a character for each day from Monday on; "0": not on that day
    std::string timefilter;   // "08001200|13301800": from 8:00 to 12:00 and from 13:30 to 18:00

    // Servers send these, and nothing depends on them.
    int cellidfrequence = 5;
    int baidufrequence = 5;
    int gpstimeout = 60;

    /// From the root of the configuration file.
    static BackgroundGpsInfo read(const DomElement& root);
    /// Takes the task from the "config" of a server's answer; the addresses stay.
    void takeTask(const JsonNode& config);

    /// Seconds, within the bounds that battery and server can bear.
    int getGpsfrequence() const;
    int getReportfrequence() const;
    /// Without one the task is never in force.
    bool hasEnd() const;
    /// A day that the week filter doesn't reach is in force; a range of hours that is cut short is not.
    bool isTaskEffective(NSDate at = NSDate::date()) const;
};

/// The text of a child of the configuration's root, without the white space around it.
std::string configuredText(const DomElement& root, const char* name);
