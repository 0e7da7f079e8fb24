// The widget that shows a web page. What the wheel or a finger can't scroll in the page, it
// scrolls around it.
#pragma once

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

  protected:
    void childEvent(QChildEvent* event) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;

  private:
    bool followFinger(QObject& page, const QTouchEvent& touch);
    void scrollAround(const QWheelEvent& turned);
    /// Acts once the page has seen what happens now, if nothing there scrolls by it.
    void whenUnused(const std::function<void()>& act);
    /// In so many milliseconds, and again while the page hasn't seen it.
    void ask(const std::function<void()>& act, qint64 since, int wait);

    int touches_ = 0;
    std::optional<QPoint> restedAt_;  // before this touch moved what lies around
    bool isFingerAround_ = false;
};
