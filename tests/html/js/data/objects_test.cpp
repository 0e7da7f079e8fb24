// What page scripts see of each class: expressions and the texts that they give, run in the context of a
// page.
#include <sys/resource.h>

#include <unordered_map>

#include "html/js/ScriptPage.h"
#include "html/js/data/JSCacheValue.h"
#include "html/view/core/View.h"
#include "platform/loop/NSDate.h"
#include "platform/loop/RunLoop.h"
#include "support/FullDisk.h"
#include "support/NoOpenFiles.h"
#include "view/download/DownLoadManager.h"

class Objects : public ScriptPage {
  public:
    /// Runs statements first.
    void prepare(const std::string& statements) {
        if (!page) load("");
        ASSERT_EQ(page->script->parseScript(newString(statements)), 1);
    }
};

TEST_F(Objects, collections) {
    prepare(
        "var m = new HashMap(); m.put(1, 2); m.put(undefined, 3); m.put('k', true);"
        "var l = new ArrayList(); l.addElement(5); l.addElement('x'); l.insertElementAt('end', 2);"
        "l.insertElementAt('no', 9);");
    expectAll({
        {"m.get('1') + m.size() + typeof m.size()", "22string"},
        {"m.get('missing') === ''", "true"},
        {"m.containsKey('k') + ',' + m.contains('true') + ',' + m.contains('no')", "true,true,false"},
        {"m.keys().sort().join() + m.elements().length", "1,k2"},
        {"m.remove('k') + m.remove('k') + m.isEmpty()", "truefalse"},
        {"l.contains(5) + ',' + l.contains('5') + ',' + l.indexOf(5) + ',' + l.indexOf('5')",
         "false,true,-1,0"},
        {"l.toString() + l.size()", "5,x,end3"},
        {"l.elementAt(-3) + l.elementAt(1) + l.elementAt('no') + l.elementAt(3)",
         "5x5IndexOutOfBoundsException"},
        {"(l.remove(), l.removeElementAt(0), l.setElementAt('y', 0), l.toString())", "y,end"},
        {"(l.setSize(3), l.elementAt(2) === '' && l.size() === '3')", "true"},
        {"(l.setSize(-1), l.isEmpty())", "true"},
    });
    // Objects go in as their texts, but an element stays itself.
    load("<div id='a'/><div id='b'/>");
    prepare(
        "var m = new HashMap(), l = new ArrayList(), d = new Date('2024-06-01'), j = new Json();"
        "var a = document.getElementById('a'), b = document.getElementById('b');"
        "m.put('7', 'old'); m.put('7', {name: 'Tea'}); m.put(d, 'June'); l.addElement(['a', 'b']);"
        "l.addElement(d); d.setDate(2); l.addElement(d); j.put('k', 1); l.addElement(j); l.addElement(a);");
    expectAll({
        {"m.get('7') + m.get(new Date('2024-06-01')) + m.get('2024-06-01 00:00:00')",
         "[object Object]JuneJune"},
        {"l.toString()", "a,b,2024-06-01 00:00:00,2024-06-02 00:00:00,{\"k\":\"1\"},"},
        {"l.indexOf(d) + l.indexOf(j) + l.indexOf(a) + l.indexOf(b) + l.indexOf(null)", "234-1-1"},
    });
}

TEST_F(Objects, surviveWhatIsMeantToHarm) {
    prepare(
        "var list = new ArrayList(), inner;"
        "for (var i = 0; i < 30000; i++) { inner = list; list = new ArrayList(); list.addElement(inner); }"
        "var x = new XMLDocument(); x.parseXmlText('<a/>'); var top = x.getRootElement(), leaf = top;"
        "for (var i = 0; i < 2000; i++) { var e = x.createElement('e'); leaf.appendChild(e); leaf = e; }"
        "var d = new DB(); function closing(text) { d.open('h.db'); return {toString() { d.close(); return "
        "text; }}; }");
    expectAll({{"list.contains(inner) + ' ' + list.contains(list)", "true false"},
               {"(list = inner = null)", "null"},
               {"(l = new ArrayList(), l.addElement('a'),"
                " l.setElementAt({toString() { l.clear(); return 'b' }}, 0), l.size())",
                "0"},
               {"top.getElementsByName('e').length", "512"},
               {"d.query(closing('select 1')).length", "1"},
               {"d.isTableExist(closing('t'))", "false"},
               {"d.transaction([closing('create table t(a)')])", "false"},
               {"typeof Date.UTC(2000, -2147483648, 1)", "number"}});
}

