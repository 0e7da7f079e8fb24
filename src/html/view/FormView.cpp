#include "html/view/FormView.h"

#include "os/Global.h"
#include "os/LinkerHashMap.h"

namespace {

void resetChildren(const BlockView& block) {
    for (const JRef<View*>& child : block.children) {
        child->setDefaultValue();
        if (const auto* inner = dynamic_cast<const BlockView*>(child.get())) resetChildren(*inner);
    }
}

}  // namespace

JRef<LinkerHashMap*> FormView::getPostParams() {
    const JRef<LinkerHashMap*> values = new LinkerHashMap();
    Global::getGlobal()->setCanFormSubmitData(true);
    getParagraphPostParams(values);
    return values;
}

void FormView::reset() {
    resetChildren(*this);
}
