// The base of native objects behind script objects that belong to a page.
#pragma once

#include "os/base/Object.h"
#include "platform/base/WeakRef.h"

class HtmlPage;

class JSCtrlValue : public Object {
  public:
    JSCtrlValue() = default;
    explicit JSCtrlValue(HtmlPage* page);
    /// The page, or null once it has gone.
    HtmlPage* getWindow() const { return window_.get(); }

  private:
    WeakRef<HtmlPage> window_;
};
