#include "Classes/common/Icon.h"

#include <map>
#include <numbers>
#include <sstream>

#include "platform/graphics/CGContext.h"
#include "platform/views/CALayer.h"

namespace {

constexpr CGFloat Grid = 24;
constexpr CGFloat LineWidth = 1.8;
constexpr CGFloat ShareOfTile = 0.58;

// Strokes, each a letter and its numbers:
//   l x y x y ...  lines        p x y x y ...  closed lines     c x y r  circle     d x y  dot
//   r x y w h r    rounded box  a x y r from to  arc, in degrees clockwise from the right
const std::map<Icon, const char*> Strokes = {
    {Icon::Forward, "l 9 5 16 12 9 19"},
    {Icon::Up, "l 5 15 12 8 19 15"},
    {Icon::Down, "l 5 9 12 16 19 9"},
    {Icon::Close, "l 6 6 18 18 l 18 6 6 18"},
    {Icon::Add, "l 12 5 12 19 l 5 12 19 12"},
    {Icon::Check, "l 5 12.5 10 17.5 19 7"},
    {Icon::Enter, "l 4 12 20 12 l 13 5 20 12 13 19"},
    {Icon::Menu, "l 4 6 20 6 l 4 12 20 12 l 4 18 20 18"},
    {Icon::Home, "p 4 10 12 3.5 20 10 20 20 14.5 20 14.5 14 9.5 14 9.5 20 4 20"},
    {Icon::Apps, "r 4 4 6.5 6.5 1.6 r 13.5 4 6.5 6.5 1.6 r 4 13.5 6.5 6.5 1.6 r 13.5 13.5 6.5 6.5 1.6"},
    {Icon::Download, "l 12 4 12 15 l 7.5 10.5 12 15 16.5 10.5 l 4 16 4 20 20 20 20 16"},
    {Icon::Upload, "l 12 15 12 4 l 7.5 8.5 12 4 16.5 8.5 l 4 16 4 20 20 20 20 16"},
    {Icon::Sync, "a 12 12 8 200 335 l 20 4 20 9 15 9 a 12 12 8 20 155 l 4 20 4 15 9 15"},
    {Icon::Trash, "l 4 7 20 7 l 9 7 9.5 4 14.5 4 15 7 l 6 7 7 20 17 20 18 7 l 10 11 10 16 l 14 11 14 16"},
    {Icon::Edit, "p 4 20 5 15 16 4 20 8 9 19 l 13.5 6.5 17.5 10.5"},
    {Icon::Search, "c 10.5 10.5 6.5 l 15.5 15.5 20 20"},
    {Icon::Share, "c 6 12 2.6 c 18 5.5 2.6 c 18 18.5 2.6 l 8.4 10.7 15.6 6.8 l 8.4 13.3 15.6 17.2"},
    {Icon::Open, "l 10 5 4 5 4 20 19 20 19 14 l 14 4 20 4 20 10 l 20 4 11 13"},
    {Icon::Play, "c 12 12 9 p 10 8.5 15.5 12 10 15.5"},
    {Icon::Pause, "l 9 6 9 18 l 15 6 15 18"},
    {Icon::Stop, "r 6 6 12 12 2"},
    {Icon::Settings, "l 4 7 12 7 c 15 7 2.7 l 18 7 20 7 l 4 17 6 17 c 9 17 2.7 l 12 17 20 17"},
    {Icon::User, "c 12 8 4 a 12 22.5 7.8 195 345"},
    {Icon::People, "c 9 8.5 3.5 a 9 21.5 6.3 195 345 a 15.5 8.5 3.5 285 435 a 15.5 21.5 6.3 290 345"},
    {Icon::Info, "c 12 12 9 l 12 11.5 12 16.5 d 12 7.8"},
    {Icon::Help, "c 12 12 9 a 12 9.8 2.7 180 450 l 12 12.5 12 13.6 d 12 16.7"},
    {Icon::Warning, "p 12 4 21 19.5 3 19.5 l 12 10 12 13.5 d 12 16.5"},
    {Icon::Lock, "r 5 11 14 9.5 2 a 12 8 4 180 360 l 8 8 8 11 l 16 8 16 11 d 12 15.7"},
    {Icon::Clock, "c 12 12 9 l 12 7 12 12 15.5 14"},
    {Icon::Calendar, "r 4 5.5 16 14.5 2 l 4 10.5 20 10.5 l 8.5 3.5 8.5 7 l 15.5 3.5 15.5 7"},
    {Icon::Bell,
     "a 12 9.5 5.5 180 360 l 6.5 9.5 6.5 13.5 4.5 17 19.5 17 17.5 13.5 17.5 9.5 a 12 18.6 2.3 35 145"},
    {Icon::Mail, "r 3 5.5 18 13 2 l 4 7.5 12 13 20 7.5"},
    {Icon::Attachment,
     "l 17 7 17 16 a 12 16 5 0 180 l 7 16 7 6.5 a 10.3 6.5 3.3 180 360 l 13.6 6.5 13.6 15.5 "
     "a 12 15.5 1.6 0 180 l 10.4 15.5 10.4 8"},
    {Icon::Phone,
     "a 19.5 4.5 15.5 90 180 l 4 4.5 8.5 4.5 10 8.8 8.4 10.4 a 19.5 4.5 12.6 118 152 "
     "l 13.6 15.6 15.2 14 19.5 15.5 19.5 20"},
    {Icon::Globe, "c 12 12 9 l 3 12 21 12 a 20.1 12 12.1 132 228 a 3.9 12 12.1 312 408"},
    {Icon::Wifi, "a 12 19 13.5 225 315 a 12 19 9 225 315 a 12 19 4.5 225 315 d 12 19"},
    {Icon::Folder, "p 3.5 5.5 9.5 5.5 11.5 8 20.5 8 20.5 19 3.5 19"},
    {Icon::File, "p 6 3.5 14 3.5 18.5 8 18.5 20.5 6 20.5 l 13.5 4 13.5 8.5 18 8.5"},
    {Icon::Picture, "r 3.5 4.5 17 15 2 l 4 17 9.5 12 14 16 16.5 14 20 17 d 15.5 9"},
    {Icon::Camera, "p 3 7.5 7.5 7.5 9 5 15 5 16.5 7.5 21 7.5 21 19 3 19 c 12 13 3.3"},
    {Icon::Microphone, "r 9 3 6 11 3 a 12 11 6.5 0 180 l 12 17.5 12 21"},
    {Icon::Scan, "l 4 8 4 4 8 4 l 16 4 20 4 20 8 l 20 16 20 20 16 20 l 8 20 4 20 4 16 l 7 12 17 12"},
    {Icon::Torch, "l 7 3.5 17 3.5 17 7.5 14.5 11 14.5 20.5 9.5 20.5 9.5 11 7 7.5 7 3.5 l 12 13 12 15"},
    {Icon::SlideLeft, "r 3 3 18 18 4 l 16.5 12 7.5 12 l 11 8.5 7.5 12 11 15.5"},
    {Icon::SlideRight, "r 3 3 18 18 4 l 7.5 12 16.5 12 l 13 8.5 16.5 12 13 15.5"},
    {Icon::SlideUp, "r 3 3 18 18 4 l 12 16.5 12 7.5 l 8.5 11 12 7.5 15.5 11"},
    {Icon::SlideDown, "r 3 3 18 18 4 l 12 7.5 12 16.5 l 8.5 13 12 16.5 15.5 13"},
    {Icon::Fade, "r 3 3 18 18 4 l 8 7.5 8 16.5 d 12.3 8 d 12.3 12 d 12.3 16 d 16.5 10 d 16.5 14"},
    {Icon::Zoom, "r 3 3 18 18 4 l 13 7.5 16.5 7.5 16.5 11 l 11 16.5 7.5 16.5 7.5 13 l 8 16 16 8"},
};

void addStroke(CGPath& path, char kind, const std::vector<CGFloat>& n) {
    constexpr CGFloat Degree = std::numbers::pi / 180;
    if (kind == 'c' || kind == 'd') {
        const CGFloat radius = kind == 'c' ? n[2] : 0.3;
        path.addEllipse({n[0] - radius, n[1] - radius, 2 * radius, 2 * radius});
    } else if (kind == 'a') {
        path.moveTo({n[0] + n[2] * std::cos(n[3] * Degree), n[1] + n[2] * std::sin(n[3] * Degree)});
        path.addArc({n[0], n[1]}, n[2], n[3] * Degree, n[4] * Degree, false);
    } else if (kind == 'r') {
        path = CGPath::withRoundedRect({n[0], n[1], n[2], n[3]}, n[4]);
    } else {
        path.moveTo({n[0], n[1]});
        for (size_t i = 2; i < n.size(); i += 2) path.lineTo({n[i], n[i + 1]});
        if (kind == 'p') path.close();
    }
}

const std::vector<CGPath>& pathsOf(Icon icon) {
    static std::map<Icon, std::vector<CGPath>> known;
    std::vector<CGPath>& paths = known[icon];
    if (!paths.empty() || !Strokes.contains(icon)) return paths;
    std::istringstream words(Strokes.at(icon));
    std::vector<std::pair<char, std::vector<CGFloat>>> strokes;
    for (std::string word; words >> word;) {
        if (word[0] >= 'a')
            strokes.push_back({word[0], {}});
        else
            std::istringstream(word) >> strokes.back().second.emplace_back();
    }
    for (const auto& [kind, numbers] : strokes) addStroke(paths.emplace_back(), kind, numbers);
    return paths;
}

}  // namespace

