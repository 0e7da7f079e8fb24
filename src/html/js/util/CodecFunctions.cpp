// Functions of "util" for random numbers, encodings, ciphers, JSON and QR codes.
#include "html/HtmlPage.h"
#include "html/js/util/UtilTables.h"
#include "os/base/ByteStream.h"
#include "os/crypto/Aes.h"
#include "os/crypto/Base64.h"
#include "os/crypto/FBEncryptorAES.h"
#include "os/crypto/KAES.h"
#include "os/files/TakenFile.h"
#include "os/image/QrCode.h"
#include "os/json/JsonObject.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/AwaitWork.h"

namespace {

ScriptValue randomNumber(ScriptCall& call) {
    if (call.count() != 2) return {};
    const std::optional<int> one = strictInteger(call, 0);
    const std::optional<int> other = one ? strictInteger(call, 1) : std::nullopt;
    return other ? ScriptValue(Utils::random(*one, *other)) : ScriptValue();
}

/// Empty for bytes that are no text.
std::string asText(std::string_view bytes) {
    return NSString::fromUtf8(bytes).value_or("");
}

ScriptValue urlEncode(ScriptCall& call) {
    constexpr char AlsoEscaped[] = " \"\\`:/?#[]@!$&'()*+,;=<>%{}|^~";
    const bool isUtf8 = call.count() == 2 && call[1].integer(0) == 1;
    const JRef<String*> text = call[0].text();
    const std::string escaped =
        NSString::addPercentEscapes(text->str(), isUtf8 ? NSString::Utf8 : NSString::Gb18030, AlsoEscaped);
    return escaped.empty() ? Utils::urlEncoding(text->toByteStream()) : newString(escaped);
}

// ---- AES with chained blocks and standard padding

AesMode chained() {
    return {.chained = true, .padded = true, .vector = std::string(AesBlock, '\0')};
}

/// Cut or filled with zero bytes to 128 bits.
std::string chainedKey(ScriptArgument text) {
    std::string key = text.text()->str();
    key.resize(AesBlock, '\0');
    return key;
}

/// Answers "<01234567 89abcdef ...>". Pages and their servers may count on this form, so it stays, although
/// aesDecode reads Base64.
std::string aesEncode(ScriptCall& call) {
    const auto cipher = aesEncrypt(call[0].text()->str(), chainedKey(call[1]), chained());
    if (!cipher) return {};
    constexpr size_t GroupLength = 8;
    const std::string digits = FBEncryptorAES::hexStringForData(*cipher);
    std::string groups;
    for (size_t at = 0; at < digits.size(); at += GroupLength)
        groups += (at ? " " : "") + digits.substr(at, GroupLength);
    return "<" + groups + ">";
}

std::string aesDecode(ScriptCall& call) {
    const std::string cipher = Base64::decode(call[0].text()->str());
    return asText(aesDecrypt(cipher, chainedKey(call[1]), chained()).value_or(""));
}

template <auto Convert>
bool aesFile(HtmlPage& page, ScriptCall& call) {
    const std::string source = readablePath(page, call[0]), target = writablePath(page, call[1]);
    if (source.empty() || target.empty()) return false;
    // A page within a transaction keeps the newest rows of a database in its log.
    const bool hasLog = NSFileManager::fileSize(source + "-wal").value_or(0) > 0;
    const auto taken = hasLog ? TakenFile::of(source) : nullptr;
    if (hasLog && !taken) return false;
    return awaitWork([from = taken ? taken->path : source, target, key = chainedKey(call[2])] {
        return Convert(from, target, key, chained());
    });
}

// ---- AES as the platform server speaks it

JRef<String*> aesbase64Encode(ScriptCall& call) {
    return Utils::base64EncodeByte(
        KAES::encode(call[0].text()->toByteStream(), call[1].text()->toByteStream()));
}

std::string base64aesDecode(ScriptCall& call) {
    const JRef<ByteStream*> plain =
        KAES::decode(Utils::base64DecodeByte(call[0].text()), call[1].text()->toByteStream());
    return asText({plain->c_str(), static_cast<size_t>(plain->getLength())});
}

// ---- JSON and QR codes

ScriptValue stringToJson(ScriptCall& call) {
    const JRef<String*> text = call[0].text();
    if (call[0].isNull() || !JsonObject().parse(text)) return nullptr;
    return ScriptJson{text->str()};
}

ScriptValue jsonToString(ScriptCall& call) {
    const JRef<String*> text = call[0].isNull() ? nullptr : call[0].json();
    return isEmpty(text) ? ScriptValue(nullptr) : ScriptValue(text);
}

void createQrImage(HtmlPage& page, ScriptCall& call) {
    if (call.count() < 3) return;
    const JRef<String*> link = call[1].text();
    const JRef<String*> path = Utils::getAbsolutionPathByappid(link, page.appId);
    const auto image = makeQrImage(call[0].text()->str(), call[2].integer(0));
    const bool isFile = path->startsWith("/");
    if (image && isFile) Utils::createFolder(Utils::getFileDirectory(path)->c_str());
    if (image && isFile && Utils::writeTxtFile(path, image->pngData()))
        call[3].function().callOn(call.self(), {link});
    else
        call[4].function().callOn(call.self(), {});
}

}  // namespace

UtilTable codecFunctions() {
    return {
        {"random(from, to) -> number // a whole one; both ends may come", randomNumber},
        {"base64Encode(text, hasLineBreaks?) -> text",
         [](ScriptCall& call) { return Utils::base64Encode(call[0].text(), call[1].truth()); }},
        {"base64Decode(text) -> text // of a login token's part: util.base64Decode(part.replace(/-/g, "
         "'+').replace(/_/g, '/') + '==')",
         [](ScriptCall& call) { return asText(Utils::base64Decode(call[0].text())->str()); }},
        {"md5(text) -> text", [](ScriptCall& call) { return Utils::md5(call[0].text())->toString(); }},
        {"urlEncode(text, 1?) -> text // with 1 as UTF-8, else as GB18030", urlEncode},
        {"aesEncode(text, key) -> text // for a server, see Ciphers", aesEncode},
        {"aesDecode(base64, key) -> text", aesDecode},
        {"aesFileEncode(source, target, key) -> boolean // util.aesFileEncode('sys:data/a.pdf', "
         "'sys:data/a.aes', key); the target's folder must be there",
         aesFile<aesEncryptFile>},
        {"aesFileDecode(source, target, key) -> boolean", aesFile<aesDecryptFile>},
        {"aesbase64Encode(text, key) -> text", aesbase64Encode},
        {"base64aesDecode(base64, key) -> text", base64aesDecode},
        {"stringToJson(text) -> object or null // null for a list too: use JSON.parse", stringToJson},
        {"jsonToString(value) -> text or null // as JSON.stringify", jsonToString},
        {"createQrImage(text, path, size, done(path)?, failed()?) // util.createQrImage('A-17', "
         "'sys:data/tmp/qr.png', 200, show)",
         createQrImage},
    };
}
