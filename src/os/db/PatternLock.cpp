#include "os/db/PatternLock.h"

#include <map>
#include <set>

#include "os/base/Logger.h"
#include "os/crypto/SecretStore.h"
#include "os/db/DataBase.h"
#include "os/global/ResMng.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"

namespace {

constexpr int LongestTimeout = 30, MostTries = 30, DotCount = 9;
/// Stands for a prompt that was set to nothing; an empty column means the client's own.
constexpr char EmptyPrompt[] = "NULLPromptstr";

// ---- The pattern in its column, sealed behind the mark

constexpr std::string_view EncryptedMark = "aes:";
constexpr char KeyName[] = "pattern key";

/// Empty when no key can be kept.
std::string encrypted(const std::string& pattern) {
    const std::string sealed = SecretStore::seal(pattern, KeyName);
    return sealed.empty() ? sealed : std::string(EncryptedMark) + sealed;
}

/// Empty when the key is another by now: nobody could draw that pattern. As it is stored while the key can't
/// be read: the lock holds.
std::string decrypted(const std::string& stored) {
    const std::optional<std::string> digits =
        SecretStore::unseal(std::string_view(stored).substr(EncryptedMark.size()), KeyName);
    if (!digits) return stored;
    return PatternLockSettings::isPattern(*digits) ? *digits : std::string();
}

/// What was read last, and its pattern as it is stored.
struct Known {
    std::optional<PatternLockSettings> settings;
    std::string sealed;
};
Known& known() {
    static auto& last = *new Known;
    return last;
}

// ---- The row

using Row = std::map<std::string, std::string>;

/// Opens the database and reads the row. Tables of older clients get the columns that they lack.
std::optional<Row> openRow(DataBase& system) {
    if (!system.open(newString("system.db3"), true)) return std::nullopt;
    const JRef<ArrayList*> rows = system.executeQuery("select * from PqPasswordTable;");
    if (rows->length() < 2) return std::nullopt;
    const ArrayList &values = *rows->at<ArrayList*>(0), &names = *rows->at<ArrayList*>(rows->length() - 1);
    Row row;
    for (int i = 0; i < names.length(); ++i)
        row[names.at<ByteStream*>(i)->c_str()] = values.at<ByteStream*>(i)->c_str();
    for (const std::string column : {"logopath", "Promptstr", "logoapp"}) {
        if (row.contains(column)) continue;
        system.executeUpdate(
            newString("alter table PqPasswordTable add column " + column + " nvarchar(200);"));
    }
    return row;
}

/// Whether it is sure that there is no row.
bool hasNoRow(DataBase& system) {
    const bool isEmpty = !system.isTableExit(newString("PqPasswordTable")) ||
                         system.executeQuery("select 1 from PqPasswordTable;")->length() == 1;
    return isEmpty && system.checkDB() && !system.hasFailed();
}

bool update(const std::string& appId, const std::string& assignments, const SqlValue& value) {
    DataBase system;
    const bool isDone =
        openRow(system) &&
        system.executeUpdate(newString("update PqPasswordTable set Appid = ?, " + assignments),
                             {appId, value});
    if (isDone) PatternLockSettings::read();  // and known from now on
    return isDone;
}

bool store(const std::string& appId, const std::string& pattern, const char* assignments = "password = ?") {
    const std::string stored = PatternLockSettings::isPattern(pattern) ? encrypted(pattern) : std::string();
    return !stored.empty() && update(appId, assignments, stored);
}

}  // namespace

