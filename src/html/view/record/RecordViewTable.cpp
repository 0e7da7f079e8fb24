// The field for voice memos.
#include "html/ViewTable.h"
#include "html/view/record/RecordView.h"

ViewTable recordViews() {
    return {{TagInput, make<RecordView>, "record"}, {TagRecord, make<RecordView>}};
}
