// "File" for page scripts: a file or folder below the storage root, to look at, make, copy, rename and
// delete.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "os/files/FileInformation.h"

class JSFileValue : public Object {
  public:
    explicit JSFileValue(const JRef<FileInformation*>& information) : file(information) {}
    JRef<FileInformation*> file;
    /// Else it stands for the folder of the page, which a script that lacks a name doesn't mean to remove.
    bool isNamed = true;
    static const ScriptClass fileClass_;
};
