// A voice memo of a record field, and the events with which the list of them tells the field.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "event/EventObj.h"
#include "event/EventTypeId.h"

struct Recording {
    std::string filePath;
    std::string relationPath;  // the same with its scheme: the field's value
    int totalTime = 0;         // seconds
    std::string createDate, createTime;
    bool isSelected = true;  // marked in the list
    bool isEarlier = false;  // it was there when the screen opened

    /// "45 s", "1 min 05 s"; with hours from beyond 3600 seconds on.
    std::string lengthText() const;
};

/// Field and screens share one such list.
using Recordings = std::vector<std::shared_ptr<Recording>>;

template <int Type>
struct RecordEvent : EventObj {
    explicit RecordEvent(std::shared_ptr<Recording> recording)
        : EventObj(Type), recordInfo(std::move(recording)) {}
    std::shared_ptr<Recording> recordInfo;
};
/// The user has confirmed this one, or none.
using PickerRecordEvent = RecordEvent<EventPickerRecord>;
using DeleteRecordEvent = RecordEvent<EventDeleteRecord>;
