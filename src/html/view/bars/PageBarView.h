// What tab bar and menu bar have in common: a row of entries, each of which shows a "page" element or opens a
// link. The entries are records, not views; a native bar made from them draws them and takes the touches.
#pragma once

#include <vector>

#include "html/view/bars/cells/BarEntry.h"
#include "html/view/core/MarkupFragment.h"
#include "html/view/core/View.h"

class CellGroup;
class PageControlView;

class PageBarView : public View {
  public:
    explicit PageBarView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void createSysView() override;
    void moveToNewPosition(RectExt to) override;
    void initCssProperties() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

    const std::vector<JRef<BarEntry*>>& entries() const { return entries_; }
    /// What the native bar shows as current; 0 while there is none.
    int getSelectedIndex() const;
    /// For scripts; an index without a cell changes nothing.
    virtual void setSelectedIndex(int index) = 0;
    virtual JRef<String*> getInnerHtml() const = 0;
    /// Markup without an element changes nothing.
    void setInnerHtml(const JRef<String*>& markup);
    /// At position 1 before the entries, else after them. False for markup without an element.
    bool appendHtml(const JRef<String*>& markup, int position);

  protected:
    /// Entries have other defaults when scripts bring them.
    enum class Origin { Page, InnerHtml, Appended };
    virtual JRef<BarEntry*> makeEntry(const Element& entry, Origin origin) = 0;
    /// Reads the style and hands it on to the entries.
    virtual void setStyle() = 0;
    virtual void entriesChanged() {}
    /// In dp, for a style that sets none.
    virtual int naturalHeight() const = 0;
    virtual std::shared_ptr<CellGroup> makeNativeBar() = 0;
    /// Whether a new native bar marks the entry of the page that is shown, whatever was selected.
    virtual bool followsShownPage(bool isFirstBar) const { return isFirstBar; }

    CellGroup* nativeBar() const;
    /// The page that the entry names; none when there is no such page.
    JRef<PageControlView*> boundPage(const BarEntry& entry) const;
    /// The id of a page that is shown; none for any other view.
    static JRef<String*> idOfShownPage(const JRef<View*>& view);
    /// The first text that isn't empty and is one of the words gives that word's place; -1 without one.
    static int firstKnownWord(std::initializer_list<JRef<String*>> texts,
                              std::initializer_list<const char*> words, bool ignoresCase);
    /// None without a skin.
    JRef<String*> skinValue(const char* property) const;

    std::vector<JRef<BarEntry*>> entries_;

  private:
    std::vector<JRef<BarEntry*>> parseEntries(const std::vector<JRef<Element*>>& elements, Origin origin);
    MarkupFragment parse(const JRef<String*>& markup) const;
    void numberEntries();
    void showNewEntries();

    MarkupFragment innerMarkup_;  // the element's children, when a script has set them
    bool hasReadEntries_ = false;
    bool isBarStale_ = true;  // the native bar shows other entries or another style
};
