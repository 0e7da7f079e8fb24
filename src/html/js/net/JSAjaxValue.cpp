#include "html/js/net/JSAjaxValue.h"

#include "conn/DirectFormSubmitInfo.h"
#include "html/HtmlPage.h"
#include "html/js/data/JSXMLDocumentValue.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptClass.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/net/AjaxManager.h"
#include "html/js/net/AjaxReplies.h"
#include "os/json/JsonNode.h"
#include "platform/device/NSFileManager.h"

using enum ScriptProperty::Access;

JSAjaxValue::JSAjaxValue() : JSAjaxValue(new AjaxValueInfo) {}
JSAjaxValue::JSAjaxValue(const JRef<AjaxValueInfo*>& record) : info(record) {
    info->scriptObjects++;
}
JSAjaxValue::~JSAjaxValue() {
    info->scriptObjects--;
}

void noteWrongValue(const DirectFormSubmitInfo& field) {
    if (field.isEmptied)
        noteScriptFault("The field \"" + field.name->str() + "\" goes empty: its value is no text or number");
    // Photos, memos and signatures give their whole path.
    if (field.type != DirectFormSubmitInfo::File && field.value->startsWith("/") &&
        NSFileManager::fileExistsAtPath(field.value->str()) && !NSFileManager::isFolder(field.value->str()))
        noteScriptFault("The field \"" + field.name->str() +
                        "\" goes as the path of a file: with the type 1 the file itself goes");
}

// ---- the record

bool AjaxValueInfo::isPost(const JRef<String*>& method) {
    const bool isPost = method && method->equalsIgnoreCase("post");
    if (!isPost && !isEmpty(method) && !method->equalsIgnoreCase("get"))
        noteScriptFault("Requests know GET and POST alone: this one goes as a GET");
    return isPost;
}

void AjaxValueInfo::setFunction(ScriptObject AjaxValueInfo::*which, const ScriptObject& function) {
    if (!function) return;
    this->*which = function;
    // More references than script objects: a request is under way.
    (this->*which).keepWhile([record = WeakRef<AjaxValueInfo>(this)] {
        return !record || record->references() > record->scriptObjects;
    });
}

bool AjaxValueInfo::callScript(int requestType) {
    const ScriptObject function = status == 200 ? successFunction : failFunction;
    if (!function) return false;
    ScriptValue answer;
    switch (requestType) {
        case RequestDirectAjax:
            answer = JSDirectAjaxValue::directAjaxClass_.of(new JSDirectAjaxValue(this));
            break;
        case RequestDirectDownload:
            answer = JSDirectDownloadValue::directDownloadClass_.of(new JSDirectDownloadValue(this));
            break;
        case RequestDirectFormSubmit:
            answer = JSDirectFormSubmitValue::directFormSubmitClass_.of(new JSDirectFormSubmitValue(this));
            break;
        default:
            answer = JSAjaxValue::ajaxClass_.of(new JSAjaxValue(this));
    }
    JScript::callBack(function, start, [&] { return function.call({answer}); });
    return true;
}

