// The tags of the containers.
#include "html/ViewTable.h"
#include "html/view/containers/CollapseView.h"
#include "html/view/containers/DialogSetView.h"
#include "html/view/containers/DialogView.h"
#include "html/view/containers/FixView.h"
#include "html/view/containers/FixsetContainer.h"
#include "html/view/containers/LeftContainerView.h"
#include "html/view/containers/RContainerView.h"
#include "html/view/containers/RightContainerView.h"
#include "html/view/containers/ScrollContainerView.h"
#include "html/view/containers/paged/PageControlView.h"
#include "html/view/containers/refresh/DragRefreshView.h"
#include "html/view/containers/refresh/HDivView.h"
#include "html/view/containers/sliding/SlidingContainerView.h"

ViewTable containerViews() {
    return {
        {TagFixset, make<FixsetContainer>},
        {TagFix, make<FixView>},
        {TagLeftcontainer, make<LeftContainerView>},
        {TagRightcontainer, make<RightContainerView>},
        {TagCollapse, make<CollapseView>},
        {TagDialogset, make<DialogSetView>},
        {TagDialog, make<DialogView>},
        {TagRcontainer, make<RContainerView>},
        {TagScroll, make<ScrollContainerView>},
        {TagPage, make<PageControlView>},
        {TagSlidingcontainer, make<SlidingContainerView>},
        {TagSlidingitem, make<SlidingItemView>},
        {TagDragrefresh, make<DragRefreshView>},
        {TagHdiv, make<HDivView>},
    };
}
