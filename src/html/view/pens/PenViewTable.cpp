// The tags that take what is written by hand.
#include "html/ViewTable.h"
#include "html/view/pens/HandSignView.h"
#include "html/view/pens/HandWritingView.h"

ViewTable penViews() {
    return {
        {TagHandsign, make<HandSignView>},
        {TagHandwriting, make<HandWritingView>},
    };
}
