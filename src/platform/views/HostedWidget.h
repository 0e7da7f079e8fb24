// A widget of the window system that belongs to a view: a text editor or a browser. On the desktop it lies
// over the client's picture at the view's place; where something of ours covers it, a picture of it is
// painted there instead. Without a desktop it is only painted. For sources inside src/platform/ only.
#pragma once

#include <QPointer>
#include <QRegion>
#include <QWidget>
#include <functional>

#include "platform/base/CGGeometry.h"

class CGContext;
class UIView;

class HostedWidget {
  public:
    /// Takes the widget over. The place is asked for in the view's coordinates.
    /// An editor that is scrolled out of sight in a tab is brought back by what is typed; a web page isn't.
    HostedWidget(UIView& view, QWidget* widget, std::function<CGRect()> place, bool comesBack = false);
    ~HostedWidget();
    HostedWidget(const HostedWidget&) = delete;
    HostedWidget& operator=(const HostedWidget&) = delete;

    QWidget* widget() const { return widget_; }
    std::function<void()> onScaled;  // the window was zoomed
    bool isAside = false;            // the view shows something else in its place
    /// A point of the view, in the widget's pixels.
    QPoint inWidget(CGPoint point) const;
    /// For the view's drawRect.
    void draw(CGContext& context);
    /// Logical pixels of a point: editors choose their fonts by it.
    static double scale() { return scale_; }

    /// The desktop window's area for the picture, or none.
    static void setStage(QWidget* stage, double scale);
    /// After each drawing: moves widgets with their views.
    static void placeAll();
    /// Whether what is typed goes to a widget in this view, such as a web page in a dialog.
    static bool hasKeyboard(const UIView& box);
    /// None for other widgets.
    static const HostedWidget* webPageWith(const QWidget* widget);
    UIView& view() const { return view_; }
    /// Whether the widget is of a web page over which a screen or a box has come. It keeps the keyboard for
    /// later, but what is typed now isn't meant for it: Return would send its form unseen.
    static bool isCoveredWebPage(const QWidget* widget);
    /// Scrolls a web page back that is typed into out of sight.
    static void revealWebPage(const QWidget* widget);
    /// What a web page paints anew is painted anew in its covered part, too: that may be seen through what
    /// covers it.
    static void notePainted(const QWidget* widget);
    /// Their content may have changed since the last drawing.
    static void redrawAll();

  private:
    void place();
    QRegion coveredPart(const CGRect& onScreen) const;

    UIView& view_;
    QPointer<QWidget> widget_;
    std::function<CGRect()> place_;
    const bool comesBack_;
    QRegion covered_;  // the part that is painted, in the widget's pixels
    bool isCovered_ = false;
    static QWidget* stage_;
    static double scale_;
};
