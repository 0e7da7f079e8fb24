#include "platform/device/PropertyList.h"

#include <QByteArray>
#include <QString>
#include <QXmlStreamReader>
#include <algorithm>
#include <charconv>
#include <cmath>

#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"

namespace {

const PropertyList none;
constexpr const char* datePattern = "yyyy-MM-dd'T'HH:mm:ss'Z'";

NSDateFormatter dateFormatter() {
    NSDateFormatter formatter(datePattern);
    formatter.setTimeZone("GMT");
    return formatter;
}

/// The shortest text that reads back as the same number.
std::string numberText(double number) {
    char digits[32];
    return {digits, std::to_chars(digits, digits + sizeof digits, number).ptr};
}

/// Text as element content, without what a reader would refuse the whole file for: control characters,
/// U+FFFE, U+FFFF and broken ones.
std::string escaped(std::string_view bytes) {
    QString text = QString::fromUtf8(bytes.data(), bytes.size());
    text.remove(QChar(0xFFFE)).remove(QChar(0xFFFF));
    std::string result;
    for (const char c : text.toStdString()) {
        switch (c) {
            case '<':
                result += "&lt;";
                break;
            case '>':
                result += "&gt;";
                break;
            case '&':
                result += "&amp;";
                break;
            case '\r':
                result += "&#13;";
                break;
            default:
                if (static_cast<unsigned char>(c) >= 0x20 || c == '\n' || c == '\t') result += c;
        }
    }
    return result;
}

void writeValue(const PropertyList& value, std::string& out, int depth) {
    const std::string indent(depth, '\t');
    const auto element = [&](const char* tag, const std::string& content) {
        out += indent + "<" + tag + ">" + content + "</" + tag + ">\n";
    };
    if (value.isText()) {
        element("string", escaped(value.text()));
    } else if (value.isBool()) {
        out += indent + (value.boolean() ? "<true/>\n" : "<false/>\n");
    } else if (value.isNumber()) {
        const std::string digits = value.text();
        element(value.isReal() ? "real" : "integer", digits);
    } else if (value.isDate()) {
        element("date", dateFormatter().stringFromDate(*value.date()));
    } else if (value.isData()) {
        const NSData data = value.data();
        element("data", QByteArray::fromRawData(data.bytes(), data.length()).toBase64().toStdString());
    } else if (value.isArray()) {
        out += indent + "<array>\n";
        for (const PropertyList& item : value.array()) writeValue(item, out, depth + 1);
        out += indent + "</array>\n";
    } else if (value.isDictionary()) {
        out += indent + "<dict>\n";
        for (const auto& [key, item] : value.entries()) {
            if (item.isNone()) continue;
            out += indent + "\t<key>" + escaped(key) + "</key>\n";
            writeValue(item, out, depth + 1);
        }
        out += indent + "</dict>\n";
    }
}

constexpr int DeepestLevel = 100;  // values are read, written and freed by recursion

/// Reads the value whose start tag was just read; none when it is malformed.
PropertyList readValue(QXmlStreamReader& xml, int level = 0) {
    if (level > DeepestLevel) {
        xml.raiseError("values are nested too deeply");
        return {};
    }
    const QString tag = xml.name().toString();
    if (tag == u"dict") {
        PropertyList::Dictionary entries;
        while (xml.readNextStartElement()) {
            if (xml.name() != u"key") {
                xml.raiseError("a dictionary entry without a key");
                return {};
            }
            std::string key = xml.readElementText().toStdString();
            if (!xml.readNextStartElement()) {
                xml.raiseError("a key without a value");
                return {};
            }
            PropertyList value = readValue(xml, level + 1);
            entries.emplace_back(std::move(key), std::move(value));
        }
        return PropertyList::dictionary(std::move(entries));
    }
    if (tag == u"array") {
        PropertyList::Array items;
        while (xml.readNextStartElement()) items.push_back(readValue(xml, level + 1));
        return items;
    }
    const std::string text = xml.readElementText().toStdString();
    if (tag == u"string") return text;
    if (tag == u"true") return true;
    if (tag == u"false") return false;
    if (tag == u"integer") return int64_t(NSString::longLongValue(text));
    if (tag == u"real") return NSString::doubleValue(text);
    if (tag == u"data") return NSData(QByteArray::fromBase64(QByteArray::fromStdString(text)).toStdString());
    if (tag == u"date") {
        if (const auto date = dateFormatter().dateFromString(text)) return *date;
    }
    xml.raiseError("no value: " + tag);
    return {};
}

}  // namespace

