// <filepreview>: one page of a document that the server has converted, or one photo of an album, as large as
// the page allows. The user turns pages, switches between text and picture, and may sign a page with a pen.
//
// FilePreview.cpp shows the content and turns pages, FilePreviewBars.cpp has the bars and the pen.
#pragma once

#include "html/preview/PreviewCtrlInfo.h"
#include "html/view/core/View.h"
#include "html/view/files/BrowseView.h"

class NSOperation;
class PreviewBar;
class UILabel;
class signatureViewController;
struct PageCell;

class FilePreview : public View, public BrowseViewOwner, public PreviewPageRole {
  public:
    explicit FilePreview(Element* element);
    ~FilePreview() override;

    /// Of an album. The stand-in, which may be none, is seen until the photo is there.
    void showPhoto(const std::string& address, const JRef<String*>& caption, const JRef<String*>& title,
                   const std::shared_ptr<UIImage>& standIn);

    // Each answers 1 when it has asked for a page or changed the photo.
    int doGetFirstPage() { return turnTo(1); }
    int doGetPrevPage() override { return turnBy(-1); }
    int doGetNextPage() override { return turnBy(1); }
    int doGetLastPage() { return turnTo(totalPages_); }

    bool showsType(const JRef<String*>& type) const override {
        return isEmpty(type) || previewType_->equals(type);
    }
    void setPrewFilePath(const JRef<String*>& dataType, const JRef<String*>& file,
                         const JRef<String*>& pageNum, const JRef<String*>& appId) override;
    void setImageBody(const JRef<ByteStream*>& body) override;
    void setNSImageBody(const NSData& data, bool isGif, const JRef<String*>& address,
                        bool mayBeKept) override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    /// While there is nothing to see, a tap is the way out. Where the hidden buttons were, it brings them
    /// back.
    int partAt(PointExt) override { return browseView_ && barShown ? DeadPart : WholeView; }
    void onTap(int) override;
    /// The choice of a page.
    int handleOtherEvent(EventObj& event) override;

  private:
    enum class Content { Picture, Text, WebPage, None };
    Content content() const;
    bool isType(const char* type) const { return previewType_->equals(type); }
    void loadPreviewImg();
    void readPhoto(const std::string& file);
    void showImage(const std::shared_ptr<UIImage>& image);
    std::shared_ptr<UIImage> enlarged(const std::shared_ptr<UIImage>& photo) const;
    /// What has come of the source, or none.
    void photoArrived(std::shared_ptr<UIImage> photo);
    void showNothing();
    void drawPreFile();
    template <class Shown>
    void makeBrowseView(const Shown& shown);

    bool canGetPrevPage() const override { return isAlbum_ || currentPage_ > 1; }
    bool canGetNextPage() const override { return isAlbum_ || currentPage_ < totalPages_; }
    int turnBy(int step);
    int turnTo(int pageNumber);
    void sendHttpRequest(int pageNumber, const JRef<String*>& type);
    void showPopMenu();

    void drawOperatBtn() override;
    void drawCaption() override;
    bool isToolBarShown() const override { return toolBarShown_; }
    void canclepop() override;
    void drawBar();
    void drawCloseButton();
    /// The cells of the bar that turns pages.
    std::vector<PageCell> loadMenuImg();
    std::vector<PageCell> toolCells();
    void doChangePreviewType();
    void doedit();
    void dopensize();
    void dopencolor();
    void dodelete();
    void dook();
    void submitPage();
    void docancel();
    void setDrawing(bool isOn);
    void leaveTools();
    void applyPenStyle();
    void placePicker();

    const bool isAlbum_, isPenEditing_;
    const JRef<String*> previewType_;
    JRef<String*> dataType_, caption_;
    int currentPage_;
    const int totalPages_;
    std::string source_;  // its address, or a whole path
    std::shared_ptr<UIImage> image_;
    std::shared_ptr<NSOperation> reading_;
    bool toolBarShown_ = false;

    std::unique_ptr<signatureViewController> host_;  // from the first showing on
    std::shared_ptr<BrowseView> browseView_;
    std::shared_ptr<PreviewBar> bar_;
    std::shared_ptr<UIView> closeButton_, picker_;
    std::shared_ptr<UILabel> captionLabel_;
};
