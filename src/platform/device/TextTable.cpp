#include "platform/device/TextTable.h"

#include <algorithm>

#include "platform/base/Unicode.h"

namespace {

class Reader {
  public:
    explicit Reader(std::string_view text) : text_(text) {}

    bool atEnd() {
        skipBlanks();
        return text_.empty();
    }
    bool take(char expected) {
        skipBlanks();
        if (!text_.starts_with(expected)) return false;
        text_.remove_prefix(1);
        return true;
    }
    bool takeQuoted(std::string& value) {
        if (!take('"')) return false;
        value.clear();
        while (!text_.empty()) {
            const char c = text_.front();
            text_.remove_prefix(1);
            if (c == '"') return true;
            if (c != '\\')
                value += c;
            else if (!takeEscape(value))
                return false;
        }
        return false;
    }

    void skipLine() { text_.remove_prefix(std::min(text_.find('\n'), text_.size())); }
    int lineIn(std::string_view file) const {
        return 1 + static_cast<int>(std::count(file.begin(), file.end() - ptrdiff_t(text_.size()), '\n'));
    }

  private:
    bool takeEscape(std::string& value) {
        if (text_.empty()) return false;
        const char c = text_.front();
        text_.remove_prefix(1);
        if (c == 'u' || c == 'U') {
            if (text_.size() < 4) return false;
            appendUtf8(value, char32_t(std::stoul("0" + std::string(text_.substr(0, 4)), nullptr, 16)));
            text_.remove_prefix(4);
        } else {
            value += c == 'n' ? '\n' : c == 't' ? '\t' : c == 'r' ? '\r' : c;
        }
        return true;
    }
    void skipBlanks() {
        for (;;) {
            const size_t start = text_.find_first_not_of(" \t\r\n");
            text_.remove_prefix(start == std::string_view::npos ? text_.size() : start);
            const char* end = text_.starts_with("//") ? "\n" : text_.starts_with("/*") ? "*/" : nullptr;
            if (!end) return;
            const size_t at = text_.find(end, 2);
            text_.remove_prefix(at == std::string_view::npos ? text_.size()
                                                             : at + std::string_view(end).size());
        }
    }
    std::string_view text_;
};

}  // namespace

int readTextTable(std::string_view file, std::unordered_map<std::string, std::string>& texts) {
    Reader reader(withoutByteOrderMark(file));
    std::string key, text;
    int faultyLine = 0;
    while (!reader.atEnd()) {
        const Reader entry = reader;
        if (reader.takeQuoted(key) && reader.take('=') && reader.takeQuoted(text) && reader.take(';')) {
            // Tools for translators write so what has no translation yet.
            if (!text.empty() || !texts.contains(key)) texts[key] = text;
            continue;
        }
        reader = entry;
        if (faultyLine == 0) faultyLine = reader.lineIn(file);
        reader.skipLine();
    }
    return faultyLine;
}
