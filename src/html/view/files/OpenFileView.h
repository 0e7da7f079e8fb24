// The markup of the client's file pages. A folder that can't be listed gives a page with only its fixed
// parts. A single backslash stands for the storage root.
#pragma once

#include "os/base/String.h"

class View;

class OpenFileView {
  public:
    static JRef<String*> getParentDirectory(const JRef<String*>& path);
    /// The file chooser.
    static JRef<String*> getPageXml(const JRef<String*>& folder, View* view);
    /// Asks where to save a download; the folder becomes the download manager's choice.
    static JRef<String*> getDownloadFilePathXml(const JRef<String*>& fileName, const JRef<String*>& folder);
    static JRef<String*> getSkimFileSelectorXml(const JRef<String*>& folder);
    static JRef<String*> getFileBrowserXml(const JRef<String*>& path);
};
