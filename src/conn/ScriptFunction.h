// A function of a page's script that native code keeps and calls when an answer is there. The script
// runtime makes these; here only the call matters.
#pragma once

#include "os/JRef.h"
#include "os/Object.h"

class ScriptFunction : public Object {
  public:
    /// Calls the function in the script it came from, with one argument: a String, or a record that the
    /// script runtime hands over as an object of its script class (AjaxValueInfo, FormValueInfo,
    /// ResponseInfo). False when that script is gone.
    virtual bool call(const JRef<Object*>& argument) = 0;
};
