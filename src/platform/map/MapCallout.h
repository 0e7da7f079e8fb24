// The bubble above the selected annotation of a map: its title, its subtitle and a button. All of the bubble
// presses the button.
#pragma once

#include "platform/controls/UIControl.h"
#include "platform/map/MKAnnotation.h"

class MapCallout : public UIControl {
  public:
    /// As wide as its texts need, up to that width.
    MapCallout(const MKAnnotation& annotation, CGFloat mostWidth);

    /// Where it lies when its tip is at that point.
    CGRect frameAbove(CGPoint tip) const;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    void drawBubble(CGContext& context, const CGRect& body) const;
    void drawButton(CGContext& context, CGPoint middle) const;

    const std::string title_;
    const std::string subtitle_;
    const std::shared_ptr<UIImage> buttonImage_;
};
