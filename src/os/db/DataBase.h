// One SQLite database file below the storage root, with or without a key. Values come back as texts. Texts
// from outside are bound (the second argument), never pasted into a statement.
//
// Changes go to a log beside the file ("-wal"), which keeps the file whole whatever happens, and from there
// into the file when the last connection closes, or somebody is about to read the file by other means.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <thread>
#include <variant>
#include <vector>

#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "os/base/JRef.h"
#include "os/base/String.h"

struct sqlite3;
struct sqlite3_stmt;

/// What a "?" of a statement stands for; a missing text is NULL.
class SqlValue {
  public:
    SqlValue(std::nullptr_t) {}
    SqlValue(int number) : value(int64_t(number)) {}
    SqlValue(int64_t number) : value(number) {}
    SqlValue(double number) : value(number) {}
    SqlValue(const char* text) {
        if (text) value = std::string(text);
    }
    SqlValue(const std::string& text) : value(text) {}
    SqlValue(const JRef<String*>& text) {
        if (text) value = text->str();
    }
    SqlValue(const JRef<ByteStream*>& text) {
        if (text) value = std::string(text->c_str(), text->getLength());
    }
    std::variant<std::monostate, int64_t, double, std::string> value;
};
using SqlValues = std::vector<SqlValue>;

class DataBase : public Object {
  public:
    /// Whether a change is on the disk when the call returns. It is handed to the system in any case: only a
    /// power cut can take the last ones, and those as a whole.
    enum Keeping { AtOnce, Soon };

    explicit DataBase(Keeping keeping = AtOnce) : keeping_(keeping) {}
    DataBase(const DataBase&) = delete;
    ~DataBase() override;

    /// A bare name lies in data/db below the storage root. With a folder the path is a link of that app
    /// ("res:..."). Without `create` a missing file is not made. The key may be missing; a wrong one gives
    /// false. Nothing outside the storage root is opened.
    bool open(const JRef<String*>& path, bool create, const JRef<String*>& key = nullptr,
              const JRef<String*>& appId = nullptr, const JRef<String*>& folder = nullptr);
    /// A file of the client's own, wherever it lies: never a path from outside.
    bool openOwnFile(const std::string& file, bool create, const JRef<String*>& key = nullptr);
    void close();
    /// Whether it is open; a closed one is told to the log.
    bool checkDB() const;
    /// Whether its file is gone, and none has taken the place: changes are refused until it is opened anew.
    bool isDeleted() const;
    /// Whether the file is no database or has faults inside; reads all of it. An encrypted one without its
    /// key looks just so.
    bool isDamaged();

    /// Why the last statement has failed. What it quotes of the statement's own text may be a value and is
    /// left out.
    std::string fault() const;
    /// Whether the last statement has.
    bool hasFailed() const;
    /// Whether nothing in its file can be changed, however often it is tried.
    bool isReadOnly() const;
    /// Whether a second statement follows the first, which alone would run.
    bool holdsSeveral(const std::string& sql) const;

    /// One ArrayList of ByteStreams for each row, and a last one with the names of the columns. Empty when
    /// it fails, such as at a row that the disk can't read, and part of them would be taken for all; unless
    /// that is wanted, as by pages.
    JRef<ArrayList*> executeQuery(const JRef<String*>& sql, const SqlValues& values = {},
                                  bool takesPart = false);
    JRef<ArrayList*> executeQuery(const char* sql, const SqlValues& values = {}) {
        return executeQuery(newString(sql), values);
    }
    /// Runs one statement; true when it was carried out.
    bool executeUpdate(const JRef<String*>& sql, const SqlValues& values = {});
    bool executeUpdate(const char* sql, const SqlValues& values = {}) {
        return executeUpdate(newString(sql), values);
    }
    /// Whether the first column of the first row is above 0.
    bool execScalar(const JRef<String*>& sql, const SqlValues& values = {});
    bool isTableExit(const JRef<String*>& table);
    bool beginTransaction();
    bool commitTransaction();
    /// Whether a transaction was begun there and hasn't ended.
    bool hasBegun() const;
    /// All of that transaction, if there is one.
    void takeBack();

    /// Deletes the file, when it was for want of room that the last statement has failed: then nothing else
    /// there can be deleted. All that have opened it go on with a new one, or closed while there is no room.
    bool deleteWithoutRoom();

    /// True when the key opens the file.
    bool setKey(const JRef<String*>& key);
    /// Encrypts the open database anew; an empty key takes the encryption away.
    bool reSetKey(const JRef<String*>& key);
    /// How long a statement waits for another program's lock; answers SQLite's result. It never waits for a
    /// transaction of its own thread, which couldn't end meanwhile.
    int setTimeOut(int milliseconds);

    /// Gives a database without a key its log at once. Else the first statement that might change something
    /// does so, and the file counts as changed though nothing in it is.
    static void prepareLog(const std::string& file);
    /// Closes every database of the client, before its files are wiped.
    static void closeAll();
    static size_t openCount();
    /// Whether a transaction has begun there, which ends in this very file, whatever takes its name.
    static bool isInUse(const std::string& file);
    /// Whether a file of whatever kind is a database without a key, or may be one, as it can't be read now.
    static bool isPlain(const std::string& file);
    /// Whether it is the log of such a database, or the log's index: they go with the database itself.
    static bool isLog(const std::string& file);
    /// Whether it is the journal of a database that is whole without it. Another one is left by a crash.
    static bool isSpareJournal(const std::string& file);
    /// Brings what stands in the log of such a database into its file. Other files stay as they are, whatever
    /// lies beside them.
    static void bringHome(const std::string& file);
    /// The same for all that were closed and haven't been brought home yet. It happens by itself a second
    /// later, beside the window.
    static void bringAllHome();
    /// Whether somebody may change the file as a database, so that it has to be copied as one. With a key it
    /// is told by who has opened it, or its journal.
    static bool mayBeWritten(const std::string& file);
    /// A copy of the file as it is at one moment, log and all, whoever writes in it meanwhile.
    static bool copyWhole(const std::string& file, const std::string& copy);

  private:
    /// For a file that is known to be a database, with a key or without. Whoever needs all of it there waits
    /// so many milliseconds for those who read an older state.
    static void bringLogHome(const std::string& file, int patience);
    /// Whether what a crash has left half done there is taken back with this key.
    static bool canMend(const std::string& file, const JRef<String*>& key);
    sqlite3_stmt* compile(const String& sql, const SqlValues& values);
    bool execute(const char* sql);
    /// An app's update has put another file in the place of this one, or of an attached one: what is written
    /// now belongs there.
    void followFile();
    void logCode(int code, const char* operation) const;
    void startLog();
    /// Whether SQLite shall try again.
    bool waitForLock(int tries);
    bool isLockedByOwnThread() const;
    static bool isOpen(const std::string& file);
    /// Whether this thread has opened that file with it.
    bool isOf(const char* file) const;

    const Keeping keeping_;
    sqlite3* handle_ = nullptr;
    JRef<String*> key_;
    std::thread::id thread_;  // that opened it
    bool hasLog_ = false;     // or can't have one
    int timeOut_ = 2000;      // milliseconds
    bool hasWaitedInVain_ = false;
};