void drawIcon(CGContext& context, Icon icon, const CGRect& rect, const UIColor& color) {
    const CGFloat side = std::min(rect.size.width, rect.size.height);
    context.saveGState();
    context.translate(rect.center().x - side / 2, rect.center().y - side / 2);
    context.scale(side / Grid, side / Grid);
    context.setStrokeColor(color);
    // Small icons keep lines that can be seen, large ones don't grow plump.
    context.setLineWidth(LineWidth * std::sqrt(Grid / side));
    context.setLineCap(CGLineCapRound);
    context.setLineJoin(CGLineJoinRound);
    for (const CGPath& path : pathsOf(icon)) context.strokePath(path);
    context.restoreGState();
}

IconView::IconView(Icon icon, const UIColor& color, CGFloat size)
    : UIView({0, 0, size, size}), icon_(icon), color_(color) {
    setUserInteractionEnabled(false);
}

void IconView::setIcon(Icon icon) {
    icon_ = icon;
    setNeedsDisplay();
}

void IconView::setColor(const UIColor& color) {
    color_ = color;
    setNeedsDisplay();
}

void IconView::setTile(const UIColor& color, CGFloat radius) {
    setBackgroundColor(color);
    layer()->setCornerRadius(radius);
}

void IconView::drawRect(const CGRect&, CGContext& context) {
    const CGFloat rim = backgroundColor().isClear() ? 0 : bounds().size.width * (1 - ShareOfTile) / 2;
    drawIcon(context, icon_, bounds().inset(rim, rim), color_);
}
