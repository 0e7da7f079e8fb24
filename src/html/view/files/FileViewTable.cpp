// The tags that show and pick files.
#include "html/ViewTable.h"
#include "html/view/files/FileBrowserSelectView.h"

ViewTable fileViews() {
    return {
        {TagFilebrowserselect, make<FileBrowserSelectView>},
    };
}
