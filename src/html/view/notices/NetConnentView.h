// The element that tells that the client waits for a server. It has no place on its page: a box over the
// whole window speaks for it.
#pragma once

#include "html/view/core/View.h"

class HttpResponseProgressInfo;
class ProgressIndicator;

class NetConnentView : public View {
  public:
    using View::View;
    ~NetConnentView() override;

    /// Shows the box, hides it or changes its caption, as the report says.
    void processHttpResponseProgressInfo(const JRef<HttpResponseProgressInfo*>& info);

  private:
    void show(const std::string& caption);
    void hide();
    std::shared_ptr<ProgressIndicator> box_;  // while it is there
};
