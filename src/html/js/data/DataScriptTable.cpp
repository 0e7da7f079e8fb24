// What scripts know of files, databases, caches and other data.
#include "html/js/ScriptTable.h"
#include "html/js/data/JSDateBaseValue.h"
#include "html/js/data/JSDateValue.h"
#include "html/js/data/JSDbValue.h"
#include "html/js/data/JSFileValue.h"
#include "html/js/data/JSHashMapValue.h"
#include "html/js/data/JSJsonValue.h"
#include "html/js/data/JSLocalCacheValue.h"
#include "html/js/data/JSXMLDocumentValue.h"

ScriptTable dataScripts() {
    return {
        .classes =
            {
                &JSDateValue::dateClass_,
                &JSDateBaseValue::dataBaseClass_,
                &JSXMLDocumentValue::xMLDocumentClass_,
                &JSXMLElementValue::xMLElementClass_,
                &JSXMLAttributeValue::xMLAttributeClass_,
                &JSArrayListValue::arrayListClass_,
                &JSJsonValue::jsonClass_,
                &JSJsonArray::jsonArrayClass_,
                &JSFileValue::fileClass_,
                &JSHashMapValue::hashMapClass_,
                &JSDbValue::dbClass_,
            },
        .globals =
            {
                {"localCache|localcache -> localcache", -1, ScriptProperty::Once,
                 [](HtmlPage& page) {
                     return JSLocalCacheValue::localCacheClass_.of(new JSLocalCacheValue(&page));
                 }},
            },
    };
}
