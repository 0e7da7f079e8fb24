#include "html/ViewFactory.h"

#include "html/view/bars/FooterView.h"
#include "html/view/bars/HeaderView.h"
#include "html/view/bars/TitleBarView.h"
#include "html/view/bars/TitleView.h"
#include "html/view/containers/CollapseView.h"
#include "html/view/containers/DialogSetView.h"
#include "html/view/containers/DialogView.h"
#include "html/view/containers/FixView.h"
#include "html/view/containers/FixsetContainer.h"
#include "html/view/containers/LeftContainerView.h"
#include "html/view/containers/RContainerView.h"
#include "html/view/containers/RightContainerView.h"
#include "html/view/core/BaseView.h"
#include "html/view/core/BodyView.h"
#include "html/view/core/DivView.h"
#include "html/view/core/HlayoutView.h"
#include "html/view/core/MetaView.h"
#include "html/view/core/PosfixView.h"
#include "html/view/core/VlayoutView.h"
#include "html/view/form/ButtonView.h"
#include "html/view/form/CheckBoxView.h"
#include "html/view/form/FormView.h"
#include "html/view/form/HiddenView.h"
#include "html/view/form/InputTextView.h"
#include "html/view/form/LabelForView.h"
#include "html/view/form/SysButtonView.h"
#include "html/view/notices/NetConnentView.h"
#include "html/view/notices/TransmissionView.h"
#include "html/view/text/BRView.h"
#include "html/view/text/HRuleView.h"
#include "html/view/text/ImgView.h"
#include "html/view/text/LabelView.h"
#include "html/view/text/ListTextView.h"
#include "html/view/text/MarqueeListView.h"
#include "html/view/text/MarqueeView.h"
#include "html/view/text/ParagraphView.h"
#include "html/view/text/ParagraphView2.h"
#include "markup/Element.h"

namespace {

using Maker = View* (*)(Element*);

template <class V>
View* make(Element* element) {
    return new V(element);
}

/// Inputs may ask for a button in the looks of the system.
View* makeInputButton(Element* element) {
    const bool isSystem =
        element->getAttributes()->getAttribute_Str(AttrUsesystemcontrol, "")->equals("true");
    return isSystem ? make<SysButtonView>(element) : make<ButtonView>(element);
}

struct Row {
    int tag;
    Maker make;
    /// In lower case; only for tags whose views differ by their "type". A row without one is for all others.
    const char* type = nullptr;
};

const Row Rows[] = {
    {TagHtml, make<BlockView>},
    {TagHead, make<BlockView>},
    {TagBody, make<BodyView>},
    {TagDiv, make<DivView>},
    {TagP2, make<ParagraphView2>},
    {TagHeader, make<HeaderView>},
    {TagFooter, make<FooterView>},
    {TagFixset, make<FixsetContainer>},
    {TagFix, make<FixView>},
    {TagLeftcontainer, make<LeftContainerView>},
    {TagRightcontainer, make<RightContainerView>},
    {TagCollapse, make<CollapseView>},
    {TagV, make<VlayoutView>},
    {TagH, make<HlayoutView>},
    {TagP, make<ParagraphView>},
    {TagDialogset, make<DialogSetView>},
    {TagDialog, make<DialogView>},
    {TagMeta, make<MetaView>},
    {TagRcontainer, make<RContainerView>},
    {TagRr, make<BlockView>},
    {TagFont, make<LabelView>},
    {TagHr, make<HRuleView>},
    {TagImg, make<ImgView>},
    {TagMarquee, make<MarqueeView>},
    {TagMarqueelist, make<MarqueeListView>},
    {TagTitlebar, make<TitleBarView>},
    {TagTitle, make<TitleView>},
    {TagBase, make<BaseView>},
    {TagText, make<LabelView>},
    {TagBr, make<BRView>},
    {TagOl, make<OlView>},
    {TagLi, make<LiView>},
    {TagForm, make<FormView>},
    {TagInput, make<CheckBoxView>, "checkbox"},
    {TagInput, make<InputTextView>, "text"},
    {TagInput, make<InputTextView>, "password"},
    {TagInput, make<HiddenView>, "hidden"},
    {TagInput, makeInputButton, "button"},
    {TagInput, makeInputButton, "submit"},
    {TagInput, makeInputButton, "reset"},
    {TagButton, make<ButtonView>},
    {TagLabel, make<LabelForView>},
    {TagUl, make<UlView>},
    {TagNetconnect, make<NetConnentView>},
    {TagPosfix, make<PosfixView>},
    {TagTrans, make<TransmissionView>},
};

/// The "type" of tags that have a default for it.
const char* defaultType(int tag) {
    return tag == TagInput || tag == TagObject ? "text" : "";
}

constexpr int TagCount = 157;

}  // namespace

View* ViewFactory::create(Element* element) {
    // The rows by tag: pages of ten thousand elements come through here.
    static const auto byTag = [] {
        std::array<std::vector<const Row*>, TagCount> table;
        for (const Row& row : Rows) table[static_cast<size_t>(row.tag)].push_back(&row);
        return table;
    }();
    if (!element || element->tagId < 0 || element->tagId >= TagCount) return nullptr;
    const std::vector<const Row*>& rows = byTag[static_cast<size_t>(element->tagId)];
    if (rows.empty()) return nullptr;
    if (!rows.front()->type) return rows.front()->make(element);

    const JRef<String*> type =
        element->getAttributes()->getAttribute_Str(AttrType, defaultType(element->tagId))->toLowerCase();
    for (const Row* row : rows)
        if (!row->type || type->equals(row->type)) return row->make(element);
    return nullptr;
}
