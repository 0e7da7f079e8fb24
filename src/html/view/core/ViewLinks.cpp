// Links that a view opens, and images that it loads.
#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"
#include "os/base/ArrayList.h"
#include "os/global/AttributeLink.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Paths.h"
#include "os/xml/MarkupFault.h"
#include "platform/graphics/UIImage.h"

namespace {
constexpr char MenuCommand[] = "script:popmenu(";

/// What stands before a link of this kind, or an empty text when the link is a page like any other.
std::string prefixOf(const std::string& kind) {
    for (const char* known : {"download", "preview", "openfile", "signpreview"}) {
        if (kind == known) return kind + ":";
    }
    constexpr std::string_view signature = "signature";
    if (kind.starts_with(signature)) return std::string(signature) + ":" + kind.substr(signature.size());
    return "";
}

/// Whether "urltype" may say what the link is for: a script or a command runs all the same, and a link with a
/// word such as "preview:" says it itself.
bool isPlainAddress(const JRef<String*>& link) {
    JRef<String*> unused;
    const int kind = UrlUtil::parseUrl(link, unused);
    return kind == LinkNetwork || kind == LinkLocal || kind == LinkResource;
}
}  // namespace

JRef<String*> View::getPath(const JRef<String*>& link, const JRef<String*>& kind) {
    if (attributes) {
        urltype = getAttribute(AttrUrltype);
        if (attributes->containsAttribute(AttrFilename)) filename = getAttribute(AttrFilename);
    }
    const JRef<String*> trimmed = link ? link->trim() : nullptr;
    if (isEmpty(trimmed)) return String::nullString();
    HtmlPage* page = getPage();
    const JRef<String*> path = page ? page->getUrlPath(trimmed) : trimmed;
    if (isEmpty(path)) return path;
    const std::string prefix = prefixOf(cText(isEmpty(kind) ? urltype : kind));
    return prefix.empty() || !isPlainAddress(path) ? path : newString(prefix + path->str());
}

JRef<String*> View::getPath(const JRef<AttributeSet*>& from, int attributeId, const char* defaultLink) {
    return from ? getPath(from->getAttribute_Str(attributeId, defaultLink), nullptr) : String::nullString();
}

bool View::isNormalUrlRequest(const JRef<String*>&, const JRef<String*>& kind) {
    return prefixOf(cText(kind)).empty();
}

bool View::popContextmenu(const JRef<String*>& command) {
    HtmlPage* page = getPage();
    if (!page || !command || !command->startsWith(MenuCommand)) return false;
    const int start = sizeof(MenuCommand) - 1;
    const int end = command->indexOf(')', start);
    const JRef<String*> menuId = command->substring(start, end)->trim();
    const JRef<View*> menu = page->getContextmenu(menuId);
    if (menu) menu->showMenuFor(this);
    return menu != nullptr;
}

void View::showMenuFor(View*) {}

bool View::openLink(const JRef<String*>& link, const JRef<String*>& target, const JRef<String*>& kind) {
    const JRef<String*> path = getPath(link, kind);
    HtmlPage* page = getPage();
    if (isEmpty(path) || !page) return false;
    const JRef<AttributeLink*> record = Utils::getAttributeLink(path, target, getAppId());
    const JRef<View*> kept = isShared() ? this : nullptr;  // a component may speak while its view is made
    HtmlPage::tellChangeBefore(*this);
    if (getPage() != page) return false;  // that script has removed this view
    if (popContextmenu(path)) return true;
    if (!record) return false;
    page->handleLinkOpen(record, this, false);
    return true;
}

bool View::execLongClick() {
    for (View* view = this; view; view = view->parent) {
        const JRef<String*> link = view->getAttribute(AttrOnlongclick);
        if (!isEmpty(link))
            return view->openLink(link, view->attributes->getAttribute_Str(AttrLongtarget, "_blank"));
    }
    return false;
}

// Images.

JRef<ImageExt*> View::getJImage(const char* path, bool isAbsolute) {
    if (!path || !*path) return nullptr;
    JRef<String*> file = newString(path);
    if (HtmlPage* page = isAbsolute ? nullptr : getPage()) file = page->getUrlPath(file->trim());
    const JRef<ImageExt*> image = ImageExt::LoadImageFromFile(file);
    if (!image && getPage()) Utils::logUnreadableFile(getPage()->pageUrl, file);
    return image;
}

JRef<ImageExt*> View::getJImageFromBundle(const std::string& imageName) {
    return ImageExt::LoadImageFromBundle(imageName);
}

void View::setImageWithImageName(const JRef<String*>& imageName, JRef<ImageExt*>& slot,
                                 const std::string& bundleName) {
    slot = nullptr;
    if (imageName && imageName->equals("none")) return;
    if (!isEmpty(imageName)) slot = getJImage(imageName->c_str(), false);
    if (!slot && !bundleName.empty()) slot = getJImageFromBundle(bundleName);
}

void View::setImageWithImageNameAndDefaultImage(const JRef<String*>& imageName, JRef<ImageExt*>& slot,
                                                const JRef<ImageExt*>& defaultImage) {
    const JRef<ImageExt*> kept = defaultImage;  // it may be the slot itself
    setImageWithImageName(imageName, slot, "");
    if (!slot && !(imageName && imageName->equals("none"))) slot = kept;
}

void View::checkAndDraw(JRef<ImageExt*> image, Graphics* graphics, const RectExt& into, const char* path) {
    if (!image) image = getJImage(path, true);
    if (image && graphics) graphics->drawImage(image, into, nullptr);
}

bool View::getPoint9Area(const JRef<String*>& text, Point9Area& area) {
    int numbers[4];
    if (!text || std::sscanf(text->c_str(), "%d%*[ ,]%d%*[ ,]%d%*[ ,]%d", &numbers[0], &numbers[1],
                             &numbers[2], &numbers[3]) != 4) {
        return false;
    }
    area = {numbers[0], numbers[1], numbers[2], numbers[3]};
    return true;
}

std::shared_ptr<UIImage> View::getPoint9ImageWithOriImage(const std::shared_ptr<UIImage>& image,
                                                          const Point9Area& area) {
    if (!image) return nullptr;
    return image->resizableImageWithCapInsets(
        {double(area.top), double(area.left), double(area.bottom), double(area.right)});
}
