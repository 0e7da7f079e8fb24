// The tags of the notices.
#include "html/ViewTable.h"
#include "html/view/notices/NetConnentView.h"
#include "html/view/notices/TransmissionView.h"

ViewTable noticeViews() {
    return {
        {TagNetconnect, make<NetConnentView>},
        {TagTrans, make<TransmissionView>},
    };
}
