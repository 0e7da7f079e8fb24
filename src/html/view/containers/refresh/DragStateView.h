// What a strip for pulling to refresh shows in one of its states: an icon, and beside it a caption with the
// time of the last refresh below, all in the middle of its width. It is as high as they need.
#pragma once

#include <string>

#include "platform/controls/UIImageView.h"
#include "platform/graphics/UIFont.h"
#include "platform/loop/Moment.h"

class UILabel;

class DragStateView : public UIImageView {
  public:
    struct Content {
        std::string caption;
        std::string iconFile;  // empty: no icon
        std::shared_ptr<UIImage> background;
        UIFont font;
        UIFont secondFont;
        UIColor color;
        UIColor secondColor;
        bool hasSecondLine = true;
        bool showsElapsed = false;  // "5 min ago" in place of day and time
    };

    DragStateView(const Content& content, int width, const Moment& lastUpdate);

    void setSecondCaptionByDate(const Moment& lastUpdate);
    /// Any text in place of the time. Nothing happens without a second line.
    void setSecondCaptionByStr(const std::string& line);

  private:
    void addIcon(const std::string& file, const CGRect& frame);
    std::shared_ptr<UILabel> addLine(const CGRect& frame, const UIFont& font, const UIColor& color);

    bool showsElapsed_;
    int secondWidth_ = 0;  // the least; a longer text makes the line wider
    std::shared_ptr<UILabel> secondCaptionView_;
};
