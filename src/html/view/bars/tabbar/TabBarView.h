// A "tabbar": one row of tabs. Its skin beats the page's style in colours and pictures.
#pragma once

#include "html/view/bars/PageBarView.h"
#include "html/view/bars/tabbar/TabBarLook.h"

class TabBarView : public PageBarView {
  public:
    explicit TabBarView(Element* element) : PageBarView(element) {}

    void loadSkinStyle() override;
    void synPageIndex(const JRef<View*>& page) override;
    /// Only marks the tab: neither its page is shown nor its link opened.
    void setSelectedIndex(int index) override;
    JRef<String*> getInnerHtml() const override;

    const TabBarLook& look() const { return look_; }
    /// The user has chosen a tab.
    void openLinkWithTag(int index);

  private:
    JRef<BarEntry*> makeEntry(const Element& tab, Origin origin) override;
    void setStyle() override;
    void entriesChanged() override { checkSelectedIndex(); }
    int naturalHeight() const override;
    std::shared_ptr<CellGroup> makeNativeBar() override;
    void readTypes();
    /// Leaves the mark of being selected with one tab: the first that has it, else the first of all.
    void checkSelectedIndex();
    void markTab(int index);

    TabBarLook look_;
    int fontSize_ = 0;
    int selectedIndex_ = 0;  // the tab that was chosen last; a script's selection doesn't change it
};
