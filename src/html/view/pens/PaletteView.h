// The writing area of the handwriting screen. A second after the last stroke it hands over the character and
// clears; for a free drawing it keeps its strokes, over the drawing that was saved before.
#pragma once

#include "html/view/pens/DrawingSurface.h"
#include "platform/loop/RunLoop.h"

class PaletteView : public DrawingSurface {
  public:
    explicit PaletteView(const CGRect& frame = {}) : DrawingSurface(frame) {}

    /// A character, as a picture of the whole area; a tablet's is larger than a hand writes, so there it
    /// shows the piece around the ink.
    std::function<void(const std::shared_ptr<UIImage>&)> finishWriting = [](auto&) {};
    /// At the start of every touch. Whether there was one: then the tap is meant for that.
    std::function<bool()> closeAllPopView = [] { return false; };

    void setLineColor(const UIColor& color) { color_ = color; }
    void setLineWidth(int width) { width_ = width; }
    void setShouldClearWhenFinishDrawing(bool clears) { isNeedClearPalette_ = clears; }
    /// The picture behind the strokes, in the middle and never enlarged.
    void setImageFullPath(const std::string& path);
    std::shared_ptr<UIImage> getCurrentPaletteImage() { return snapshotImage({}, 1); }
    /// Strokes and background.
    void clearPalette();
    using DrawingSurface::hasInk;  // strokes that were drawn here
    /// Hands over at once a character that waits for its pause.
    void stopThred();

    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  private:
    std::shared_ptr<UIImage> character();
    void readyAutoSave();
    void draw(CGPoint from, CGPoint to);

    UIColor color_ = UIColor::blackColor();
    CGFloat width_ = 1;
    std::shared_ptr<UIImage> background_;
    RunLoop::CallId pause_ = 0;
    bool isNeedClearPalette_ = true;
    bool isNeedSave_ = false;  // there are strokes that haven't been handed over
};