PropertyList PropertyList::dictionary(Dictionary entries) {
    PropertyList result;
    result.value_ = std::move(entries);
    return result;
}

std::string PropertyList::text() const {
    if (const auto* text = std::get_if<std::string>(&value_)) return *text;
    if (const auto* flag = std::get_if<bool>(&value_)) return *flag ? "1" : "0";
    if (const auto* number = std::get_if<int64_t>(&value_)) return std::to_string(*number);
    if (const auto* number = std::get_if<double>(&value_)) return numberText(*number);
    return {};
}

int64_t PropertyList::integer() const {
    if (const auto* number = std::get_if<int64_t>(&value_)) return *number;
    if (const auto* flag = std::get_if<bool>(&value_)) return *flag;
    if (const auto* text = std::get_if<std::string>(&value_)) return NSString::longLongValue(*text);
    const double number = real();
    return std::abs(number) < 9e18 ? int64_t(number) : 0;
}

double PropertyList::real() const {
    if (const auto* number = std::get_if<double>(&value_)) return *number;
    if (const auto* number = std::get_if<int64_t>(&value_)) return double(*number);
    if (const auto* flag = std::get_if<bool>(&value_)) return *flag;
    if (const auto* text = std::get_if<std::string>(&value_)) return NSString::doubleValue(*text);
    return 0;
}

bool PropertyList::boolean() const {
    if (const auto* text = std::get_if<std::string>(&value_)) {
        const std::string word = NSString::lowercase(*text);
        return word == "true" || word == "yes" || word == "1";
    }
    return real() != 0;
}

std::optional<NSDate> PropertyList::date() const {
    const auto* date = std::get_if<NSDate>(&value_);
    return date ? std::optional(*date) : std::nullopt;
}

NSData PropertyList::data() const {
    const auto* data = std::get_if<NSData>(&value_);
    return data ? *data : NSData();
}

const PropertyList::Array& PropertyList::array() const {
    static const Array empty;
    const auto* items = std::get_if<Array>(&value_);
    return items ? *items : empty;
}

void PropertyList::append(PropertyList value) {
    if (isNone()) value_ = Array();
    if (auto* items = std::get_if<Array>(&value_)) items->push_back(std::move(value));
}

const PropertyList::Dictionary& PropertyList::entries() const {
    static const Dictionary empty;
    const auto* entries = std::get_if<Dictionary>(&value_);
    return entries ? *entries : empty;
}

const PropertyList& PropertyList::operator[](std::string_view key) const {
    for (const auto& [name, value] : entries())
        if (name == key) return value;
    return none;
}

bool PropertyList::has(std::string_view key) const {
    return !(*this)[key].isNone();
}

void PropertyList::set(std::string_view key, PropertyList value) {
    if (isNone()) value_ = Dictionary();
    auto* entries = std::get_if<Dictionary>(&value_);
    if (!entries) return;
    for (auto& [name, known] : *entries) {
        if (name == key) {
            known = std::move(value);
            return;
        }
    }
    entries->emplace_back(std::string(key), std::move(value));
}

void PropertyList::remove(std::string_view key) {
    if (auto* entries = std::get_if<Dictionary>(&value_))
        std::erase_if(*entries, [key](const Entry& entry) { return entry.first == key; });
}

bool PropertyList::operator==(const PropertyList& other) const {
    if (isData() && other.isData()) return data().view() == other.data().view();
    if (isArray() && other.isArray()) return array() == other.array();
    if (isDictionary() && other.isDictionary()) return entries() == other.entries();
    if (value_.index() != other.value_.index()) return false;
    return isDate() ? *date() == *other.date() : text() == other.text();
}

PropertyList PropertyList::parse(std::string_view bytes) {
    QXmlStreamReader xml(QByteArray::fromRawData(bytes.data(), bytes.size()));
    if (!xml.readNextStartElement()) return {};
    if (xml.name() == u"plist" && !xml.readNextStartElement()) return {};
    PropertyList value = readValue(xml);
    while (!xml.atEnd()) xml.readNext();
    return xml.hasError() ? PropertyList() : value;
}

PropertyList PropertyList::read(const std::string& path) {
    return parse(NSFileManager::readFile(path).view());
}

PropertyList PropertyList::readDictionary(const std::string& path) {
    PropertyList value = read(path);
    return value.isDictionary() ? value : PropertyList();
}

std::string PropertyList::toXml() const {
    std::string out = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<plist version=\"1.0\">\n";
    writeValue(*this, out, 0);
    return out + "</plist>\n";
}

bool PropertyList::write(const std::string& path) const {
    return !isNone() && NSFileManager::writeFile(path, toXml());
}
