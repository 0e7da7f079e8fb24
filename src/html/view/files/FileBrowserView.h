// The "filebrowser" element: shows the file or the address of its "src" in a web view. What it shows can't
// talk to the page.
#pragma once

#include "html/view/core/View.h"

class UIWebView;

class FileBrowserView : public View {
  public:
    explicit FileBrowserView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    /// The first one loads the content, so that a hidden view costs no browser.
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt) override { return DeadPart; }
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

  private:
    void openView();
    void placeWebView();

    std::shared_ptr<UIWebView> webView_;
};
