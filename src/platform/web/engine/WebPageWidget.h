// The widget that shows a web page. What the wheel can't scroll in the page, it scrolls around it.
#pragma once

#include <QWebEngineView>
#include <functional>
#include <memory>

class WebPageWidget : public QWebEngineView {
  public:
    /// Once it has its page.
    void watchWheel();
    std::function<void()> onInput;  // the user has touched it or pressed a key

  protected:
    void childEvent(QChildEvent* event) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;

  private:
    /// Asks the page in so many milliseconds, and again while it hasn't seen that turn of the wheel.
    void passUnused(const std::shared_ptr<QEvent>& turned, qint64 since, int wait);
};
