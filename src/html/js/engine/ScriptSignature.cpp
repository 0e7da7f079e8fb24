#include "html/js/engine/ScriptSignature.h"

#include <algorithm>
#include <bit>

static std::string_view cutAt(std::string_view& text, std::string_view mark) {
    const size_t at = text.find(mark);
    if (at == std::string_view::npos) return {};
    const std::string_view rest = text.substr(at + mark.size());
    text = text.substr(0, at);
    return rest;
}

ScriptSignature::ScriptSignature(const char* line) : call(line) {
    note = cutAt(call, " // ");
    result = cutAt(call, " -> ");
    name = call.substr(0, call.find('('));
    call.remove_prefix(name.rfind('|') + 1);  // all of it stays when there is only one name

    int depth = 0, fewest = 0, most = 0;  // functions and objects among the arguments lie deeper
    for (size_t i = call.find('('); i < call.size(); i++) {
        const char c = call[i], before = call[i - (i > 0)];
        if (c == '(' || c == '{') depth++;
        if (c == '(' && depth == 1) fewest = most = 0;
        if (depth == 1 && (c == ',' || c == ')') && before != '(') {
            most = before == '.' ? Any : most + 1;
            fewest += before != '.' && before != '?';
        }
        if (c == ')' && depth == 1)
            for (int count = fewest; count <= most; count++) counts_ |= 1u << count;
        if (c == ')' || c == '}') depth--;
    }
}

bool ScriptSignature::takes(int count) const {
    return counts_ >> std::min(count, Any) & 1;
}

int ScriptSignature::needed() const {
    return std::countr_zero(counts_);
}

int ScriptSignature::length() const {
    return counts_ >> Any ? 0 : static_cast<int>(std::bit_width(counts_)) - 1;
}

std::vector<ScriptSignature::Option> ScriptSignature::options() const {
    std::vector<Option> options;
    const size_t start = call.find("({");
    int depth = 0;
    for (size_t i = start + 1, begin = i + 1; start != std::string_view::npos && i < call.size(); i++) {
        const char c = call[i];
        if (c == '{') depth++;
        if (c == '}') depth--;
        if (depth > 1 || (c != ',' && depth == 1) || c == '{') continue;
        std::string_view text = call.substr(begin, i - begin);
        text.remove_prefix(text.find_first_not_of(' '));
        const std::string_view name = text.substr(0, text.find_first_of("?:"));
        options.push_back({name, !text.substr(name.size()).starts_with('?')});
        begin = i + 1;
        if (depth == 0) break;
    }
    return options;
}