TEST_F(Objects, json) {
    prepare(
        "var j = new Json(); var ok = j.put('k', 1) && j.put('q', 'say \"hi\"\\n');"
        "var a = new JsonArray(); a.put(j); j.put('late', 1);"
        "var parsed = new Json(); parsed.parse('{\"a\":{\"b\":7},\"t\":\"x\\\\ny\"}'); var child = "
        "parsed.getchildObject('a');"
        "child.put('c', 8);"
        // As many servers write "größe" and "a/b".
        "var s = new Json(); s.parse('{\"gr\\\\u00f6\\\\u00dfe\":\"12\",\"a\\\\/b\":{\"c\":\"1\"}}');");
    expectAll({
        {"s.get('größe') + s.has('a/b') + s.has('a') + s.getchildObject('a/b').get('c')", "12truefalse1"},
        {"s.put('größe', '13') + s.get('größe') + s.toString().split(':').length", "true134"},
        {"ok + j.get('k') + j.has('k') + j.has('no')", "true1truefalse"},
        {"j.get('q') + JSON.parse(j.toString()).q", "say \"hi\"\nsay \"hi\"\n"},
        {"j.get('no') === ''", "true"},
        {"a.toString().indexOf('late')", "-1"},
        {"parsed.get('t') + child.get('b') + parsed.toString().indexOf('c')", "x\ny7-1"},
        {"parsed.getchildObject('no')", "null"},
        {"vantroJsonToString({a: [1, '\"']}) + vantroStringToJson('{\"a\": 7}').a + vantroStringToJson('no')",
         "{\"a\":[1,\"\\\"\"]}7undefined"},
        {"({a: [1, 'x']}).toSource()", "({a:[1, \"x\"]})"},
        {"a.put('no json')", "false"},
        {"new Json().parse('no json')", "false"},
    });
}

TEST_F(Objects, xml) {
    prepare(
        "var empty = new XMLDocument(); var d = new XMLDocument();"
        "d.parseXmlText('<a><b id=\"1\">one</b><c id=\"2\" x=\"y\"/></a>'); var root = d.getRootElement();"
        "var b = d.getElementById('1');");
    expectAll({
        {"empty.getRootElement() + ',' + empty.toXml() + ',' + empty.getElementsByName('a')",
         "null,undefined,null"},
        {"empty.rootElement.name + empty.rootElement.objName", "undefinedxmlelement"},
        {"b.parentNode.name + b.text + root.parentNode", "aonenull"},
        {"d.getElementsByName('no') + ',' + root.getElementsByName('no').length", "null,0"},
        {"d.getElementsByName('c')[0].attributes.length + b.getAttribute('no') + b[3]", "21"},
        {"(b.name = 'renamed', b.id = 9, d.toXml().indexOf('<renamed id=\"9\"') > 0)", "true"},
        // A tree that holds itself would never end.
        {"(b.appendChild(root), root.appendChild(root), d.toXml().length < 100)", "true"},
        {"(function() { try { b.setAttribute('x') } catch (e) { return e.message } })()",
         "Parameter count Error!"},
        {"(function() { try { new XMLElement().name } catch (e) { return e.message } })()",
         "Illegal operation on NativeObject xMLElement"},
        // An object of another class is no element.
        {"(root.appendChild(new HashMap()), root.removeChild(d), root.childNodes.length)", "2"},
        {"(function() { var e = d.createElement('n'), p = d.createElement('p'); p.appendChild(e);"
         "p.removeChild(e); p = null; return e.parentNode })()",
         "null"},
        {"(function() { var t = new XMLDocument(); t.parseXmlText('<r>a<s/>b</r>'); var r = t.rootElement,"
         "piece = r.childNodes[0]; r.setText('new'); return piece.parentNode })()",
         "null"},
    });
    // After some questions an index answers, until the tree changes.
    prepare(
        "function find(id, name) { for (var i = 0; i < 9; i++) var found = [t.getElementById(id), "
        "t.getElementsByName(name)]; return '' + (found[0] && found[0].text) + (found[1] ? found[1].length : "
        "0) }"
        "var t = new XMLDocument(); t.parseXmlText('<a><b id=\"1\">one</b><b id=\"2\">two</b></a>');"
        "var r = t.getRootElement(), two = t.getElementById('2');");
    expectAll({
        {"find('2', 'b') + find('3', 'c')", "two2null0"},
        {"(two.setText('new'), find('2', 'b'))", "new2"},
        {"(two.id = 3, find('2', 'b') + find('3', 'b'))", "null2new2"},
        {"(two.setAttribute('id', '1'), find('1', 'b'))", "one2"},
        {"(two.name = 'c', find('1', 'c'))", "one1"},
        {"(r.removeChild(t.getElementById('1')), find('1', 'b'))", "new0"},
        {"(two.removeAttribute('id'), find('1', 'c'))", "null1"},
        {"(r.appendChild(b), b.id = 1, find('1', 'renamed'))", "one1"},
        {"(b.childNodes[0].id = 'piece', find('piece', 'c'))", "one1"},
        {"(b.setText('gone'), find('piece', 'c'))", "null1"},
        {"(t.parseXmlText('<a><c id=\"1\">other</c></a>'), find('1', 'c'))", "other1"},
    });
    write("apps/demo@kest/a.xml", "<r><s/></r>");
    write("apps/demo@kest/half.xml", "<r><s/>");
    expectAll({
        {"empty.parseXmlFile('res:a.xml').name + empty.parseXmlFile('res:none.xml') + empty.getRootElement()",
         "rundefinednull"},
        {"empty.parseXmlFile('res:half.xml') + ',' + (empty.parseXmlText('<r><s/>'), empty.getRootElement())",
         "undefined,null"},
        {"(empty.appendRootElement(empty.createElement('n')), empty.rootElement.name)", "n"},
    });
    prepare("var kept = d.getElementById('2'); d = root = b = null;");
    JScript::collectGarbage();
    EXPECT_EQ(run("kept.parentNode.name"), "a");
}