namespace {

// ---- options of the constructors

bool isTrue(const std::string& text) {
    return newString(text)->equalsIgnoreCase("true");
}

/// Seconds; 45 for a text that is no number, or leaves the server no time at all.
double timeoutOf(const std::string& text) {
    const double seconds = std::strtod(text.c_str(), nullptr);
    return seconds > 0 ? seconds : 45.0;
}

void setHeaders(AjaxValueInfo& info, const JsonNode& headers) {
    for (const JsonNode& header : headers.children) {
        info.requestHeaders->put(newString(unescapeJson(header.label)), newString(header.plainText()));
    }
}

/// One member that all request classes know. The options pass as JSON, so a function reaches this as its
/// name.
bool setOption(AjaxValueInfo& info, std::string_view name, const JsonNode& member) {
    const std::string text = member.plainText();
    JScript* script = info.page ? info.page->script.get() : nullptr;
    const auto function = [&] { return script ? script->namedFunction(newString(text)) : ScriptObject(); };
    if (name == "url") {
        info.url = newString(text);
    } else if (name == "method") {
        info.method = newString(text);
    } else if (name == "timeout") {
        info.timeout = timeoutOf(text);
    } else if (name == "successFunction") {
        info.setFunction(&AjaxValueInfo::successFunction, function());
    } else if (name == "failFunction") {
        info.setFunction(&AjaxValueInfo::failFunction, function());
    } else if (name == "requestHeader") {
        setHeaders(info, member);
    } else {
        return false;
    }
    return true;
}

JRef<AjaxValueInfo*> newRecord(ScriptCall& call) {
    JRef<AjaxValueInfo*> info = new AjaxValueInfo;
    info->page = call.page();
    return info;
}

/// JSON has no place for functions themselves.
void takeFunctions(AjaxValueInfo& info, const ScriptObject& options) {
    info.setFunction(&AjaxValueInfo::successFunction, options.function("successFunction"));
    info.setFunction(&AjaxValueInfo::failFunction, options.function("failFunction"));
}

/// "Ajax" and the direct requests differ in the name of the progress option. Null for options that are no
/// object: the script object is then empty.
JRef<AjaxValueInfo*> recordFromOptions(ScriptCall& call, const char* progressOption, bool showsProgress) {
    if (!call[0].isObject()) return nullptr;
    const std::optional<JsonNode> options = JsonNode::parse(call[0].json()->str());
    if (!options) return nullptr;
    const JRef<AjaxValueInfo*> info = newRecord(call);
    info->isShowProgress = showsProgress;
    // The first of several members with one name counts.
    for (auto member = options->children.rbegin(); member != options->children.rend(); ++member) {
        if (setOption(*info, member->label, *member)) continue;
        if (member->label == "data") info->data = newString(member->plainText());
        if (member->label == "data" && !member->children.empty())
            noteScriptFault("The data of a request is a text: use JSON.stringify");
        if (member->label == progressOption) info->isShowProgress = isTrue(member->plainText());
        if (member->label == "path" && info->page)
            info->path = info->page->getUrlPath(newString(member->plainText()));
    }
    takeFunctions(*info, call[0].object());
    return info;
}

JSAjaxValue* newAjax(ScriptCall& call) {
    if (call.count() == 1) {
        const JRef<AjaxValueInfo*> info = recordFromOptions(call, "isShowProgress", false);
        return info ? new JSAjaxValue(info) : nullptr;
    }
    const JRef<AjaxValueInfo*> info = newRecord(call);
    if (call.count() < 4 || call.count() > 7) return new JSAjaxValue(info);
    info->url = call[0].text();
    info->method = call[1].text();
    info->data = call[2].text();
    info->setFunction(&AjaxValueInfo::successFunction, call[3].function());
    info->setFunction(&AjaxValueInfo::failFunction, call[4].function());
    const std::optional<JsonNode> headers = JsonNode::parse(call.count() > 5 ? call[5].text()->str() : "");
    if (headers) setHeaders(*info, *headers);
    info->isShowProgress = call.count() == 7 && isTrue(call[6].text()->str());
    return new JSAjaxValue(info);
}

template <class Value, bool showsProgress>
Value* newDirect(ScriptCall& call) {
    const JRef<AjaxValueInfo*> info = recordFromOptions(call, "isBlock", showsProgress);
    return info ? new Value(info) : nullptr;
}

/// One field of a form: with type 1 its value is a file of the page.
JRef<DirectFormSubmitInfo*> newField(const JsonNode& node, HtmlPage* page) {
    JRef<DirectFormSubmitInfo*> field = new DirectFormSubmitInfo;
    field->type = newString(node.textOf("type"))->parseToInt(DirectFormSubmitInfo::Value);
    field->name = newString(node.textOf("name"));
    const JRef<ByteStream*> value = new ByteStream(node.textOf("value").c_str());
    value->memReplace("&quot;", "\"");
    value->memReplace("&apos;", "'");
    field->value = value->toString();
    const JsonNode* given = node.find("value");
    field->isEmptied = given && !given->isPlain();
    noteWrongValue(*field);
    if (field->type == DirectFormSubmitInfo::File && page) field->setFile(page->getUrlPath(field->value));
    return field;
}

/// Here alone the names of the options may be written in any case.
JSDirectFormSubmitValue* newFormSubmit(ScriptCall& call) {
    if (!call[0].isObject()) return nullptr;
    const JRef<AjaxValueInfo*> info = newRecord(call);
    info->isShowProgress = true;
    const std::optional<JsonNode> options = JsonNode::parse(call[0].json()->str());
    for (const JsonNode& member : options ? options->children : std::vector<JsonNode>()) {
        const JRef<String*> label = newString(member.label);
        for (const char* name :
             {"url", "method", "timeout", "successFunction", "failFunction", "requestHeader"}) {
            if (label->equalsIgnoreCase(name)) setOption(*info, name, member);
        }
        if (label->equalsIgnoreCase("isBlock")) info->isShowProgress = isTrue(member.plainText());
        if (label->equalsIgnoreCase("path")) info->path = newString(member.plainText());
        if (!label->equalsIgnoreCase("data")) continue;
        for (const JsonNode& field : member.children)
            info->formItems->addElement(newField(field, info->page.get()));
    }
    takeFunctions(*info, call[0].object());
    return new JSDirectFormSubmitValue(info);
}

// ---- what all request objects have

template <void (AjaxManager::*operation)(JSAjaxValue*)>
void send(JSAjaxValue& value) {
    (AjaxManager::getInstance()->*operation)(&value);
}

std::vector<ScriptMethod> methods(ScriptRow sendRow) {
    return {
        {"send()", sendRow},
        {"responseToFile(path) -> boolean // never in another app's folder; read a plain name as "
         "'res:stock.json'",
         [](JSAjaxValue& value, ScriptCall& call) {
             return Utils::saveHttpResponseToFile(*value.info, call[0].text());
         }},
        {"responseToXml() -> XMLDocument or null",
         [](JSAjaxValue& value) -> ScriptValue {
             const JRef<DomElement*> root = Utils::saveHttpResponseToXml(*value.info);
             if (!root) return nullptr;
             return JSXMLDocumentValue::xMLDocumentClass_.of(new JSXMLDocumentValue(root));
         }},
        {"setStringData(name, text) // kept with the request, for its functions",
         [](JSAjaxValue& value, ScriptCall& call) {
             if (call.count() == 2) value.info->stringData->put(call[0].text(), call[1].text());
         }},
        {"setArrayData(name, texts[]) // ajax.setArrayData('shelves', ['A-17', 'B-2'])",
         [](JSAjaxValue& value, ScriptCall& call) {
             if (call.count() == 2) value.info->arrayData->put(call[0].text(), call[1].texts());
         }},
        {"getStringData(name) -> text",
         [](JSAjaxValue& value, ScriptCall& call) {
             return jrefCast<String*>(value.info->stringData->get(call.text(0, 1)));
         }},
        {"getArrayData(name) -> text[]",
         [](JSAjaxValue& value, ScriptCall& call) {
             return ScriptValue::texts(Utils::getAjaxArrayData(*value.info, call.text(0, 1)));
         }},
    };
}

JRef<String*> responseText(JSAjaxValue& value) {
    return value.info->responseText;
}

template <ScriptObject AjaxValueInfo::*function>
void setFunction(JSAjaxValue& value, ScriptArgument argument) {
    value.info->setFunction(function, argument.function());
}

std::vector<ScriptProperty> properties(const char* objName, const ScriptProperty& second) {
    return {
        {"objName", 0, ReadOnly, objName},
        second,
        {"status // 200 for a success", 2, Enumerable, [](JSAjaxValue& value) { return value.info->status; }},
        {"successFunction -> function(ajax)",
         3,
         Enumerable,
         {},
         setFunction<&AjaxValueInfo::successFunction>},
        {"failFunction -> function(ajax)", 4, Enumerable, {}, setFunction<&AjaxValueInfo::failFunction>}};
}

void keepFunctions(Object& native, ScriptKeeper& keeper) {
    const auto& info = static_cast<JSAjaxValue&>(native).info;
    keeper.visit(info->successFunction);
    keeper.visit(info->failFunction);
}

}  // namespace

