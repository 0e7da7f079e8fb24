// The tags of the notices.
#include "html/ViewTable.h"
#include "html/view/notices/NetConnentView.h"
#include "html/view/notices/ProgressBarView.h"
#include "html/view/notices/ToastView.h"
#include "html/view/notices/TransmissionView.h"

ViewTable noticeViews() {
    return {
        {TagNetconnect, make<NetConnentView>},
        {TagToast, make<ToastView>},
        {TagProgressbar, make<ProgressBarView>},
        {TagTrans, make<TransmissionView>},
    };
}
