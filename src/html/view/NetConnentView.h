// The box that tells that the client waits for a server.
#pragma once

#include "html/view/View.h"

class HttpResponseProgressInfo;
class UIActivityIndicatorView;

class NetConnentView : public View {
  public:
    explicit NetConnentView(Element* element);

    int handleEvent(EventObj& event) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    /// Shows the box, hides it or changes its caption, as the report says.
    void processHttpResponseProgressInfo(const JRef<HttpResponseProgressInfo*>& info);

  private:
    void paint(Graphics* graphics, const RectExt& area);
    void setShown(bool isShown);
    JRef<String*> caption_;
    std::shared_ptr<UIActivityIndicatorView> wheel_;
};
