// The widget that shows a web page. The wheel, or a finger, scrolls what lies around the page once the page
// itself can't be scrolled further.
#pragma once

#include <QPixmap>
#include <QWebEngineView>
#include <functional>
#include <optional>

class QTouchEvent;
class QWheelEvent;

class WebPageWidget : public QWebEngineView {
  public:
    /// Once it has its page.
    void watchScrolling();
    std::function<void()> onInput;  // the user has touched it or pressed a key
    /// What opens by itself while it hasn't would hear what the user types elsewhere.
    bool hasKeyboard() const;

  protected:
    void changeEvent(QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void childEvent(QChildEvent* event) override;
    bool focusNextPrevChild(bool forward) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;

  private:
    void guardKeys(QWidget& part, const QEvent& event);
    bool followFinger(QObject& page, const QTouchEvent& touch);
    void scrollAround(const QWheelEvent& turned);
    /// Acts once the page has seen what happens now, if nothing there scrolls by it.
    void whenUnused(const std::function<void()>& act);
    /// In so many milliseconds, and again while the page hasn't seen it.
    void ask(const std::function<void()>& act, qint64 since, int wait);

    QPixmap lastSeen_;       // while it rests
    bool isTabbed_ = false;  // this page has heard the tab key
    int touches_ = 0;
    QPointF touchedAt_;               // whatever the finger leads over, it moves what it began on
    std::optional<QPoint> restedAt_;  // before this touch moved what lies around
    bool isFingerAround_ = false;
};