TEST_F(Objects, date) {
    expectAll({
        {"new Date('2013-05-06 14:30:00')", "2013-05-06 14:30:00"},
        {"(function(d) { return [d.getFullYear(), d.getMonth(), d.getDate(), d.getHours(), d.getDay()] })"
         "(new Date('2013-05-06 14:30:00'))",
         "2013,4,6,14,1"},
        {"new Date('2013-05-06').toTimeString() + new Date('2013-5-16').getTime() % 1000", "00:00:000"},
        {"new Date(0).getFullYear() > 2000", "true"},
        {"new Date('2013-05-06T14:30:00')", "2013-05-06 14:30:00"},
        {"['2026-1-5', '2026/12/27', '27.12.2026', '27-12-2026', '2026.12.27 10.30.00']"
         ".filter(text => Math.abs(new Date(text).getTime() - Date.now()) > 500000)",
         ""},
        {"Date.UTC(2013, 1, 1) * 1000 == new Date('2013-01-01').getTime()", "true"},
        {"Date.parse('2013-05-06 14:30:00') == new Date('2013-05-06 14:30:00').getTime()", "true"},
        {"Date.parse('2013-05-06T12:30:00') == new Date('2013-05-06 12:30:00').getTime()", "true"},
        {"Date.parse('2013-xx-06')", "0"},
        {"new Date().getTimezoneOffset()", "480"},
        {"new Date('2013-05-06') < new Date('2014-05-06')", "false"},
    });
    const char* const setters[][2] = {
        {"setMonth(11)", "2013-12-06"},  {"setMonth(12)", "2013-12-06"},
        {"setMonth(-1)", "2013-01-06"},  {"setYear(2014, 13)", "2014-12-06"},
        {"setDate(32)", "2013-06-01"},   {"setDate(1, 2)", "2013-05-06"},
        {"setTime(0)", "1970-01-01"},    {"setTime(2840140800000)", "2060-01-01"},
        {"setMonth('x')", "2013-05-06"}, {"setHours(25)", "2013-05-07"},
    };
    for (const auto& [call, result] : setters) {
        EXPECT_EQ(run("(function(d) { d." + std::string(call) +
                      "; return d.toDateString() })(new Date('2013-05-06'))"),
                  result)
            << call;
    }
}

