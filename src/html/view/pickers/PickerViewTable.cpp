// The tag of the panel for dates and times.
#include "html/ViewTable.h"
#include "html/view/pickers/TimePanelView.h"

ViewTable pickerViews() {
    return {
        {TagTimepanel, make<TimePanelView>},
    };
}