const ScriptClass JSAjaxValue::ajaxClass_{
    .name = "Ajax",
    .construct = newAjax,
    .constructorArguments =
        "(address, method, data, succeeded(ajax), failed(ajax)?, headers?, isShowProgress?) or ({url, "
        "method?, data?, timeout?, successFunction?, failFunction?, requestHeader?, isShowProgress?}) // "
        "data is a text, timeout is in seconds. The headers of the first form are a JSON text",
    .keeps = keepFunctions,
    .properties = properties("vantroajax", {"responseText", 1, Enumerable, responseText,
                                            [](JSAjaxValue& value, ScriptArgument text) {
                                                value.info->responseText = text.text();
                                                value.info->responseBody = new ByteStream(text.text());
                                            }}),
    .methods = methods(send<&AjaxManager::processAjaxReq>),
};

const ScriptClass JSDirectAjaxValue::directAjaxClass_{
    .name = "DirectAjax",
    .construct = newDirect<JSDirectAjaxValue, false>,
    .constructorArguments =
        "({url, method?, data?, timeout?, successFunction?, failFunction?, requestHeader?, isBlock?}) // "
        "data is a text: 'a=1'; timeout is in seconds",
    .keeps = keepFunctions,
    .properties = properties("directajax", {"responseText", 1, Enumerable, responseText}),
    .methods = methods(send<&AjaxManager::processDirectAjaxReq>),
};

const ScriptClass JSDirectDownloadValue::directDownloadClass_{
    .name = "DirectDownload",
    .construct = newDirect<JSDirectDownloadValue, true>,
    .constructorArguments =
        "({url, path, method?, data?, timeout?, successFunction?, failFunction?, requestHeader?, isBlock?}) "
        "// path is where the file goes; timeout is in seconds",
    .keeps = keepFunctions,
    .properties = properties(
        "directdownload", {"path // where the file lies; responseToFile saves only this text", 1, Enumerable,
                           [](JSAjaxValue& value) {
                               const AjaxValueInfo& info = *value.info;
                               return isEmpty(info.savedPath) ? info.path : info.savedPath;
                           }}),
    .methods = methods(send<&AjaxManager::processDirectDownloadReq>),
};

const ScriptClass JSDirectFormSubmitValue::directFormSubmitClass_{
    .name = "DirectFormSubmit",
    .construct = newFormSubmit,
    .constructorArguments =
        "({url, data: {type, name, value}[], method?, timeout?, successFunction?, failFunction?, "
        "requestHeader?, isBlock?}) // type 1 is a file, whose path is the value; timeout is in seconds",
    .keeps = keepFunctions,
    .properties = properties("directformsubmit", {"responseText", 1, Enumerable, responseText}),
    .methods = methods(send<&AjaxManager::processDirectFormSubmitReq>),
};