TEST_F(Objects, log) {
    write("vantroLog.txt", "");
    EXPECT_EQ(run("typeof log + typeof Log + typeof log"), "functionobjectobject");
    EXPECT_EQ(run("Log.i('tag', 5)"), "undefined");
    EXPECT_EQ(run("Log.i('only one')"), "failed");
    const std::string line = read("vantroLog.txt");
    EXPECT_NE(line.find("    [tag]    5\r\n"), std::string::npos) << line;
}

TEST_F(Objects, smallOnes) {
    prepare(
        "var p = new ParamerInfo(); p.key = 5; p.objName = 'x'; var s = new Sensor(); s.to = 'a'; s.attach = "
        "7;"
        "var c = new CacheInfo();");
    expectAll({
        {"typeof p.key + p.key + p.value + p.objName + p[1]", "string5paramerinfo5"},
        {"s.to + s.attach + s.show(1) + c.objName", "7undefinedcacheinfo"},
    });
}

TEST_F(Objects, documentAndElements) {
    load(
        "<div id='one' name='n' style='color:red'>text</div><div name='n'></div><p id='p'>x</p>"
        "<input type='PASSWORD' id='in'/><input type='number' id='no'/>");
    prepare("var e = document.getElementById('one');");
    expectAll({
        {"document === Document && document === window.document && self === window && window[1] === window",
         "true"},
        {"(document.title = 'New', document.title + window.name + window[2])", "NewNewNew"},
        {"document.url + document.className + document.objName", "undefinedDocumentdocument"},
        {"document.getElementById('missing') + ',' + document.getElementsByName('missing').length", "null,0"},
        {"document.getElementsByName('n').length + document.getElementsByTagName('div').length", "4"},
        {"document.getElementById('p') + ',' + document.getElementById('no')", "null,null"},
        {"document.getElementById('one') !== e", "true"},
        {"document.cache === document.Cache", "true"},
        {"e.style.color + e.style[3] + e.style.display + '|' + e.style.width", "redredblock|"},
        {"e.style === e.style && String(e.style)", "[object:style property of dom element]"},
        {"(e.style.fontSize = 14, e.style[4])", "14"},
        {"(e.setAttribute('color', 'blue'), e.setAttribute('size', 5), e.getAttribute('color') + "
         "e.hasAttribute('size'))",
         "bluefalse"},
        {"(e.removeAttribute('color'), e.hasAttribute('color'))", "false"},
        // Methods of one class do nothing on an object of another.
        {"(function() { try { e.getAttribute.call(new HashMap(), 'x') } catch (x) { return x.message } })()",
         "Illegal operation on NativeObject element"},
        {"(function(n) { for (var i in e.style) n++; return n })(0)", "61"},
    });
}

