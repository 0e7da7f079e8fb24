// The tags of the page itself and its plain blocks.
#include "html/ViewTable.h"
#include "html/view/core/BaseView.h"
#include "html/view/core/BodyView.h"
#include "html/view/core/DivView.h"
#include "html/view/core/HlayoutView.h"
#include "html/view/core/MetaView.h"
#include "html/view/core/PosfixView.h"
#include "html/view/core/VlayoutView.h"

ViewTable coreViews() {
    return {
        {TagHtml, make<BlockView>},    {TagHead, make<BlockView>}, {TagBody, make<BodyView>},
        {TagDiv, make<DivView>},       {TagV, make<VlayoutView>},  {TagH, make<HlayoutView>},
        {TagMeta, make<MetaView>},     {TagRr, make<BlockView>},   {TagBase, make<BaseView>},
        {TagPosfix, make<PosfixView>},
    };
}
