// Shows nothing; "href" becomes the folder for the page's relative paths.
#pragma once

#include "html/view/core/View.h"

/// The page's own folder, from which its markup starts again when the page is loaded anew.
struct FolderBeforeBase {
    JRef<String*> folder;
};

class BaseView : public View {
  public:
    explicit BaseView(Element* element);
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override {}
};
