// The one family of icons of the native screens: round-ended lines on a grid of 24. They are drawn, not
// loaded, so they are sharp at any size and take any colour.
#pragma once

#include "platform/views/UIView.h"

// clang-format off
enum class Icon {
    None,
    Back, Forward, Up, Down, Close, Add, Check, Enter, Menu, Home, Apps,
    Download, Upload, Sync, Trash, Edit, Search, Share, Open, Play, Pause, Stop,
    Settings, User, People, Info, Help, Warning, Lock, Clock, Calendar,
    Bell, Mail, Attachment, Phone, Globe, Wifi, Folder, File, Picture, Camera, Microphone, Scan, Torch,
    SlideLeft, SlideRight, SlideUp, SlideDown, Fade, Zoom
};
// clang-format on

/// As large as the square in the middle of the rectangle.
void drawIcon(CGContext& context, Icon icon, const CGRect& rect, const UIColor& color);

class IconView : public UIView {
  public:
    static constexpr CGFloat Size = 24;
    explicit IconView(Icon icon, const UIColor& color, CGFloat size = Size);

    void setIcon(Icon icon);
    void setColor(const UIColor& color);
    /// Puts the icon on a rounded tile that fills the view; a radius of half the size makes it a disc.
    void setTile(const UIColor& color, CGFloat radius);

    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    Icon icon_;
    UIColor color_;
};
