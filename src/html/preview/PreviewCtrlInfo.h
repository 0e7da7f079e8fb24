// Shows a page of a document that lies in the preview cache: in the view that asked for it, or as a page of
// its own. Then it fetches the pages before and after it.
#pragma once

#include "conn/PreviewDataInfo.h"

/// A view that shows the preview pages that it asks for in place.
class PreviewPageRole {
  public:
    /// False for a page that needs another kind of view.
    virtual bool showsType(const JRef<String*>& previewType) const = 0;
    virtual void setPrewFilePath(const JRef<String*>& dataType, const JRef<String*>& file,
                                 const JRef<String*>& pageNum, const JRef<String*>& appId) = 0;

  protected:
    ~PreviewPageRole() = default;
};

class PreviewCtrlInfo {
  public:
    static PreviewCtrlInfo* getInstance();

    void drawPreviewWindow(const JRef<PreviewDataInfo*>& page);
    /// The markup of a page of its own. For a sheet's data the map, which goes with the page, gets the names
    /// of all sheets by their page numbers.
    JRef<String*> getHtmlPageXhtml(const PreviewDataInfo& page, HashMap& map);

  private:
    void openPage(const PreviewDataInfo& page, bool isNewPage, const JRef<String*>& referrerId);
};
