// The widget that shows a web page. What the wheel can't scroll in the page, it scrolls around it.
#pragma once

#include <QWebEngineView>

class WebPageWidget : public QWebEngineView {
  public:
    /// Once it has its page.
    void watchWheel();

  protected:
    void childEvent(QChildEvent* event) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;
};
