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
    };
}
