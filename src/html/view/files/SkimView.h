// An input of type "skim": a button that shows the file of its "src", named in a box beside it. Without a
// file it lets the user look through the client's folders.
#pragma once

#include "html/view/core/View.h"

class SkimView : public View {
  public:
    explicit SkimView(Element* element);

    int getPreferredSpan(int axis) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt point) override;
    void onTap(int part) override;
    bool knowsLongTouch() const override { return false; }
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

  private:
    /// At the right end.
    int buttonWidth() const;
    void paintPath(Graphics& graphics, const RectExt& box);

    const JRef<String*> file_;
};
