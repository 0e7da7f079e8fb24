#include "html/view/lists/TableViewDelegate.h"

#include "event/ViewEvents.h"
#include "html/view/core/native/EventSender.h"
#include "html/view/lists/CustomizeTableViewCell.h"
#include "os/utils/Images.h"
#include "platform/controls/UILabel.h"
#include "platform/device/NSBundle.h"
#include "platform/graphics/UIImage.h"

namespace {

const std::string& at(const std::vector<std::string>& list, int index) {
    static const std::string none;
    return index >= 0 && index < static_cast<int>(list.size()) ? list[static_cast<size_t>(index)] : none;
}

/// A folder's title ends with the number of its files; a file's name has a dot.
std::string withoutCount(const std::string& title) {
    const size_t bracket = title.rfind('(');
    const bool isFile = title.find('.', 1) != std::string::npos;
    return bracket == std::string::npos || bracket == 0 || isFile ? title : title.substr(0, bracket);
}

std::shared_ptr<UIImage> iconFor(const std::string& title) {
    const size_t dot = title.rfind('.');
    const std::string extension = dot == std::string::npos || dot == 0 ? "dir" : title.substr(dot + 1);
    const std::string name = cText(Utils::getIcoName(extension.c_str()));
    return UIImage::imageNamed(name.substr(name.find(':') + 1));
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
    const std::string& title = at(itemArray, path.row);
    cell->textLabel()->setText(title);
    cell->textLabel()->setFont(font);
    cell->textLabel()->setTextColor(textcolor);
    cell->detailTextLabel()->setText(at(sndItemArray, path.row));
    cell->detailTextLabel()->setFont(sndFont);
    cell->detailTextLabel()->setTextColor(sndFontColor);
    cell->setBackgroundColor(bgcolor);
    cell->setHighlightColor(bgClickColor);
    cell->setTextMargin(margin);
    if (isFileBrowser) {
        const auto icon = iconFor(title);
        cell->setIcon(icon, isIndent && icon ? icon->size().width / 2 * path.row : 0);
    }
    return cell;
}

void TableViewDelegate::didSelectRowAtIndexPath(UITableView&, const NSIndexPath& path) {
    const std::string& title = at(itemArray, path.row);
    TextChangeEvent event(newString(isFileBrowser ? withoutCount(title) : title), true);
    sendEvent(module, event);
}
