#include "html/view/lists/TableViewDelegate.h"

#include "event/ViewEvents.h"
#include "html/view/core/native/EventSender.h"
#include "html/view/lists/CustomizeTableViewCell.h"
#include "platform/controls/UILabel.h"
#include "platform/graphics/UIImage.h"

namespace {

const std::string& at(const std::vector<std::string>& list, int index) {
    static const std::string none;
    return index >= 0 && index < static_cast<int>(list.size()) ? list[static_cast<size_t>(index)] : none;
}

}  // namespace

int TableViewDelegate::numberOfRowsInSection(UITableView&, int) {
    return itemCount;
}

std::shared_ptr<UITableViewCell> TableViewDelegate::cellForRowAtIndexPath(UITableView& table,
                                                                          const NSIndexPath& path) {
    const std::string identifier = "item";
    auto cell = std::dynamic_pointer_cast<CustomizeTableViewCell>(
        table.dequeueReusableCellWithIdentifier(identifier));
    if (!cell) cell = std::make_shared<CustomizeTableViewCell>(identifier);
    const Texts texts = textsOfRow ? textsOfRow(path.row) : Texts{at(itemArray, path.row), {}};
    cell->textLabel()->setText(texts.title);
    cell->textLabel()->setFont(font);
    cell->textLabel()->setTextColor(textcolor);
    cell->detailTextLabel()->setText(texts.detail);
    cell->detailTextLabel()->setFont(sndFont);
    cell->detailTextLabel()->setTextColor(sndFontColor);
    cell->setBackgroundColor(bgcolor);
    cell->setHighlightColor(bgClickColor);
    cell->setTextMargin(margin);
    if (iconOfRow) {
        const auto icon = iconOfRow(path.row);
        cell->setIcon(icon, isIndent && icon ? icon->size().width / 2 * path.row : 0);
    }
    return cell;
}

void TableViewDelegate::didSelectRowAtIndexPath(UITableView&, const NSIndexPath& path) {
    if (onChosen) return std::function(onChosen)(path.row);  // a copy: the call may end this source
    TextChangeEvent event(newString(at(itemArray, path.row)), true);
    sendEvent(module, event);
}