void PatternLockSettings::prepare() {
    DataBase database;
    if (!database.open(newString("system.db3"), true)) return;
    database.executeUpdate(
        "create table if not exists PqPasswordTable(Appid nvarchar(40),isenable integer,starttime "
        "integer,timeout integer, chencknumeber integer,limitnumber integer,url nvarchar(300),password "
        "nvarchar(40),logopath nvarchar(200),Promptstr nvarchar(200));");
    if (read()) return;
    const bool inserted = database.executeUpdate(
        "insert into PqPasswordTable(Appid,isenable,starttime,timeout,chencknumeber,limitnumber,url,"
        "password,logopath,Promptstr) values(?,?,?,?,?,?,?,?,?,?);",
        {HomeAppId, 0, 0, 5, 5, 4, "", "", "", ""});
    if (!inserted) KEST_LOG(LogError, "The pattern lock has no settings: the row can't be written");
}

std::optional<PatternLockSettings> PatternLockSettings::read() {
    DataBase system;
    std::optional<Row> row = openRow(system);
    if (!row && hasNoRow(system)) known() = {};
    if (!row) return known().settings;
    const auto text = [&row](const char* column) { return (*row)[column]; };
    const auto number = [&](const char* column) { return Utils::parseToInt(newString(text(column)), -1); };

    PatternLockSettings settings{.isOn = number("isenable") == 1,
                                 .timeoutMinutes = number("timeout"),
                                 .tries = number("chencknumeber"),
                                 .fewestDots = number("limitnumber"),
                                 .forgetUrl = text("url"),
                                 .pattern = text("password"),
                                 .logo = text("logopath"),
                                 .logoAppId = text("logoapp"),
                                 .prompt = text("Promptstr")};
    if (settings.prompt.empty()) settings.prompt = ResMng::getResVal("pattern.open")->str();
    if (settings.prompt == EmptyPrompt) settings.prompt.clear();

    const std::string sealed = settings.pattern;
    if (sealed.starts_with(EncryptedMark)) {
        settings.pattern = decrypted(sealed);
        // The key, too, may be out of reach for a while.
        if (!isPattern(settings.pattern) && sealed == known().sealed)
            settings.pattern = known().settings->pattern;
    } else if (isPattern(settings.pattern)) {
        // An older client has stored it in clear.
        store(text("Appid"), settings.pattern);
    }
    known() = {settings, isPattern(settings.pattern) ? sealed : std::string()};
    return settings;
}

bool PatternLockSettings::isPattern(const std::string& digits) {
    const std::set<char> dots(digits.begin(), digits.end());
    return !digits.empty() && dots.size() == digits.size() &&
           digits.find_first_not_of("012345678") == std::string::npos;
}

bool PatternLockEditor::enable() const {
    return update(appId_, "isenable = ?", 1);
}

bool PatternLockEditor::disable() const {
    return update(appId_, "isenable = 0, password = ?", "");
}

bool PatternLockEditor::setTimeoutMinutes(int minutes) const {
    return minutes >= 0 && minutes <= LongestTimeout && update(appId_, "timeout = ?", minutes);
}

bool PatternLockEditor::setTries(int tries) const {
    return tries >= 0 && tries <= MostTries && update(appId_, "chencknumeber = ?", tries);
}

bool PatternLockEditor::setFewestDots(int dots) const {
    return dots >= 0 && dots <= DotCount && update(appId_, "limitnumber = ?", dots);
}

bool PatternLockEditor::setForgetUrl(const std::string& url) const {
    return update(appId_, "url = ?", url);
}

bool PatternLockEditor::setPattern(const std::string& digits) const {
    return digits != "0" && store(appId_, digits);
}

bool PatternLockEditor::storeDrawnPattern(const std::string& digits) const {
    PatternLockSettings::prepare();
    return store(appId_, digits, "password = ?, isenable = 1");
}

bool PatternLockEditor::setLogo(const std::string& path) const {
    return update(appId_, "logopath = ?, logoapp = ?1", path);
}

bool PatternLockEditor::setPrompt(const std::string& text) const {
    return update(appId_, "Promptstr = ?", text.empty() ? EmptyPrompt : text);
}

bool Utils::ispatterntimeout(const Moment& left) {
    const auto settings = PatternLockSettings::read();
    return settings && left.ago() >= settings->timeoutMinutes * 60.0;
}
