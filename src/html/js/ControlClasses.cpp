#include "html/js/ControlClasses.h"

#include <unordered_map>

#include "html/js/controls/containers/JSContainerValues.h"
#include "html/js/controls/form/JSInputValues.h"
#include "html/js/controls/text/JSDisplayValues.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/core/View.h"
#include "markup/HtmlIds.h"

namespace {

using ClassesByTag = std::unordered_map<int, const ScriptClass*>;
using ClassesByType = std::unordered_map<std::string_view, const ScriptClass*>;

constexpr const ScriptClass* anyElement = &JSElementValue::elementClass_;

const ClassesByTag& classesByTag() {
    static const ClassesByTag classes = {
        {TagP2, nullptr},
        {TagP, nullptr},
        {TagMenu, nullptr},
        {TagMarqueelist, nullptr},
        {TagJiugong, nullptr},
        {TagRecord, nullptr},
        {TagTitle, nullptr},
        {TagStyle, nullptr},
        {TagLink, nullptr},
        {TagDiv, &JSDivValue::divClass_},
        {TagBody, &JSBodyValue::bodyClass_},
        {TagHeader, &JSHeaderValue::headerClass_},
        {TagFooter, &JSFooterValue::footerClass_},
        {TagLeftcontainer, &JSLeftContainerValue::leftContainerClass_},
        {TagRightcontainer, &JSRightContainerValue::rightContainerClass_},
        {TagFix, &JSFixValue::fixClass_},
        {TagDialog, &JSDialogValue::dialogClass_},
        {TagImg, &JSImgValue::imgClass_},
        {TagText, &JSAnchorValue::anchorClass_},
        {TagMarquee, &JSMarqueeValue::marqueeClass_},
        {TagForm, &JSFormValue::formClass_},
        {TagButton, &JSButtonValue::buttonClass_},
    };
    return classes;
}

/// By the type attribute in lower case. Other types have no script object.
const ClassesByType& inputClasses() {
    static const ClassesByType classes = {
        {"text", &JSInputTextValue::textClass_},
        {"password", &JSInputTextValue::textClass_},
        {"autocompletetext", anyElement},
        {"button", &JSButtonValue::buttonClass_},
        {"reset", &JSButtonValue::buttonClass_},
        {"submit", &JSButtonValue::buttonClass_},
        {"checkbox", &JSCheckBoxValue::checkBoxClass_},
        {"radio", anyElement},
        {"hidden", &JSHiddenValue::hiddenClass_},
        {"file", anyElement},
        {"camera", anyElement},
        {"decode", anyElement},
        {"record", anyElement},
    };
    return classes;
}

/// By the type attribute as it is written.
const ClassesByType& objectClasses() {
    static const ClassesByType classes = {{"date", anyElement}, {"time", anyElement}};
    return classes;
}

template <class Map, class Key>
const ScriptClass* find(const Map& classes, const Key& key, const ScriptClass* otherwise) {
    const auto found = classes.find(key);
    return found == classes.end() ? otherwise : found->second;
}

}  // namespace

const ScriptClass* controlClass(View& view) {
    const JRef<String*> type = view.getAttribute(AttrType);
    switch (view.getTagType()) {
        case TagInput:
            return find(inputClasses(), isEmpty(type) ? "text" : type->toLowerCase()->str(), nullptr);
        case TagObject:
            return find(objectClasses(), type ? type->str() : "", nullptr);
        default:
            return find(classesByTag(), view.getTagType(), anyElement);
    }
}
