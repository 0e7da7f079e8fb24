#include "html/view/form/FormView.h"

#include "conn/DirectFormSubmitInfo.h"
#include "event/SubmitFormEvent.h"
#include "html/view/core/ViewTree.h"
#include "html/view/form/FormValues.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "os/base/ArrayList.h"
#include "os/base/LinkerHashMap.h"
#include "os/global/AttributeLink.h"
#include "os/global/Global.h"
#include "os/utils/Paths.h"
#include "view/screens/HandedDocuments.h"

namespace {

bool isTargetName(const JRef<String*>& name) {
    return name && name->equalsIgnoreCase(Utils::getTargetType(static_cast<char>(Utils::getTarget(name))));
}

}  // namespace

FormView::FormView(Element* of) : BlockView(of) {
    if (!of) return;
    // An answer opens in a new page unless the form names a place.
    target = getAttribute(AttrTarget);
    if (!isTargetName(target)) target = Utils::getTargetType(LinkTargetBlank);
    hidesProgress_ =
        attributes->containsAttribute(AttrHideprocess) && !getAttribute(AttrHideprocess)->equals("false");
}

FormView::~FormView() = default;

SizeExt FormView::setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) {
    SizeExt size = BlockView::setSize(availableWidth, availableHeight, styleWidth, styleHeight);
    // Pages that are shown one at a time lie on one another.
    if (!children.empty() && children[0]->getTagType() == TagPage)
        size.height = rect.height = children[0]->rect.height;
    return size;
}

JRef<LinkerHashMap*> FormView::getPostParams() {
    const JRef<LinkerHashMap*> values = new LinkerHashMap();
    attachments_.clear();
    Global::getGlobal()->setCanFormSubmitData(true);
    getParagraphPostParams(values);
    bool hasFile = false;
    for (int i = 0; i < values->size() && !hasFile; ++i)
        hasFile = !FormValues::fileAt(*values, i).value_or("").empty();
    if (hasFile) HandedDocuments::keepChanged();
    return values;
}

JRef<ArrayList*> FormView::getSubmitData() {
    isReadByScript_ = true;
    const JRef<LinkerHashMap*> values = getPostParams();
    isReadByScript_ = false;
    const JRef<ArrayList*> fields = new ArrayList();
    const auto add = [&](const JRef<String*>& name, const JRef<String*>& value, bool isFile) {
        const JRef<DirectFormSubmitInfo*> field = new DirectFormSubmitInfo();
        field->name = name;
        field->value = isFile ? newString("file:" + value->str()) : value;
        if (isFile) field->type = DirectFormSubmitInfo::File;
        fields->addElement(field);
    };
    auto file = attachments_.cbegin();
    const auto addFilesUpTo = [&](int place) {
        for (; file != attachments_.cend() && file->place <= place; ++file)
            add(newString(file->name), newString(file->path), true);
    };
    for (int i = 0; i < values->size(); ++i) {
        addFilesUpTo(i);  // scripts know the end of a form by its last field
        const JRef<String*> name = values->keyAt(i)->toString();
        const auto path = FormValues::fileAt(*values, i);
        if (!path)
            add(name, values->valueAt(i)->toString(), false);
        else if (!path->empty())
            add(name, newString(*path), true);
    }
    addFilesUpTo(values->size());
    return fields;
}

void FormView::reset() {
    // The "onchange" of a radio button may rebuild the form meanwhile.
    std::vector<JRef<View*>> views;
    visitViews(*this, [&views](View& view) { views.emplace_back(&view); });
    for (const JRef<View*>& view : views) view->setDefaultValue();
}

void FormView::setTarget(const JRef<String*>& newTarget) {
    target = newTarget;
    attributes->setAttribute(AttrTarget, newTarget);
}

char FormView::targetCode() const {
    return isTargetName(target) ? static_cast<char>(Utils::getTarget(target)) : char{LinkTargetSelf};
}

int FormView::getChildViews() const {
    int count = 0;
    for (size_t i = 0; i < children.size(); ++i, ++count) {
        // The runs of an inline element stand behind it.
        if (children[i]->getTagType() == TagFont) i += children[i]->element->getElementCount();
    }
    return count;
}
