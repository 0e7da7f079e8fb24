#include "html/view/core/RowsAtWork.h"

#include <algorithm>
#include <ranges>

#include "html/view/core/TouchedRoles.h"
#include "html/view/core/View.h"

namespace {
struct Row {
    WeakRef<View> list;
    JRef<Object*> record;
};
struct OpenedFor {
    std::vector<Row> rows;
};
std::vector<Row> atWork;  // the innermost last
}  // namespace

RowsAtWork::RowsAtWork(View* view) {
    for (; view; view = view->parent) {
        if (const auto* opened = view->findAttachment<OpenedFor>()) {
            for (const Row& row : opened->rows)
                if (View* list = row.list.get()) enter(*list, row.record);
            return;
        }
        if (auto* rows = dynamic_cast<RowsRole*>(view->parent)) enter(*view->parent, rows->recordIn(*view));
    }
}

RowsAtWork::~RowsAtWork() {
    for (const JRef<View*>& list : lists_) dynamic_cast<RowsRole&>(*list).leaveRow();
    atWork.resize(atWork.size() - lists_.size());
}

void RowsAtWork::enter(View& list, const JRef<Object*>& record) {
    lists_.emplace_back(&list);
    atWork.push_back({&list, record});
    dynamic_cast<RowsRole&>(list).enterRow(record.get());
}

void RowsAtWork::goOnIn(View& opened, View* opener) {
    const RowsAtWork rows(opener);
    std::vector<Row> kept;
    for (const Row& row : std::views::reverse(atWork)) {
        const auto isOfIt = [&row](const Row& inner) { return inner.list.get() == row.list.get(); };
        if (std::ranges::none_of(kept, isOfIt)) kept.push_back(row);
    }
    opened.attachment<OpenedFor>().rows = std::move(kept);
}
