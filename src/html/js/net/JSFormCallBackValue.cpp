#include "html/js/net/JSFormCallBackValue.h"

#include "html/PageLinks.h"
#include "html/js/data/JSXMLDocumentValue.h"
#include "html/js/engine/ScriptClass.h"
#include "os/utils/Files.h"
#include "os/xml/DomParser.h"

bool JSFormCallBackValue::callHandler(JScript& script, const ScriptObject& formObject, bool success,
                                      const JRef<String*>& attribute, const JRef<FormValueInfo*>& result) {
    const char* usualName = success ? "success" : "fail";
    ScriptObject self = formObject;
    ScriptObject handler = formObject.function(usualName);
    if (!handler) {
        self.clear();
        handler = script.namedFunction(attribute);
    }
    const bool isItsOwn(handler);
    if (!isItsOwn && !formObject) handler = script.globalFunction(newString(usualName));
    if (!handler) return false;
    handler.callOn(self, {formResultClass_.of(new JSFormCallBackValue(result))});
    return isItsOwn || success;
}

static bool saveToFile(JSFormCallBackValue& value, ScriptCall& call) {
    const JRef<ByteStream*>& body = value.info->responseBody;
    const JRef<String*> path = Utils::getAbsolutionPath(call[0].text(), call.page());
    if (!body || body->getLength() == 0 || isEmpty(path)) return false;
    return Utils::writeTxtFile(path, NSData(std::string(body->c_str(), body->getLength())));
}

static ScriptValue toXml(JSFormCallBackValue& value) {
    const JRef<DomElement*> root = DomParser::parseWhole(value.info->responseText);
    if (!root) return nullptr;
    return JSXMLDocumentValue::xMLDocumentClass_.of(new JSXMLDocumentValue(root));
}

using enum ScriptProperty::Access;

const ScriptClass JSFormCallBackValue::formResultClass_{
    .name = "Ajax",
    .properties = {{"objName", 0, ReadOnly, "formresponse"},
                   {"responseText", 1, Enumerable,
                    [](JSFormCallBackValue& value) { return value.info->responseText; }},
                   {"status // 200 for a success, 403 without a network, 404 or 500 when the server fails", 2,
                    Enumerable, [](JSFormCallBackValue& value) { return value.info->status; }}},
    .methods = {{"responseToFile(path) -> boolean // the folder must be there", saveToFile},
                {"responseToXml() -> XMLDocument or null", toXml}},
};
