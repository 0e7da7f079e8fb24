// What scripts know of requests.
#include "html/js/ScriptTable.h"
#include "html/js/net/JSAjaxValue.h"
#include "html/js/net/JSParamerInfo.h"
#include "html/js/net/JSXMLHttpRequestValue.h"

ScriptTable netScripts() {
    return {
        .classes =
            {
                &JSXMLHttpRequestValue::xMLHttpRequestClass_,
                &JSAjaxValue::ajaxClass_,
                &JSParamerInfo::paramerInfoClass_,
                &JSDirectAjaxValue::directAjaxClass_,
                &JSDirectDownloadValue::directDownloadClass_,
                &JSDirectFormSubmitValue::directFormSubmitClass_,
                &JSCacheInfoValue::cacheInfoClass_,
                &JSParamerInfoValue::parameterInfoClass_,
            },
    };
}
