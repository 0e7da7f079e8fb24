// "File" for page scripts: a file or folder below the storage root, to look at, make, copy, rename and
// delete.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "os/files/FileInformation.h"

class JSFileValue : public Object {
  public:
    explicit JSFileValue(const JRef<FileInformation*>& information) : file(information) {}
    JRef<FileInformation*> file;
    bool isNamed = true;  // else it may neither go nor be renamed
    bool hasPath = true;  // else it is of a field without a file
    static const ScriptClass fileClass_;
};
