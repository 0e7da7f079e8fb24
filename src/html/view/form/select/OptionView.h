// An "option" element outside a select, mostly the content of a pop-up page: one line for each "item" in it.
// A tap opens the item's own items or its link, or tells the view that opened the page which line it was.
#pragma once

#include <vector>

#include "html/view/core/Option.h"
#include "html/view/core/View.h"

class OptionView : public View {
  public:
    explicit OptionView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt point) override;
    void onTap(int part) override;
    bool knowsLongTouch() const override { return false; }
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

    /// The element itself as an entry: what scripts that look it up read and write.
    const JRef<Option*> record;

  private:
    /// Within the view.
    RectExt lineOf(size_t index) const;
    void paintLine(Graphics& graphics, size_t index, const RectExt& line);
    /// Opens a pop-up with the item's own items beside its line.
    void showMenu(size_t index);

    std::vector<JRef<Option*>> items_;
    size_t selected_ = 0;
};
