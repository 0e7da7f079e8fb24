// An "animationmenu": a button that floats over the page and sends its items out on a circle or along a line.
// It stands in a "fixset"; its child elements describe the items and become no views.
#pragma once

#include <vector>

#include "html/view/bars/radial/RadialMenu.h"
#include "html/view/core/MarkupFragment.h"
#include "html/view/core/View.h"

class AnimationMenuView : public View, public RadialMenuDelegate {
  public:
    explicit AnimationMenuView(Element* element);

    /// The rectangle starts at the middle of the button and is as large as the page.
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void initCssProperties() override { isMenuStale_ = true; }
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}
    void didSelectIndex(int index) override;

    /// Markup without an element changes nothing.
    void setInnerHtml(const JRef<String*>& markup);
    JRef<String*> toinnerXml() const;

  private:
    std::shared_ptr<RadialMenu> makeMenu();
    std::vector<RadialPath> itemPaths() const;
    /// A picture of the page, else that of the bundle.
    std::shared_ptr<UIImage> picture(const JRef<String*>& path, const char* bundleName = "");
    int sizeInStyle(const char* property, int defaultSize) const;

    std::vector<JRef<Element*>> options_;
    MarkupFragment innerMarkup_;  // holds the options' text, when a script has set them
    bool isMenuStale_ = true;
};
