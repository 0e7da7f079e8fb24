#include "html/js/engine/ScriptConversions.h"

#include <js/Array.h>
#include <js/CharacterEncoding.h>
#include <js/Conversions.h>
#include <js/Exception.h>
#include <js/JSON.h>
#include <js/PropertyAndElement.h>

#include <cmath>

#include "html/js/engine/ScriptErrors.h"
#include "os/base/ByteStream.h"

namespace Utils {

bool stringToJsval(JSContext* context, std::string_view text, JS::MutableHandleValue result) {
    JSString* made = nullptr;
    if (std::all_of(text.begin(), text.end(), [](char c) { return static_cast<signed char>(c) >= 0; })) {
        made = JS_NewStringCopyN(context, text.data(), text.size());
    } else {
        size_t length = 0;
        auto wide = JS::LossyUTF8CharsToNewTwoByteCharsZ(context, JS::UTF8Chars(text.data(), text.size()),
                                                         &length, js::MallocArena);
        if (wide.get()) made = JS_NewUCString(context, JS::UniqueTwoByteChars(wide.get()), length);
    }
    if (!made) return false;
    result.setString(made);
    return true;
}

static JRef<String*> textOf(JSContext* context, JS::HandleString string) {
    JS::UniqueChars bytes = JS_EncodeStringToUTF8(context, string);
    return newString(bytes ? bytes.get() : "");
}

JRef<String*> jsvalToString(JSContext* context, JS::HandleValue value) {
    JS::RootedString string(context, JS::ToString(context, value));
    if (!string) JS_ClearPendingException(context);
    const JRef<String*> text = string ? textOf(context, string) : newString("");
    if (value.isObject() && text->str() == "[object Object]")  // which nobody means
        noteScriptFault("An object arrives here as \"[object Object]\": use JSON.stringify");
    return text;
}

JRef<ArrayList*> jsvalToStringArrayList(JSContext* context, JS::HandleValue value) {
    constexpr uint32_t Most = 1'000'000;  // an array may claim any length without holding anything
    JRef<ArrayList*> texts = new ArrayList;
    if (!value.isObject()) return texts;
    JS::RootedObject array(context, &value.toObject());
    JS::RootedValue element(context);
    uint32_t length = 0;
    if (!JS_GetProperty(context, array, "length", &element) || !JS::ToUint32(context, element, &length)) {
        JS_ClearPendingException(context);
        return texts;
    }
    if (length > Most) noteScriptFault("This list is too long: only its first 1000000 elements count");
    for (uint32_t i = 0; i < std::min(length, Most); i++) {
        if (!JS_GetElement(context, array, i, &element)) {
            JS_ClearPendingException(context);
            element.setUndefined();
        }
        texts->addElement(new ByteStream(jsvalToString(context, element)));
    }
    return texts;
}

bool jsvalToBool(JSContext* context, JS::HandleValue value, bool defaultValue) {
    if (value.isBoolean()) return value.toBoolean();
    if (!value.isString()) return defaultValue;
    const JRef<String*> text = jsvalToString(context, value);
    if (text->equalsIgnoreCase("true")) return true;
    if (text->equalsIgnoreCase("false")) return false;
    return defaultValue;
}

int jsvalToInt(JSContext* context, JS::HandleValue value, int defaultValue) {
    if (value.isInt32()) return value.toInt32();
    if (value.isDouble()) {
        const double number = value.toDouble();
        return std::isnan(number) ? 0 : static_cast<int>(std::clamp(number, -2147483648.0, 2147483647.0));
    }
    if (value.isString()) return jsvalToString(context, value)->parseToInt(defaultValue);
    return defaultValue;
}

JRef<String*> jsonToString(JSContext* context, JS::HandleValue value) {
    if (value.isUndefined()) return newString("");
    std::u16string json;
    const auto collect = [](const char16_t* text, uint32_t length, void* into) {
        static_cast<std::u16string*>(into)->append(text, length);
        return true;
    };
    JS::RootedValue tree(context, value);
    JS::RootedObject noReplacer(context);
    if (!JS_Stringify(context, &tree, noReplacer, JS::NullHandleValue, collect, &json)) {
        JS_ClearPendingException(context);
        return newString("");
    }
    return new String(reinterpret_cast<const unsigned short*>(json.c_str()));
}

bool stringToJson(JSContext* context, const std::string& text, JS::MutableHandleValue result) {
    JS::RootedValue source(context);
    if (!stringToJsval(context, text, &source)) return false;
    JS::RootedString string(context, source.toString());
    if (!JS_ParseJSON(context, string, result)) {
        JS_ClearPendingException(context);
        result.setUndefined();
    }
    return true;
}

}  // namespace Utils
