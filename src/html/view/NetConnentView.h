// The box that tells that the client waits for a server.
#pragma once

#include "html/view/View.h"

class HttpResponseProgressInfo;

class NetConnentView : public View {
  public:
    explicit NetConnentView(Element* element);

    int handleEvent(EventObj& event) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    /// State 1 shows the box with the record's caption, 5 hides it, 8 changes the caption.
    void processHttpResponseProgressInfo(const JRef<HttpResponseProgressInfo*>& info);

  private:
    void paint(Graphics* graphics, const RectExt& area);
    JRef<String*> caption_;
};
