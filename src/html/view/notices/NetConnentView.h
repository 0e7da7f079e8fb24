// The element that tells that the client waits for a server. It has no place on its page: a box over the page
// whose script waits speaks for it.
#pragma once

#include "html/view/core/View.h"

class HttpResponseProgressInfo;

class NetConnentView : public View {
  public:
    using View::View;

    /// Shows the box, hides it or changes its caption, as the report says.
    void processHttpResponseProgressInfo(const JRef<HttpResponseProgressInfo*>& info);
};
