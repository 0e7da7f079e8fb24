// Source and delegate of drop-down tables and file lists: a title and a second line in each row; a tapped
// row is reported to the page view as a changed text.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "event/Module.h"
#include "platform/graphics/UIFont.h"
#include "platform/scroll/UITableView.h"

class TableViewDelegate : public Weakable, public UITableViewDataSource, public UITableViewDelegate {
  public:
    WeakRef<Module> module;  // gets the event
    /// In place of the event, for rows that their titles don't tell apart.
    std::function<void(int row)> onChosen;
    std::function<std::shared_ptr<UIImage>(int row)> iconOfRow;  // none: rows have no icons
    std::vector<std::string> itemArray;
    int itemCount = 0;
    struct Texts {
        std::string title, detail;
    };
    /// In place of itemArray, for lists too long to make all rows before one is shown.
    std::function<Texts(int row)> textsOfRow;
    int itemHeight = 44;
    UIFont font;
    UIColor textcolor = UIColor::blackColor();
    UIColor bgcolor;
    UIColor bgClickColor;
    UIFont sndFont = UIFont::systemFontOfSize(14);
    UIColor sndFontColor = UIColor::grayColor();
    int margin = 0;         // before the text
    bool isIndent = false;  // each row's icon half an icon further right than the one above

    int numberOfRowsInSection(UITableView&, int section) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    CGFloat heightForRowAtIndexPath(UITableView&, const NSIndexPath&) override { return itemHeight; }
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;
};