TEST_F(Objects, databases) {
    prepare(
        "var db = new DB(); var closed = db.createTable('t', []); var ok = db.open('a.db') &&"
        "db.createTable('t', ['id integer', null, 'name text', 'big integer']) &&"
        "db.insert('t', ['id', 'name', 'big'], [1, \"it's \\\"so\\\"\\n\", 9007199254740991]) &&"
        "db.insert('t', ['id', 'name'], [2, 'two']);");
    expectAll({
        {"closed + ',' + ok + db.isOpen() + new DB().query('select 1')", "false,truetrueundefined"},
        {"db.query('select * from t where id=1')[0].name + typeof db.query('select id from t')[0].id",
         "it's \"so\"\nstring"},
        {"db.query('select big from t where id=1')[0].big", "9007199254740991"},
        {"db.query('select 3.14159 as x')[0].x + db.query('no sql').length", "3.10"},
        {"db.getTableCols('t').join() + db.isTableExist('t') + db.isTableExist('u')", "id,name,bigtruefalse"},
        {"db.query(\"select json_extract(j, '$') from (select '1' as j union all select 'no')\").length",
         "1"},
        {"db.addCol('t', 'c', 'text', 'default 0') + db.query('select c from t')[0].c", "true0"},
        // A condition without its value must not become "every row".
        {"db.update('t', ['name'], ['x'], ['id'], []) + ',' + db.deleteData('t', ['id'], [])", "false,false"},
        {"[db.update('t', ['name'], ['x'], [], ['two']), db.deleteData('t', [], ['two'])]", "false,false"},
        {"db.update('t', ['name'], ['two', 2], ['id'], [2, 'left over'])", "true"},
        {"db.update('t', ['name'], ['x'], ['id', 'name'], [2, 'two']) && db.query(\"select * from t where "
         "name='x'\").length",
         "1"},
        {"[db.update('t', ['big=id+40'], [], ['id'], [2]), db.query('select big from t where id=2')[0].big,"
         "db.update('t', ['name', 'big=big+1'], ['two'], ['id', 'big>40'], [2]), "
         "db.deleteData('t', ['id>5'], []), db.query('select big from t where id=2')[0].big]",
         "true,42,true,true,43"},
        {"db.transaction([\"insert into t(id) values(3)\", 'no sql']) + '' + db.query('select * from t where "
         "id=3').length",
         "false0"},
        {"db.transaction([\"insert into t(id) values(3)\"]) + '' + db.executes([]) + db.query('select * from "
         "t').length",
         "truefalse3"},
        {"[db.deleteData('t', 'id', '2'), db.deleteData('t', undefined, []), db.deleteData('t', {id: 2}, []),"
         "db.update('t', ['name'], ['x'], 'id', '2')]",
         "false,false,false,false"},
        // A long list that the client gave, and that the script has emptied.
        {"(m = new HashMap(), Array.from({length: 20}, (_, i) => m.put(i, i)), k = m.keys(), k.length = 0,"
         " db.deleteData('t', k, []) + '' + db.query('select * from t').length)",
         "true0"},
        {"db.deleteData('t', [], []) + '' + db.query('select * from t').length", "true0"},
        {"db.open('b.db', 'res:db') + ',' + new File('res:db/b.db').exists()", "true,true"},
        {"(none = new File(''), none.exists() + ',' + none.length())", "false,0"},
        {"(Till = class extends DB { count = 2; query(sql) { return super.query(sql)[0].n * this.count } }, "
         "till = new Till(), [till.open('a.db'), till.query('select 4 n'), till instanceof DB])",
         "true,8,true"},
        {"db.open('sys:../../../../out.db') + ',' + db.isOpen()", "false,false"},
        {"db.open('res:/') + ',' + db.isOpen() + db.query('select 1')", "false,falseundefined"},  // a folder
    });
    prepare(
        "var d = new DataBase(); var before = d.db_executeUpdate('select 1');"
        "var opened = d.db_open('k.db', 'TRUE', '', 'secret') && d.db_executeUpdate('create table t(a)');"
        "d.db_close();");
    expectAll({
        {"before + ',' + opened + new DataBase().db_open('none.db', 'false')", "false,truefalse"},
        {"[new DataBase().db_open('p.db', true), new DataBase().db_open('p.db', true, null, null)]",
         "true,true"},
        {"new DataBase().db_open('n.db', true, '', null) + ',' + new DataBase().db_open('n.db', 'false')",
         "false,false"},
        {"new DataBase().db_open('k.db', 'true', '', 'wrong') + ',' + new DB().open('k.db')", "false,false"},
        {"(d.db_open('k.db', true, '', 'secret'), JSON.stringify(d.db_executeQuery('select 1 as a')))",
         "[[\"a\"],[\"1\"]]"},
        {"d.db_isTableExist('t') + ',' + d.db_executeQuery('no sql').length", "true,0"},
        {"(d.db_beginTransaction(), d.db_executeUpdate('insert into t values(7)'), d.db_commitTransaction())",
         "true"},
        // Without a new key the file is a plain one.
        {"(d.db_rekey(undefined), d.db_rekey(null), d.db_close(), new DB().open('k.db')) + '' + "
         "d.db_open('k.db', true, '', 'secret')",
         "falsetrue"},
        {"(d.db_rekey(), d.db_close(), db.open('k.db') && db.query('select a from t')[0].a)", "7"},
    });
}

