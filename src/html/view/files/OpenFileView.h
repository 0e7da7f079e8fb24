// The markup of the client's file pages. A folder that can't be listed gives a page with only its fixed
// parts.
#pragma once

#include "os/base/String.h"

class HtmlPage;
class MarkupWriter;
class Object;
class PreviewDataInfo;
class View;

class OpenFileView {
  public:
    /// Stands for the storage root.
    static constexpr char RootToken[] = "\\";

    static JRef<String*> getParentDirectory(const JRef<String*>& path);
    /// The file chooser, in the skin of the page's app. The filter is extensions between "|".
    static JRef<String*> getPageXml(const JRef<String*>& folder, const JRef<String*>& filter, HtmlPage* page);
    static JRef<String*> getPageXml(const JRef<String*>& folder, View* view);
    /// Asks where to save a copy of the source, and under which name.
    static JRef<String*> getDownloadFilePathXml(const JRef<String*>& fileName, const JRef<String*>& folder,
                                                const JRef<String*>& source);
    /// The same page for another folder.
    static JRef<String*> saveElsewhere(HtmlPage& page, const JRef<String*>& folder);
    /// Makes the copy that such a page asks about; a file that is there stays.
    static bool saveCopy(HtmlPage& page);
    static JRef<String*> getSkimFileSelectorXml(const JRef<String*>& folder);
    static JRef<String*> getFileBrowserXml(const JRef<String*>& path);
    /// A title bar with the way back, which a page's plain title doesn't offer.
    static void addHeader(MarkupWriter& page, const JRef<String*>& title);
    /// The rows, without a page around them, for the server's list of what an archive holds.
    static JRef<String*> getPreviewZipFileXhtml(const JRef<String*>& list, const PreviewDataInfo& request);

    /// Opens such markup above the page, as soon as that is seen, until it closes. A choice goes to the
    /// FileChoiceRole of the view or the object.
    static void open(HtmlPage& from, const JRef<String*>& markup, View* view = nullptr,
                     Object* object = nullptr);
};
