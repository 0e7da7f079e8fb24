// The content of a preview: a picture that can be zoomed, turned page by page and written on, or a text, or a
// web page. Swipes and taps go on to the preview that it belongs to.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "html/view/capture/SignView.h"
#include "platform/controls/UIControl.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/web/UIWebView.h"

class NSTimer;
class UIImageView;
class UITouch;

/// The preview. A tap on its browse view shows or hides its bar and its caption; a caption goes by itself.
class BrowseViewOwner {
  public:
    /// Closes the pickers of the pen; called at the start of every touch.
    virtual void canclepop() = 0;
    /// While the pen's tools are shown, taps and swipes do nothing.
    virtual bool isToolBarShown() const = 0;
    /// Shows the bar and the caption, or takes them away, as the flags below say.
    virtual void drawOperatBtn() = 0;
    virtual void drawCaption() = 0;
    /// Albums always answer yes, documents up to their first and last page.
    virtual bool canGetPrevPage() const = 0;
    virtual bool canGetNextPage() const = 0;
    virtual int doGetPrevPage() = 0;
    virtual int doGetNextPage() = 0;

    bool barShown = false;
    bool captionShown = false;
    std::shared_ptr<NSTimer> captionTimer;  // takes the caption away

  protected:
    ~BrowseViewOwner() = default;
};

class BrowseView : public UIControl, public UIScrollViewDelegate, public UIWebViewDelegate {
  public:
    BrowseView(const CGRect& frame, const std::shared_ptr<UIImage>& image);
    BrowseView(const CGRect& frame, const std::string& text);
    BrowseView(const CGRect& frame, const NSURLRequest& request);

    // ---- Content: each takes the place of what was shown

    /// Fitted into the view, never enlarged. The same picture again keeps its zoom and place.
    void SetImage(const std::shared_ptr<UIImage>& image);
    /// The same picture in more detail, which also keeps them.
    void sharpen(const std::shared_ptr<UIImage>& image);
    void setContent(const std::string& text);
    void setRequest(const NSURLRequest& request);
    void setFrame(const CGRect& frame) override;

    // ---- Zoom: 1 shows the picture as it was fitted

    CGFloat getScale() const { return scroller_->zoomScale(); }
    void changeScale(CGFloat scale) { scroller_->setZoomScale(scale); }
    /// Pictures start as wide as the view: none, those that are narrower, or all.
    enum class Fill { None, Narrow, All };
    void setFillsWidth(Fill fill);
    /// Back to the zoom that the picture starts with, and to its top.
    void resetBeginScale();
    /// So much of the view's foot is hidden: all of the picture can be moved out of there.
    void setCoveredFoot(CGFloat height);

    // ---- Owner and pages

    void setCtrl(WeakRef<BrowseViewOwner> owner) { owner_ = owner; }
    BrowseViewOwner* getSourceCtrl() const { return owner_.get(); }
    /// Swipes turn the pages.
    void setImgFilePreviewMode(bool on) { turnsPages_ = on; }
    bool getImgFilePreviewMode() const { return turnsPages_; }
    /// How the next picture comes in: 0 at once, 1 from the right as the next page, 2 from the left.
    void setPageDirection(int direction) { pageDirection_ = direction; }
    int getPageDirection() const { return pageDirection_; }

    // ---- Pen

    /// On: a finger writes instead of moving the picture.
    void setSignMode(bool on);
    bool getSignMode() const { return signs_; }
    /// Where the picture is seen now, in this view's coordinates; empty without one.
    CGRect getImageViewFrame() const;
    /// The part of this view that can be written on.
    void setSignViewFrame(const CGRect& frame);
    /// Where the picture goes back to with resetSignView.
    void setOriginImageViewFrame(const CGRect& frame) { originFrame_ = frame; }
    void resetSignView();
    /// On the picture: what lies beside it goes nowhere.
    bool hasStrokes() const;
    /// Since the last file.
    bool hasNewStrokes() const { return lines_.size() > savedLines_; }
    /// Removes every stroke and gives the layer of the strokes a colour.
    void clear(const UIColor& color);
    /// The picture in its own size with the strokes on it, as PNG. False without a picture.
    bool saveToFile(const std::string& path);
    CGFloat getPenSize() const { return penSize_; }
    void setTuYaPenSize(CGFloat width) { penSize_ = width; }
    void setPenColor(const UIColor& color) { penColor_ = color; }
    /// Its place in the palette of the colour picker.
    int getPencolorindex() const { return penColorIndex_; }
    void setPencolorindex(int index) { penColorIndex_ = index; }
    void setColor(const UIColor& color, int index) { penColor_ = color, penColorIndex_ = index; }

    /// All strokes, the unfinished one too, so many times as large.
    void drawWithScale(CGContext& context, CGFloat scale) const;
    static void drawLinesWithPoints(CGContext& context, const std::vector<CGPoint>& points, CGFloat scale,
                                    CGFloat penSize);

    /// Strokes and swipes of a preview are none for the page around it.
    bool holdsDrag() const override { return signs_ || turnsPages_; }
    bool webViewMayComeFrom(const std::string& origin, const std::string& url, bool isOfFrame) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  private:
    explicit BrowseView(const CGRect& frame);
    std::shared_ptr<UIView> viewForZoomingInScrollView(UIScrollView&) override;
    void scrollViewDidZoom(UIScrollView&) override;
    void scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) override;
    void showInstead(const std::shared_ptr<UIView>& view);
    void slideIn(const std::shared_ptr<UIImage>& before, int side);
    void released();
    void tapped();
    void turnPage(bool forward);

    std::shared_ptr<UIScrollView> scroller_;
    std::shared_ptr<UIImageView> picture_;  // in the scroller, with the strokes on it
    std::shared_ptr<SignView> layer_;
    std::shared_ptr<UIView> other_;  // the text or web page that is shown instead
    Fill fill_ = Fill::None;
    CGRect originFrame_;

    WeakRef<BrowseViewOwner> owner_;
    std::shared_ptr<UITouch> touch_;  // the last one that began here
    CGPoint start_;
    bool atLeftEdge_ = true, atRightEdge_ = true;  // of the picture, when the touch began
    bool turnsPages_ = false;
    int pageDirection_ = 0;

    std::vector<SignLine> lines_;  // while a finger writes, the last one is unfinished
    size_t savedLines_ = 0;
    bool signs_ = false, writes_ = false;
    std::shared_ptr<const void> wholeWay_;  // of the pen
    CGFloat penSize_ = 5;
    UIColor penColor_ = UIColor::redColor();
    int penColorIndex_ = 1;
};