TEST_F(Objects, databasesThatNobodyKeepsLeaveFilesToOpen) {
    const auto openFiles = [] { return NSFileManager::contentsOfFolder("/proc/self/fd")->size(); };
    for (int timer = 0; timer < 200; ++timer) {
        prepare("new DB().open('a.db'); new DataBase().db_open('b.db', true);");
        RunLoop::main().runTurn();
    }
    EXPECT_LT(openFiles(), 200u);
    // Not even before the script ends.
    rlimit files;
    getrlimit(RLIMIT_NOFILE, &files);
    const rlimit few{openFiles() + 250, files.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    expectAll({
        {"Array.from({length: 700}, (_, i) => { var db = new DB(); return db.open('a.db') && "
         "db.execute(i ? `insert into t values(${i})` : 'create table t(a)') }).indexOf(false)",
         "-1"},
        {"Array.from({length: 300}, () => new DataBase().db_open('b.db', true)).indexOf(false)", "-1"},
    });
    setrlimit(RLIMIT_NOFILE, &files);
    prepare("for (var i = 0; i < 700; ++i) new DB().open('a.db');");
    RunLoop::main().runTurn();
    EXPECT_LT(openFiles(), 200u);
}

TEST_F(Objects, caches) {
    prepare(
        "var c = document.cache; c.setCache(\"k'1\", \"it's\"); c.setCache('Key2', 1); c.setCache('Key2', 5);"
        "localCache.set('n', 5); localCache.setArray('a', [1, 'x\"y', null, 'back\\\\slash']);"
        "localCache.setArray('e', []); localCache.setArray('evil', \"alert(1)\", 1);");
    expectAll({
        {"c.getCache(\"k'1\") + c.getCache('Key2') + c.getCache('no') + c.getCache('')", "it's5undefined"},
        {"c.getCaches('KEY')[0].key + c.getCaches('').length + c.getCache('Key2')", "Key225"},
        {"c.remove() + ',' + c.remove('no') + c.clear() + c.getCaches('').length", "false,truetrue0"},
        {"localCache.get('n') + localCache.get('no') + localCache.set('only')", "5nullfalse"},
        {"JSON.stringify(localCache.getArray('a'))", "[\"1\",\"x\\\"y\",\"null\",\"back\\\\slash\"]"},
        {"localCache.getArray('e').length + ',' + localCache.getArray('evil')", "0,null"},
        {"localCache.remove('n') + ',' + localCache.remove('n') + localCache.removeArray('a', 1)",
         "true,falsetrue"},
    });
}

TEST_F(Objects, cachesForgetOnAFullDiskToo) {
    // One that forgets a single value takes no others along, and tells that it couldn't.
    for (const auto& [forgetting, forgets] :
         {std::pair("document.cache.remove('token')", false), {"document.cache.clear()", true}}) {
        load("");
        prepare("document.cache.setCache('token', 'Ann'); document.cache.setCache('k', 1)");
        const JRef<JSCacheValue*> pageBehind = new JSCacheValue(nullptr);
        ASSERT_TRUE(pageBehind->database.execScalar(newString("select count(*) from cacheData")));
        DataBase other;  // whose lock passes
        ASSERT_TRUE(other.open(newString("cacheData.db"), false) && other.executeUpdate("begin immediate"));
        EXPECT_EQ(run(forgetting), "false");
        other.close();
        EXPECT_EQ(run("document.cache.getCaches('').length"), "2");
        {
            const FullDisk full;
            EXPECT_EQ(run(forgetting), forgets ? "true" : "false");
            EXPECT_NE(pageBehind->database.execScalar(newString("select count(*) from cacheData")), forgets);
        }
        load("");
        EXPECT_EQ(run("document.cache.getCaches('').length"), forgets ? "0" : "2") << forgetting;
    }
}

TEST_F(Objects, files) {
    write("data/dir/a.txt", "text");
    write("data/dir/sub/b.png", "x");
    prepare(
        "var db = new DB(), f = new File('sys:data/new/n.TXT'); var made = f.createFile(); var dir = new "
        "File('sys:data/dir', true);");
    expectAll({
        {"made + ',' + f.createFile() + f.length() + f.getFileName()", "true,false3n.TXT"},
        {"new File('sys:b.png?v=2').getFileName() + ',' + new File('sys:data/new/q? 1').createFile() +"
         "new File('sys:data/new/q? 1').getFileName()",
         "b.png,trueq? 1"},
        {"[dir.isFolder(), dir.list().length, dir.list('txt$').length, dir.listFiles('sub')[0].isFolder()]",
         "true,2,1,true"},
        {"dir.copyTo('sys:data/copy') + ',' + new File('sys:data/copy/sub/b.png').exists()", "true,true"},
        {"f.renameTo('sys:data/new/m.txt') + f.getFilePath().split('/').pop() + f.exists()", "truem.txttrue"},
        {"f.getModifiedDate().getFullYear() > 2000 && new File('sys:none').getModifiedDate() === null",
         "true"},
        {"new File(f.getFilePath(), true).copyTo('sys:data/folder')", "false"},
        {"[db.open('x.db', 'sys:data/closed'), db.createTable('t', ['a']), db.close(), "
         "new File('sys:data/closed', true).copyTo('sys:data/saved')]",
         "true,true,true,true"},
        {"f.copyTo('sys:data/far/off/a.txt') + ',' + f.renameTo('sys:data/away/b.txt')", "true,true"},
        {"f.deleteFile() + ',' + f.deleteFile()", "true,false"},
        {"new File('sys:data/x/y', true).mkdirs() + ',' + dir.mkdirs()", "true,false"},
        // Nothing outside the storage root, and never the root itself.
        {"new File('sys:data/../../../../etc/hosts').exists() + ',' + new File('file:/etc/hosts').exists()",
         "false,false"},
        {"new File('sys:', true).deleteFile() + ',' + new File('sys:data/..', true).deleteFile()",
         "false,false"},
    });
    {
        const NoOpenFiles none;
        EXPECT_EQ(run("dir.copyTo('sys:data/empty')"), "false");
    }
    // Without a name it is the folder of the page.
    page->pageFolder = newString(file("data/dir/"));
    for (const std::string name : {"''", "'/'", "'./'"})
        EXPECT_EQ(run("new File(" + name + ", true).deleteFile() + ',' + new File(" + name +
                      ").renameTo('sys:moved')"),
                  "false,false")
            << name;
    EXPECT_EQ(read("data/dir/a.txt"), "text");
    // Two files that lack their new name: the second would replace the first.
    write("data/dir/b.txt", "more");
    EXPECT_EQ(run("[new File('a.txt').renameTo(undefined), new File('b.txt').renameTo([][0]), "
                  "new File('b.txt').renameTo(null), new File('b.txt').copyTo(undefined)]"),
              "false,false,false,false");
    EXPECT_EQ(read("data/dir/a.txt") + read("data/dir/b.txt"), "textmore");

    write("data/download/got.txt", "x");
    EXPECT_EQ(run("db.open('x.db', 'sys:data/download') && db.createTable('t', ['a'])"), "true");
    EXPECT_TRUE(NSFileManager::fileExistsAtPath(file("data/download/x.db-wal")));
    DownLoadManager::releaseInstance();
    ASSERT_EQ(DownLoadManager::getInstance()->downloaded().length(), 2);
    EXPECT_EQ(run("new File('sys:data/download/got.txt').deleteFile()"), "true");
    EXPECT_EQ(DownLoadManager::getInstance()->downloaded().length(), 1);
    DownLoadManager::releaseInstance();
}

TEST_F(Objects, requests) {
    prepare(
        "function done() {}; var a = new Ajax({url: 'u', timeout: 'x', successFunction: 'done', "
        "isShowProgress: 'TRUE'});"
        "a.setStringData('s', 1); a.setArrayData('l', [1, 'b']); var x = new XMLHttpRequest();");
    expectAll({
        {"a.objName + a.status + a.getStringData('s') + a.getStringData('no') + a.getArrayData('l') + "
         "a.getArrayData()",
         "vantroajax-111,b"},
        {"a.responseToFile('sys:data/r.txt') + ',' + a.responseToXml()", "false,null"},
        {"(a.responseText = '<r><row/>', a.responseToXml())", "null"},  // half of the rows
        {"(a.responseText = '<r a=\"1\"/>', a.responseToXml().rootElement.getAttribute('a'))", "1"},
        {"a.responseToFile('sys:data/r.txt') + '' + new Ajax('no options').send()", "trueundefined"},
        {"(a.successFunction = done, a.successFunction === done && a[3] === done) + '' + a[4]",
         "trueundefined"},
        {"new DirectAjax(null).status + new DirectAjax({}).objName + new DirectFormSubmit({}).status",
         "undefineddirectajax-1"},
        {"[x.readyState, x.status, x.responseText, x.responseXML, x.statusText, x.isShowProgress]",
         "0,0,,,,false"},
        {"(x.isShowProgress = 'FALSE', x.isShowProgress) + ',' + (x.isShowProgress = 0, x.isShowProgress)",
         "false,true"},
    });
    EXPECT_EQ(read("data/r.txt"), "<r a=\"1\"/>");
}
