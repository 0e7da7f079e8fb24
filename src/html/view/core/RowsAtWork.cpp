#include "html/view/core/RowsAtWork.h"

#include "html/view/core/TouchedRoles.h"
#include "html/view/core/View.h"

RowsAtWork::RowsAtWork(View* view) {
    for (; view && view->parent; view = view->parent) {
        auto* rows = dynamic_cast<RowsRole*>(view->parent);
        if (!rows) continue;
        lists_.emplace_back(view->parent);
        rows->enterRow(*view);
    }
}

RowsAtWork::~RowsAtWork() {
    for (const JRef<View*>& list : lists_) dynamic_cast<RowsRole&>(*list).leaveRow();
}
