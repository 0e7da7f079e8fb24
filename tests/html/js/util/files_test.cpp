// What "util" does with texts and files, checked against the usual tools where there is one.
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>
#include <future>

#include "html/js/engine/JScript.h"
#include "html/js/util/UtilClient.h"

namespace {

struct UtilFiles : UtilClient {
    /// The key "secret" as the chained cipher fills it up.
    const std::string chained =
        "openssl enc -aes-128-cbc -K 73656372657400000000000000000000 -iv " + std::string(32, '0');
};

TEST_F(UtilFiles, CodecsGiveTheStandardForms) {
    launch();
    expect({
        {"util.md5('abc')", "900150983cd24fb0d6963f7d28e17f72"},
        {"util.base64Encode('中a')", "5LitYQ=="},
        {"util.base64Encode('x'.repeat(60), true).indexOf('\\n')", "72"},
        {"util.base64Decode('5Lit YQ==') + util.base64Decode('//8=')", "中a"},
        {"['YWJj', 'YWI', 'YQ'].map(part => util.base64Decode(part + '=='))", "abc,ab,a"},
        {"util.urlEncode('中 a~/-')", "%D6%D0%20a%7E%2F-"},
        {"util.urlEncode('中', 1)", "%E4%B8%AD"},
        {"[util.random(7, 7.4), util.random(1), util.random(-2147483648, 2147483647) % 1 == 0]", "7,,true"},
        {"util.stringToJson('{\"a\":[1,\"中\"]}').a[1]", "中"},
        {"[util.stringToJson('{'), util.stringToJson(null), util.jsonToString()].map(String)",
         "null,null,null"},
        {"util.jsonToString({a: [1]})", "{\"a\":[1]}"},
    });
}

TEST_F(UtilFiles, CiphersAgreeWithOpenssl) {
    launch();
    expect({
        {"util.aesEncode('hello', 'secret').replace(/^<(\\w{8}) (\\w{8}) (\\w{8}) (\\w{8})>$/, '$1$2$3$4')",
         tool("printf hello | " + chained + " | od -An -tx1 | tr -d ' \\n'")},
        {"util.aesDecode('" + tool("printf 你好 | " + chained + " -a -A") + "', 'secret')", "你好"},
        {"util.aesDecode(util.aesEncode('hello', 'secret'), 'secret')", ""},
        {"util.aesbase64Encode('hello', 'abc')",
         tool("printf hello | openssl enc -aes-128-ecb -a -A -K 61626330303030303030303030303030")},
        // A whole block gets no padding, and its last byte is none.
        {"util.base64aesDecode(util.aesbase64Encode('fifteen letters\\n', 'k'), 'k')", "fifteen letters\n"},
    });

    // Longer than the pieces in which files are read, and ending with one.
    const std::string large(512 * 1024, 'x');
    write("plain", large);
    write("kept", "as it was");
    expect({
        {"util.aesFileEncode('sys:plain', 'sys:cipher', 'secret')", "true"},
        {"util.aesFileDecode('sys:cipher', 'sys:again', 'secret')", "true"},
        {"util.aesFileDecode('sys:cipher', 'sys:kept', 'another')", "false"},
        {"util.aesFileEncode('sys:missing', 'sys:kept', 'secret')", "false"},
        {"util.aesFileEncode('sys:apps', 'sys:kept', 'secret')", "false"},
        {"util.aesFileEncode('sys:plain', 'sys:no/folder', 'secret')", "false"},
    });
    EXPECT_TRUE(tool(chained + " -d -in cipher") == large);
    EXPECT_TRUE(read("again") == large);
    EXPECT_EQ(read("kept"), "as it was");
    EXPECT_EQ(tool("ls *.unfinished"), "");
}

TEST_F(UtilFiles, ADatabaseIsEncryptedWithItsNewestRowsWhileAPageReadsAnOlderState) {
    launch();
    script(
        "old = new DB(), db = new DB(), old.open('a.db'), db.open('a.db'), db.createTable('t', ['a']),"
        "old.execute('begin'), old.query('select a from t'), db.execute('insert into t values(7)')");
    expect({
        {"util.aesFileEncode('sys:data/db/a.db', 'sys:cipher', 'secret')", "true"},
        {"util.aesFileDecode('sys:cipher', 'sys:data/db/again.db', 'secret')", "true"},
        {"db.open('again.db') && db.query('select a from t')[0].a", "7"},
    });
}

TEST_F(UtilFiles, TheClientRunsOnWhileALongFileIsEncrypted) {
    launch();
    // A source that ends only after the main thread has had a turn, in which the page is closed.
    ASSERT_EQ(mkfifo(file("slow").c_str(), 0600), 0);
    open(App, "second");
    std::promise<void> turn;
    auto hadTurn = std::async(std::launch::async, [&turn, path = file("slow")] {
        std::ofstream source(path);
        source << "hello";
        RunLoop::main().post([&turn] {
            WinManagerModule::instance()->getActiveWindow()->dropPage(1);
            turn.set_value();
        });
        return turn.get_future().wait_for(std::chrono::minutes(1)) == std::future_status::ready;
    });
    script("util.aesFileEncode('sys:slow', 'sys:cipher', 'secret')");
    EXPECT_TRUE(hadTurn.get());
    settle();
    EXPECT_EQ(tool(chained + " -d -in cipher"), "hello");
}

TEST_F(UtilFiles, QrCodesCanBeReadBack) {
    launch();
    script(
        "util.createQrImage('https://example.org/?a=1', 'res:new/code.png', 200, hear, () => hear('failed'));"
        "for (const [text, path, size] of [['', 'res:a.png', 90], ['x'.repeat(4000), 'res:a.png', 90],"
        "     ['a', 'res:a.png', 1e9], ['a', 'sys:../a.png', 90], ['a', 'http://a/a.png', 90]])"
        "  util.createQrImage(text, path, size, hear, () => hear('no'))");
    EXPECT_EQ(heard(), "res:new/code.png | no | no | no | no | no");
    EXPECT_EQ(tool("zbarimg -q --raw --nodbus apps/oa@corp2/new/code.png"), "https://example.org/?a=1\n");
}

TEST_F(UtilFiles, TextsAreWrittenAndRead) {
    launch();
    write("data/old.txt", "\xD6\xD0\xCE\xC4");
    expect({
        {"util.writeFile('res:new/a.txt', '一') && util.writeFile('res:new/a.txt', '二', 1)", "true"},
        {"util.writeFile('b.Txt', 'old') && util.writeFile('b.Txt', 'new', 2)", "true"},
        {"util.writeFile('res:new/a.txt', '三', true)", "true"},
        {"util.readFile('../new/a.txt') + util.readFile('missing')", "一二三"},
        {"util.readFile('sys:data/old.txt')", "中文"},
        {"util.writeFile('b.Txt/below', 'x')", "false"},
        {"util.writeFile('res:new/empty.txt', '') && util.readFile('res:new/empty.txt').length", "0"},
        {"[util.getAbsolutePath('sys:a'), util.getAbsolutePath('a'), util.getAppPath()]",
         "R/apps/oa@corp2/a,,R/apps/oa@corp2"},
        {"[util.setPageDataClearDay(9), typeof util.getPageDataClearDay(), util.getPageDataClearDay()]",
         "true,string,9"},
    });
    EXPECT_EQ(read("apps/oa@corp2/new/a.txt"), "\xEF\xBB\xBF一二三");
    EXPECT_EQ(read("apps/oa@corp2/page/b.Txt"), "new");
    expect(
        {{"[util.deleteFolder('res:new'), util.deleteFolder('res:new'), util.deleteFolder(''), "
          "util.deleteFolder('/')]",
          "true,false,false,false"}});
    // Before a name that is missing.
    for (const std::string link : {"'res:'", "'res:/'", "'res:.'", "util.getAppPath() + '/'"})
        expect({{"[util.deleteFolder(" + link + "), new File(" + link + ", true).deleteFile(), new File(" +
                     link + ", true).renameTo('sys:moved'), util.readFile('b.Txt')]",
                 "false,false,false,new"}});
}

TEST_F(UtilFiles, NothingOutsideTheStorageIsReached) {
    launch();
    const std::string outside = NSFileManager::documentsFolder() + "/private";
    write("../private/a.txt", "private");
    write("a.txt", "own");
    const std::string openedBefore = opened();
    ASSERT_EQ(symlink(outside.c_str(), file("link").c_str()), 0);
    script("util.zip('sys:a.txt', 'sys:a.zip', null)");
    settle();
    for (const std::string& folder :
         {std::string("sys:../private"), "file:" + outside, root() + "/../private", std::string("sys:link"),
          std::string("../../../../private")}) {
        script("var f = '" + folder + "', a = f + '/a.txt';");
        expect({{"util.readFile(a)", ""}, {"util.aesFileEncode(a, 'sys:stolen', 'k')", "false"}});
        script("util.open(a); util.zip(f, 'sys:stolen.zip', hear)");
        EXPECT_EQ(heard(), "1 null") << folder;
        script(
            "util.writeFile(a, 'x'); util.aesFileEncode('sys:a.txt', a, 'k'); util.deleteFolder(f);"
            "util.zip('sys:a.txt', f + '/new.zip', null); util.unZip('sys:a.zip', f, null)");
        settle();
        EXPECT_EQ(tool("ls ../private; cat ../private/a.txt"), "a.txt\nprivate") << folder;
    }
    EXPECT_EQ(opened(), openedBefore);
    expect({{"[util.deleteFolder('sys:'), util.deleteFolder('sys:apps/..'), util.readFile('sys:a.txt')]",
             "false,false,own"}});
}

TEST_F(UtilFiles, ArchivesAgreeWithZipAndUnzip) {
    launch();
    write("in/a.txt", "first");
    write("in/深/b.txt", "second");
    NSFileManager::createFolder(file("in/empty"));
    script("util.zip('sys:in', 'sys:own.zip', hear, 'word')");
    EXPECT_EQ(heard(), "0 R/own.zip");
    EXPECT_EQ(tool("LC_ALL=C.UTF-8 unzip -q -P word own.zip -d out && diff -r in out && echo same"),
              "same\n");

    tool("cd in && zip -qr -P word ../theirs.zip .");
    const Case jobs[] = {
        {"unZip('sys:theirs.zip', 'sys:back', hear, 'word')", "0 R/back"},
        {"unZip('sys:theirs.zip', 'sys:wrong', hear, 'other')", "2 null"},
        {"unZip('sys:missing.zip', 'sys:back', hear)", "1 null"},
        {"zip('sys:missing', 'sys:empty.zip', hear)", "1 null"},
        {"unZip('sys:empty.zip', 'sys:nothing', hear)", "0 R/nothing"},
        {"zip('sys:in/a.txt', 'sys:out', hear)", "2 null"},  // a folder is in the way
        {"zip('sys:in/a.txt', 'sys:new/7/one.zip', hear)", "0 R/new/7/one.zip"},
        {"zip('sys:in', 'sys:never.zip')", ""},
        {"zip('sys:missing', 'sys:own.zip', hear)", "1 null"},
    };
    for (const Case& job : jobs) {
        script("util." + job.code);
        EXPECT_EQ(heard(), job.value) << job.code;
    }
    EXPECT_EQ(tool("diff -r in back && echo same"), "same\n");
    EXPECT_EQ(tool("unzip -tq -P word own.zip >/dev/null && echo whole"), "whole\n");

    // A job outlives its page, and tells nobody.
    open(App, "second");
    // Not through the driver, which lets the loop run: a quick job would tell before the page has gone.
    WinManagerModule::instance()->getActivePage()->script->parseScript(
        newString("util.zip('sys:in', 'sys:late.zip', () => util.writeFile('sys:told', ''))"));
    WinManagerModule::instance()->getActiveWindow()->dropPage(1);
    settle();
    EXPECT_EQ(tool("ls late.zip told"), "late.zip\n");
}

TEST_F(UtilFiles, AnArchiveHoldsADatabaseAsItWasAndBringsItBack) {
    launch();
    script(
        "var db = new DB(); db.open('a.db3', 'sys:mine'); db.createTable('t', ['a']);"
        "function rows() { return db.query('select a from t').map(row => row.a).join() }"
        "db.insert('t', ['a'], ['old']);"
        "util.zip('sys:mine', 'sys:folder.zip', hear); util.zip('sys:mine/a.db3', 'sys:file.zip', hear)");
    heard();
    EXPECT_EQ(tool("unzip -tq folder.zip >/dev/null && unzip -Z1 folder.zip"), "a.db3\n");
    for (const std::string archive : {"folder", "file"}) {
        script("db.insert('t', ['a'], ['new']); util.unZip('sys:" + archive + ".zip', 'sys:mine', hear)");
        EXPECT_EQ(heard(), "0 R/mine");
        EXPECT_EQ(script("rows()"), "old") << archive;
    }
}

TEST_F(UtilFiles, AnAppOpensItsOwnDatabasesOnly) {
    launch();
    expect({
        {"['oa@corp', 'oa@', 'ob', '', 'oa@corp22'].map(name => String(util.getAppDb(name)))",
         "null,null,null,null,null"},
        {"[util.getDB('oa'), util.getDB('system')].map(String)", "null,null"},
        {"util.getAppDb('oa') != null && util.getDB('oa').execute('create table t(a)')", "true"},
        {"new File('sys:data/db/oa.db3', true).deleteFile() && util.getAppDb('oa') != null && "
         "util.getDB('oa').execute('create table t(a)')",
         "true"},
        {"util.getAppDb('OA@Corp2') != null && util.getDB('oa@corp2').isTableExist('t')", "false"},
    });
}

/// They share one connection to it.
TEST_F(UtilFiles, APageLeavesTheAppsDatabaseToTheOthers) {
    launch();
    script("var db = util.getAppDb('oa@corp2'); db.db_executeUpdate('create table t(a)')");
    std::string kept;
    for (const std::string step : {"db_close()", "db_open('else.db', true)", "db_beginTransaction()"}) {
        open(App, "second");
        script("util.getAppDb('oa@corp2')." + step);
        WinManagerModule::instance()->getActiveWindow()->dropPage(1);
        script("db.db_executeUpdate('insert into t values(1)')");
        // A connection of its own sees only what will be found again.
        kept += script(
            "var own = new DB(); own.open('oa@corp2.db3'); own.query('select count(*) n from t')[0].n");
    }
    EXPECT_EQ(kept, "123");
    script(
        "db.db_beginTransaction(); db.db_executeUpdate('delete from t');"
        "util.getAppDb('oa@corp2').db_close(); db.db_commitTransaction()");
    EXPECT_EQ(script("own.query('select count(*) n from t')[0].n"), "0") << "who only reads meanwhile";
}

/// What others write later would be lost with it, or refused.
TEST_F(UtilFiles, AnErrorTakesBackWhatItsScriptHasBegunInADatabase) {
    launch();
    script(
        "var db = util.getAppDb('oa@corp2'), own = new DB(); own.open('own.db3');"
        "for (const each of [util.getDB('oa@corp2'), own]) each.execute('create table t(a)');"
        "function count() { return [db.db_executeQuery('select count(*) from t')[1][0], own.query("
        "'select count(*) n from t')[0].n] + '' }"
        "function load() { db.db_beginTransaction(); db.db_executeUpdate('insert into t values(1)');"
        "own.execute('begin'); own.execute('insert into t values(1)') }"
        "function commit() { return [db.db_commitTransaction(), own.execute('commit')] + '' }");
    const auto fails = [](const char* text) {
        WinManagerModule::instance()->getActivePage()->script->parseScript(newString(text));
    };
    for (const char* failing :
         {"load(); missing()", "[1].forEach(load); null.x", "(async () => { load(); missing() })()",
          "(async () => { await null; load(); missing() })()",
          "util.getDB('oa@corp2').execute('begin'); load(); missing()"}) {
        fails(failing);
        EXPECT_EQ(script("count() + commit()"), "0,0false,false") << failing;
    }
    // An error that the script lives through, or that comes when it has ended.
    fails("load(); try { missing() } catch (e) {}");
    fails("missing()");
    EXPECT_EQ(script("count() + commit() + count()"), "1,1true,true1,1");
    // What goes on behind an "await" stays whole.
    fails("(async () => { load(); await null; commit() })(); missing()");
    EXPECT_EQ(script("count()"), "2,2");
    // One who has failed leaves what another one has begun since.
    fails("load(); missing()");
    script("util.getAppDb('oa@corp2').db_beginTransaction(); db.db_executeUpdate('insert into t values(2)')");
    EXPECT_EQ(script("db.db_close(); util.getAppDb('oa@corp2').db_commitTransaction()"), "true");
}

}  // namespace
