// A panel with a turning wheel that says "wait". It stays until it loses the focus, and then closes the
// client's progress page.
#pragma once

#include "html/view/core/View.h"

class UIActivityIndicatorView;

class ProgressBarView : public View {
  public:
    explicit ProgressBarView(Element* element);
    ~ProgressBarView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override;
    void createSysView() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    /// Touches are taken, and do nothing.
    int partAt(PointExt) override { return WholeView; }
    void setFocus(bool hasFocus) override;

  private:
    void progressHidden();

    bool isLoading_ = true;
    JRef<ImageExt*> panelImage_;
    std::shared_ptr<UIActivityIndicatorView> indicator_;
};
