#include "html/js/ScriptClasses.h"

#include <unordered_map>

#include "html/js/data/JSDateBaseValue.h"
#include "html/js/data/JSDateValue.h"
#include "html/js/data/JSDbValue.h"
#include "html/js/data/JSFileValue.h"
#include "html/js/data/JSHashMapValue.h"
#include "html/js/data/JSJsonValue.h"
#include "html/js/data/JSXMLDocumentValue.h"
#include "html/js/device/JSSangforInfoValue.h"
#include "html/js/device/JSSensorValue.h"
#include "html/js/net/JSAjaxValue.h"
#include "html/js/net/JSParamerInfo.h"
#include "html/js/net/JSXMLHttpRequestValue.h"

namespace {

const ScriptClass* const classes[] = {
    &JSDateValue::dateClass_,
    &JSDateBaseValue::dataBaseClass_,
    &JSXMLDocumentValue::xMLDocumentClass_,
    &JSXMLElementValue::xMLElementClass_,
    &JSXMLAttributeValue::xMLAttributeClass_,
    &JSArrayListValue::arrayListClass_,
    &JSJsonValue::jsonClass_,
    &JSJsonArray::jsonArrayClass_,
    &JSFileValue::fileClass_,
    &JSXMLHttpRequestValue::xMLHttpRequestClass_,
    &JSHashMapValue::hashMapClass_,
    &JSAjaxValue::ajaxClass_,
    &JSDbValue::dbClass_,
    &JSParamerInfo::paramerInfoClass_,
    &JSDirectAjaxValue::directAjaxClass_,
    &JSDirectDownloadValue::directDownloadClass_,
    &JSDirectFormSubmitValue::directFormSubmitClass_,
    &JSSensorValue::sensorClass_,
    &JSSangforInfoValue::sangforInfoClass_,
    &JSCacheInfoValue::cacheInfoClass_,
    &JSParamerInfoValue::parameterInfoClass_,
};

}  // namespace

const ScriptClass* constructibleClass(std::string_view name) {
    static const auto byName = [] {
        std::unordered_map<std::string_view, const ScriptClass*> map;
        for (const ScriptClass* scriptClass : classes) {
            map.try_emplace(scriptClass->name, scriptClass);
        }
        return map;
    }();
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}
