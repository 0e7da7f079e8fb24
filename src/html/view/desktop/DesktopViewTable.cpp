// The tag that makes its page a launcher.
#include "html/ViewTable.h"
#include "html/view/desktop/DesktopView.h"

ViewTable desktopViews() {
    return {{TagHomepage, make<DesktopView>}};
}
