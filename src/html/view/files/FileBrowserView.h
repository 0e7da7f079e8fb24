// The "filebrowser" element: shows the file or the address of its "src" in a web view. What it shows can't
// talk to the page. A file that no browser shows is offered to other programs.
#pragma once

#include "html/view/browser/HtmlViewDelegate.h"
#include "html/view/core/View.h"
#include "platform/web/UIWebView.h"

class FileBrowserView : public View, public UIWebViewDelegate {
  public:
    explicit FileBrowserView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void removeView() override;
    /// The first one loads the content, so that a hidden view costs no browser.
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt) override { return offer_ == OtherPrograms ? WholeView : DeadPart; }
    void onTap(int part) override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

  private:
    /// What stands in place of the file.
    enum Offer { Nothing, OtherPrograms, Missing };

    void openView();
    void offer(Offer offered);
    void placeWebView();
    void paintOffer(Graphics& graphics, const RectExt& area);
    void webViewDidMeetFile(UIWebView&, const std::string& url) override;
    bool webViewDidMakeFile(UIWebView&, const std::string& path, FileOfWebPage how) override {
        return keepFileOfWebPage(*this, path, how);
    }
    void webViewDidKeepPage(UIWebView&) override;
    bool webViewMayComeFrom(const std::string& origin, const std::string& url, bool isOfFrame) override;
    void webViewDidFinishLoad(UIWebView&) override { file_.clear(); }
    void webViewDidFailLoad(UIWebView&, const std::string& error) override;

    std::shared_ptr<UIWebView> webView_;
    std::string file_;  // a local one that hasn't been shown so far
    Offer offer_ = Nothing;
};
