// What every field owes its page: each kind of field against each promise. A new kind of field fails here
// until it has its row.
#include <fnmatch.h>

#include <set>

#include "conn/DirectFormSubmitInfo.h"
#include "html/ViewFactory.h"
#include "html/ViewTable.h"
#include "html/view/capture/CapturePage.h"
#include "html/view/form/ButtonView.h"
#include "html/view/form/Field.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "os/db/DataBase.h"
#include "os/global/Global.h"
#include "os/net/OaSetInfo.h"
#include "platform/device/NSFileManager.h"
#include "support/NoOpenFiles.h"
#include "view/cache/CacheManager.h"
#include "view/cache/DatabaseManager.h"

namespace {

/// Which promises a kind of field doesn't make; each stands in the list of tags for authors.
enum Exception : unsigned {
    NotKept = 1,      // no draft holds a password
    NeverLocked = 2,  // nobody touches it, or its component says what a touch does
    NoValue = 4,      // scripts ask for it otherwise, or not at all
};

class Fields : public CapturePage {
  protected:
    struct Kind {
        const char* tag;
        const char* type;
        /// Behind the tag's name, with "@" for id, name and what tells of a change; with a "%" for its lock,
        /// if that stands elsewhere.
        std::string markup;
        /// As a user does. Of a locked field some of the steps lead nowhere.
        std::function<void(Fields&)> fill;
        const char* sent;    // by the form, when it has been filled; a "*" stands for anything
        const char* before;  // likewise, as the markup says
        const char* told;    // to the page, once
        unsigned exceptions = 0;
    };
    static std::vector<Kind> kinds();

    void showKind(const Kind& kind, const std::string& attributes = "") {
        std::string markup = kind.markup;
        if (markup.find('%') == markup.npos) markup.insert(markup.find('@') + 1, " %");
        markup.replace(markup.find('%'), 1, attributes);
        markup.replace(
            markup.find('@'), 1,
            "id='f' name='n' onchange=\"hear('change')\" onclick=\"hear('click')\" savedcallback='hear'");
        write("data/docs/notes.txt", "notes");
        if (!std::exchange(isRunning_, true)) {
            showForm("");
            feed("microphone", "440");
        }
        // Another page each time, as on another day.
        install(App,
                {{"index",
                  "<html><head><title show='false'/><script>var heard = [];"
                  "function hear(what) { heard.push(what) }"
                  "function leave() {} function comeBack() {}"
                  "function $(id) { return document.getElementById(id) }</script></head>"
                  "<body style='padding:0' onstop='leave()' onstart='comeBack()'><form id='form'>" +
                      markup +
                      "</form><input type='button' value='Next' style='margin-top:50'/>"
                      "<toggle id='own' bindid='f' selected='true'/>"
                      "<toggle id='around' bindid='form' selected='true'/>" +
                      "</body></html>"}},
                "<access land='true'/>");
        open(App, "index");
        wait();
        if (std::string(kind.tag) == "list")
            script(
                "var rows = $('f').getDataProvider(); for (var i = 0; i < 3; i++) rows.appendItemObj("
                "{listitem: {listid: i}, box: {name: 'n', value: i}}); rows.refreshData()");
        wait();
    }

    void tapIfShown(const std::string& text) {
        settle();
        if (shows(text) || texts().find(text) != std::string::npos) tap(text);
        settle();
    }
    static void type(Fields& page) {
        page.tapAt(40, 20);
        Display::main().typeText("ab");
        page.wait(100);
        page.tapIfShown("Next");
    }
    static void tapBox(Fields& page) { page.tapAt(16, 16); }
    static void record(Fields& page) {
        page.tapAt(300, 20);
        page.wait();
        for (const char* step : {"Record", "Stop", "Choose", "OK"}) page.tapIfShown(step);
    }
    void stroke(int y) {
        touch("down", 40, y);
        touch("move", 160, y);
        touch("move", 280, y);
        touch("up", 280, y);
        wait(1100);
    }

    /// What the form sends: files by their names and sizes, wherever they lie, and their descriptions.
    static std::string contents() {
        std::string all;
        const JRef<ArrayList*> fields = view<FormView>("form").getSubmitData();
        for (int i = 0; i < fields->length(); ++i) {
            const auto& field = *fields->at<DirectFormSubmitInfo*>(i);
            std::string value = cText(field.value);
            if (field.type == DirectFormSubmitInfo::File) {
                value = value.substr(value.find('/'));
                value = value.substr(value.rfind('.')) +
                        std::to_string(NSFileManager::fileSize(value).value_or(0));
            }
            all += (all.empty() ? "" : " ") + field.name->str() + "=" + value;
        }
        return all;
    }

    /// The page's pixels.
    static std::vector<unsigned> screen() {
        screenTexts();
        const auto picture = Display::main().picture();
        std::vector<unsigned> pixels;
        for (int y = Top; y < picture->pixelHeight(); ++y)
            for (int x = 0; x < picture->pixelWidth(); ++x) pixels.push_back(picture->pixelAt(x, y));
        return pixels;
    }

    /// What the form sends for the field, and what scripts read there.
    void expectOneValue() {
        const JRef<ArrayList*> fields = view<FormView>("form").getSubmitData();
        if (fields->isEmpty()) return;
        const auto& field = *fields->at<DirectFormSubmitInfo*>(0);
        const std::string value = cText(field.value);
        EXPECT_EQ(replaced(script("$('f').value"), "sys:", root() + "/"),
                  field.type == DirectFormSubmitInfo::File ? value.substr(value.find('/')) : value);
    }
    /// All that the user can have changed.
    static std::string state() {
        const std::optional<KeptValue> kept = view<Field>("f").getCacheValue();
        std::string all = kept ? kept->text : "";
        for (const auto& more : {kept.value_or(KeptValue()).files, kept.value_or(KeptValue()).details})
            for (const std::string& one : more) all += "|" + one;
        return all;
    }

  private:
    bool isRunning_ = false;
};

std::vector<Fields::Kind> Fields::kinds() {
    const char* const line = "style='width:320;height:40'";
    const auto row = [&](const std::string& attributes) { return attributes + " @ " + line + "/>"; };
    return {
        {"input", "text", row("<input type='text'"), type, "n=ab", "n=", "change"},
        {"input", "password", row("<input type='password'"), type, "n=ab", "n=", "change", NotKept},
        {"input", "autocompletetext", row("<input type='autocompletetext'"), type, "n=ab", "n=", "change"},
        {"textarea", "", row("<textarea"), type, "n=ab", "n=", "change"},
        {"eselect", "", "<eselect @><option>A</option></eselect>", type, "n=ab", "n=", ""},
        {"input", "decode", row("<input type='decode' isneededit='true'"), type, "n=ab", "n=", ""},
        {"input", "hidden", row("<input type='hidden'"),
         [](Fields& page) { page.script("$('f').value = 'ab'"); }, "n=ab", "n=", "", NeverLocked},
        {"input", "checkbox", row("<input type='checkbox' value='1'"), tapBox, "n=1", "", "click"},
        {"input", "radio", row("<input type='radio' value='1'"), tapBox, "n=1", "", "change click"},
        {"switch", "", row("<switch value='1'"), tapBox, "n=1", "", "click"},
        {"item", "", row("<item checkbox='true' value='1'"), tapBox, "n=1", "", "", NoValue},
        {"listitem", "oneline", row("<listitem type='oneline' checkbox='true' value='1'"), tapBox, "n=1", "",
         ""},
        {"listitem", "twoline", row("<listitem type='twoline' checkbox='true' value='1'"), tapBox, "n=1", "",
         ""},
        {"list", "",
         "<list @ style='height:120'><div data-role='listitem' style='height:40'><input type='checkbox' "
         "id='box' %/></div></list>",
         [](Fields& page) { page.tapAt(16, 56); }, "n=1", "", "", NoValue},
        {"tree", "", "<tree @ checkbox='true'><item caption='A' value='1'/></tree>",
         [](Fields& page) { page.tapAt(88, 72); }, "n=1", "n=", "", NoValue},
        {"select", "", "<select @><option value='1'>A</option><option value='2'>B</option></select>",
         [](Fields& page) {
             page.tapAt(40, 20);
             page.tapIfShown("B");
         },
         "n=2", "n=1", "change"},
        {"object", "date", row("<object type='date'"),
         [](Fields& page) {
             page.tapAt(40, 20);
             page.tapIfShown("OK");
         },
         "n=2014-03-01", "n=", "change"},
        {"object", "time", row("<object type='time'"),
         [](Fields& page) {
             page.tapAt(40, 20);
             page.tapIfShown("OK");
         },
         "n=14:??", "n=", "change"},
        {"slider", "", "<slider @ isshowtoast='false' maxvalue='10' step='1'/>",
         [](Fields& page) { page.drag(12, 14, 319, 14); }, "n=10", "n=0.0", "change"},
        {"input", "file", row("<input type='file' defaultpath='sys:data/docs'"),
         [](Fields& page) {
             page.tapAt(300, 20);
             page.tapIfShown("notes.txt");
         },
         "n=.txt5", "", "*notes.txt"},
        {"input", "camera", row("<input type='camera'"),
         [](Fields& page) {
             page.tapAt(300, 20);
             page.tapIfShown("Take photo");
         },
         "n=.jpeg*", "", "*.jpeg"},
        {"input", "camera", row("<input type='camera' mode='video'"),
         [](Fields& page) {
             page.tapAt(300, 20);
             for (const char* step : {"Record", "Stop"}) page.tapIfShown(step);
         },
         "n=.MOV*", "", "*.MOV"},
        {"input", "record", row("<input type='record'"), record, "n=.mp4*", "", ""},
        {"record", "", row("<record"), record, "n=.mp4*", "", "", NoValue},
        {"handsign", "", "<handsign @/>",
         [](Fields& page) {
             page.tapAt(100, 50);
             page.stroke(216);
             page.tapAt(280, 360);
         },
         "n=.png*", "", "*.png", NoValue},
        {"handwriting", "", "<handwriting @/>",
         [](Fields& page) {
             page.tapAt(100, 50);
             page.wait();
             page.stroke(230);
             page.tapIfShown("OK");
         },
         "n=.png*", "", "*.png", NoValue},
        {"photoupload", "", "<photoupload @ style='height:200'/>",
         [](Fields& page) {
             page.script("$('f').openCameraUpload(false)");
             page.wait();
             page.tapAt(160, 412);
             page.tapIfShown("Done");
             page.script("$('f').setDescribe(0, 'x')");
         },
         "n=.jpg*", "", "", NoValue},
        {"nativecomponent", "", row("<nativecomponent factoryname='sample' type='counter'"),
         [](Fields& page) { page.tapAt(40, 20); }, "n=1", "n=", "change", NeverLocked},
    };
}

TEST_F(Fields, EachKeepsItsPromises) {
    for (const Kind& kind : kinds()) {
        SCOPED_TRACE(std::string(kind.tag) + " " + kind.type);
        showKind(kind);
        EXPECT_EQ(contents(), kind.before);
        if (!(kind.exceptions & NoValue)) expectOneValue();
        heard();
        kind.fill(*this);
        if (!(kind.exceptions & NoValue)) expectOneValue();
        const std::string filled = contents(), told = heard();
        EXPECT_EQ(fnmatch(kind.sent, filled.c_str(), 0), 0) << filled;
        EXPECT_EQ(fnmatch(kind.told, told.c_str(), 0), 0) << told;

        for (const std::string toggle : {"own", "around"}) {
            const auto seen = screen();
            const std::string kept = state();
            for (const char* selected : {"false", "true"}) {
                script("$('" + toggle + "').selected = " + selected);
                settle();
            }
            EXPECT_EQ(contents() + state(), filled + kept) << toggle;
            EXPECT_TRUE(screen() == seen) << toggle;
        }

        EXPECT_EQ(script("savePageData('draft')"), "true");
        script("$('form').reset()");
        EXPECT_EQ(contents(), kind.before);
        auto* const field = dynamic_cast<Field*>(&view("f"));
        const std::optional<KeptValue> left = field ? field->getCacheValue() : std::nullopt;
        EXPECT_TRUE(!left || left->files.empty()) << "the next draft would begin with it";
        showKind(kind);
        {
            const NoOpenFiles none;
            script("loadPageData('draft')");
        }
        script("savePageData('draft')");
        NSFileManager::removeItem(file("data/tmp"));
        showKind(kind);
        EXPECT_EQ(script("loadPageData('draft')"), kind.exceptions & NotKept ? "false" : "true");
        EXPECT_EQ(contents(), kind.exceptions & NotKept ? kind.before : filled);
        EXPECT_EQ(heard(), "");
        script("removePageData('draft')");
        if (kind.exceptions & NeverLocked) continue;

        for (const std::string lock : {"readonly", "disabled"}) {
            showKind(kind, lock + "='true'");
            const std::string before = state();
            kind.fill(*this);
            EXPECT_EQ(state(), before) << lock;
            auto& field = view("f");
            lock == "disabled" ? field.setDisabled(false) : void(field.readonly = false);
            EXPECT_EQ(contents(), kind.before) << lock;
        }
    }
}

// The file chooser is a page, and a message's page may come over the camera: the draft is older than the
// result.
TEST_F(Fields, InARowKeepWhatTheUserBringsWhileThePageLoadsItsDraft) {
    const std::set<std::string> opening = {"select", "object",   "file",        "camera",
                                           "record", "handsign", "handwriting", "photoupload"};
    const auto inRow = [] {
        const std::vector<View*> found = activePage()->viewsById.views(newString("f"));
        const KeptValue kept = *dynamic_cast<Field&>(*found.back()).getCacheValue();
        return kept.text + ", files: " + std::to_string(kept.files.size());
    };
    for (Kind kind : kinds()) {
        if (!opening.contains(kind.tag) && !opening.contains(kind.type)) continue;
        SCOPED_TRACE(std::string(kind.tag) + " " + kind.type);
        kind.markup =
            "<list id='l' style='height:400'><div data-role='listitem'>" + kind.markup + "</div></list>";
        showKind(kind);
        script(
            "var rows = $('l').getDataProvider();"
            "rows.appendItemObj({listitem: {listid: 1}}); rows.refreshData();"
            "leave = function () { savePageData('draft') };"
            "comeBack = function () { loadPageData('draft') };"
            "for (var i = 1; i < 50; i++) setTimeout(function () { leave(); comeBack() }, 100 * i)");
        wait();
        const std::string before = inRow();
        kind.fill(*this);
        EXPECT_NE(inRow(), before);
        script("removePageData('draft')");
    }
}

// The server's answer may be late, and the user has opened the field before.
TEST_F(Fields, LoseNeitherTheRecordThatComesUnderTheirScreenNorWhatIsMadeThere) {
    const auto files = [] {
        std::string all;
        const KeptValue kept = *view<Field>("f").getCacheValue();
        for (const std::string& path : kept.files)
            all += path.substr(path.rfind('/') + 1) + std::to_string(*NSFileManager::fileSize(path)) + " ";
        return all;
    };
    const std::set<std::string> capturing = {"camera", "record", "handsign", "handwriting", "photoupload"};
    for (const Kind& kind : kinds()) {
        for (const std::string load : {"loadPageData('record')", "own.load(folder)"}) {
            if (!capturing.contains(kind.tag) && !capturing.contains(kind.type)) continue;
            SCOPED_TRACE(std::string(kind.tag) + " " + kind.type + " " + load);
            showKind(kind);
            script("var own = $('f') || {}");
            if (load.starts_with("own") && script("typeof own.load") != "function") continue;
            kind.fill(*this);
            const std::string record = files();
            script(
                "savePageData('record'); var folder = own.foldername; $('form').reset();"
                "setTimeout(function () { " +
                load + " }, 600)");
            kind.fill(*this);
            const std::string now = files();
            EXPECT_FALSE(record.starts_with(now)) << "what the user has made is missing";
            script("$('form').reset();" + load);
            EXPECT_TRUE(files().starts_with(record)) << files();
        }
    }
}

// The user has opened it for the last record, and confirms it over the next one.
TEST_F(Fields, TakeOnlyWhatIsNewFromAScreenUnderWhichAnotherRecordComes) {
    // What is new on the handwriting screen stands in one text with the rest.
    const std::set<std::string> growing = {"record", "handsign", "photoupload"};
    const std::set<std::string> others = {"text", "textarea", "eselect",    "decode",
                                          "date", "time",     "handwriting"};
    const auto value = [] {
        std::string all = contents();
        const KeptValue kept = *view<Field>("f").getCacheValue();
        for (const std::string& path : kept.files) all += NSFileManager::readFile(path).view();
        return contents() + " " + std::to_string(std::hash<std::string>()(all));
    };
    for (const Kind& kind : kinds()) {
        const std::string tag = kind.tag, type = kind.type;
        const bool grows = growing.contains(tag) || growing.contains(type);
        if (!grows && !others.contains(tag) && !others.contains(type)) continue;
        SCOPED_TRACE(tag + " " + type);
        showKind(kind);
        const std::string empty = value();
        feed("microphone", "440");
        kind.fill(*this);
        const std::string last = value();
        script("savePageData('last'); $('form').reset(); var own = $('f') || {}; own.penSize = 9");
        feed("microphone", "880");
        for (int i = 0; i < 2; ++i) kind.fill(*this);
        if (type == "date") script("own.value = '2013-05-06'");
        if (type == "time") script("own.value = '07:08'");
        script("savePageData('next')");
        const std::string next = value();
        for (const auto& [come, left] :
             {std::pair("$('form').reset()", empty), {"loadPageData('next')", next}}) {
            script("$('form').reset(); loadPageData('last'); setTimeout(function () { " + std::string(come) +
                   " }, 1000)");
            EXPECT_EQ(value(), last);
            tag == "photoupload" ? void(script("own.openCameraUpload(false)")) : tapAt(100, 20);
            wait(2000);
            for (const char* step : {"OK", "Done", "Next"}) tapIfShown(step);
            if (tag == "handsign") tapAt(280, 360);
            settle();
            EXPECT_EQ(value(), left) << come;
        }
        if (!grows) continue;
        script("own.penSize = 2; setTimeout(function () { $('form').reset() }, 600)");
        feed("microphone", "440");
        kind.fill(*this);
        EXPECT_EQ(value(), last);
    }
}

TEST_F(Fields, NoneIsMissing) {
    std::set<std::string> known;
    for (const Kind& kind : kinds()) known.insert(std::string(kind.tag) + " " + kind.type);
    showForm("");
    for (const ViewTable& table : allViewTables()) {
        for (const ViewRow& row : table) {
            const std::string name =
                HtmlConst::tagName(_HTMLID(row.tag))->str() + " " + (row.type ? row.type : "");
            const JRef<Element*> element = new Element(activePage()->getDocument(), nullptr, 0, 0);
            element->tagId = int16_t(row.tag);
            element->attributes->setAttribute(AttrName, newString("n"));
            element->attributes->setAttribute(AttrValue, newString("v"));
            const JRef<View*> view = row.make(element.get());
            const bool isButton = dynamic_cast<ButtonView*>(view.get()) || name == "input skim";
            const bool isField = dynamic_cast<Field*>(view.get()) || row.tag == TagInput;
            EXPECT_EQ(isField && !isButton, known.contains(name)) << name;
        }
    }
}

class Drafts : public CapturePage {
  protected:
    static constexpr char Head[] =
        "<html><head><title show='false'/><script>function $(id) { return document.getElementById(id) }"
        "function box(i) { return document.getElementsByName('b')[i] }</script></head>";
    /// Opens a page anew, as on another day.
    void visit(const std::string& app, const std::string& body, const std::string& part = "<body/>") {
        install(app, {{"index", Head + body + "</html>"}, {"part", "<html>" + part + "</html>"}});
        open(app, "index");
        wait();
    }
    static std::string ownFiles() {
        std::string all;
        for (const std::string& name :
             NSFileManager::contentsOfFolder(file("data/drafts")).value_or(std::vector<std::string>()))
            all += name + " ";
        return all;
    }
};

TEST_F(Drafts, KnowTheirFieldsWhateverBecomesOfThePage) {
    showForm("");
    const struct {
        const char *before, *fill, *after, *late, *found;
    } cases[] = {
        {"<input name='n'/><input name='n'/>", "document.getElementsByName('n')[1].value = 'x'",
         "<input name='n'/><input name='n'/>", "", "document.getElementsByName('n').map(n => n.value)"},
        {"<input name='n'/><textarea name='n'/><input type='hidden' name='n'/>",
         "document.getElementsByName('n')[1].value = 'x'",
         "<input name='n'/><textarea name='n'/><input type='hidden' name='n'/>", "",
         "document.getElementsByName('n').map(n => n.value).slice(0, 2)"},
        {"<input type='checkbox' name='b' value='1'/><input type='checkbox' name='b' value='2'/>",
         "box(1).checked = true",
         "<input type='checkbox' name='b' value='2'/><input type='checkbox' name='b' value='1'/>", "",
         "['', box(0).checked && !box(1).checked && 'x']"},
        {"<input name='n'/><input name='n'/><input type='checkbox' name='n' value='2'/>",
         "document.getElementsByName('n')[1].value = 'x'",
         "<input name='n'/><input name='n'/><input type='checkbox' name='n' value='2'/>", "",
         "['', document.getElementsByName('n')[1].value]"},
        {"<select id='s'><option value='car'>C</option><option value='x'>H</option></select>",
         "$('s').value = 'x'",
         "<select id='s'><option value='bus'>B</option><option value='car'>C</option><option "
         "value='x'>House</option></select>",
         "", "['', $('s').value]"},
        {"<select id='s'><option value='car'>C</option><option value='x'>H</option></select>",
         "$('s').value = 'x'", "<select id='s'/>",
         "$('s').innerHTML = \"<option value='car'>C</option><option value='x'>H</option>\"",
         "['', $('s').value]"},
        {"<select id='s'><option>C</option><option value='x'>H</option></select>", "$('s').value = 'x'",
         "<select id='s'><option>Wait</option></select>",
         "for (var wait = 0; wait != 2; wait++) {"
         "  savePageData('k'); $('s').selectedIndex = 0; loadPageData('k');"
         "  $('s').innerHTML = '<option>Wait longer</option>'; }"
         "savePageData('k'); $('s').selectedIndex = 0; loadPageData('k');"
         "$('s').innerHTML = \"<option>C</option><option value='x'>H</option>\"",
         "['', $('s').value]"},
        {"<select id='s'><option>C</option><option value='gone'>H</option></select>", "$('s').value = 'gone'",
         "<select id='s'><option>C</option></select>",
         "var own = new Option(); own.value = 'x'; own.selected = true; $('s').add(own);"
         "savePageData('k'); $('s').selectedIndex = 0; loadPageData('k')",
         "['', $('s').value]"},
        // There was nothing to choose yet, and so the first one is, which the next draft knows.
        {"<select id='s'/>", "", "<select id='s'/>",
         "$('s').innerHTML = \"<option></option><option value='x' selected='true'>H</option>\"",
         "['', $('s').value]"},
        {"<select id='s'/>", "", "<select id='s'/>",
         "$('s').innerHTML = \"<option value='x'>H</option>\"; savePageData('k');"
         "$('s').innerHTML = \"<option value='car'>C</option><option value='x'>H</option>\";"
         "loadPageData('k')",
         "['', $('s').value]"},
        {"<select id='s'><option>Wait</option></select>", "",
         "<select id='s'><option value='car'>C</option><option value='x'>H</option></select>",
         "$('s').value = 'x'; loadPageData('k')", "['', $('s').value]"},
        {"<select id='s'><option>No network</option></select>", "",
         "<select id='s'><option>Wait</option></select>",
         "$('s').innerHTML = \"<option value='x'>H</option><option value='car'>C</option>\"",
         "['', $('s').value]"},
        {"<select id='s'><option value='car'>C</option><option>x</option></select>",
         "$('s').selectedIndex = 1", "<select id='s'><option>Wait</option></select>",
         "$('s').innerHTML = \"<option value='car'>C</option><option>x</option>\"",
         "['', $('s').options[$('s').selectedIndex].text]"},
        // What is no longer offered isn't replaced by something that nobody has chosen.
        {"<select id='s'><option value='car'>C</option><option value='x'>H</option></select>",
         "$('s').value = 'x'", "<select id='s'><option value='car'>C</option></select>", "",
         "[$('s').selectedIndex == -1 ? '' : 'first', $('s').value || 'x']"},
        {"<input type='text' id='t'/>", "$('t').value = 'x'", "<textarea id='t'/>", "", "['', $('t').value]"},
        {"<input id='t'/>", "$('t').value = 'x'", "<input type='decode' id='t'/>", "", "['', $('t').value]"},
        {"<input type='checkbox' id='t'/>", "$('t').checked = true", "<switch id='t'/>", "",
         "['', $('t').checked ? 'x' : '']"},
        {"<listitem type='oneline' checkbox='true' id='t'/>", "$('t').checked = true",
         "<listitem type='twoline' checkbox='true' id='t'/>", "", "['', $('t').checked ? 'x' : '']"},
        {"<page id='1'><input name='n'/></page><page id='2'><input name='n'/></page>",
         "document.getElementsByName('n')[1].value = 'x'",
         "<page id='1'/><page id='2'><input name='n'/></page>", "",
         "['', document.getElementsByName('n')[0].value]"},
        {"<tree id='t' name='t' checkbox='true'><item caption='A' value='1'/><item caption='B' "
         "value='2'/></tree>",
         "$('t').getTreeItemById('').isSelected = false; $('t').childNodes[1].isSelected = true",
         "<tree id='t' name='t' checkbox='true'><item caption='B' value='2'/><item caption='A' "
         "value='1'/></tree>",
         "", "['', $('t').childNodes[0].isSelected && !$('t').childNodes[1].isSelected && 'x']"},
        {"<tree id='t' checkbox='true'><item id='i' value='1'/><item id='i' value='2'/></tree>",
         "$('t').childNodes[1].isSelected = true", "<tree id='t' checkbox='true'/>",
         "for (var i = 1; i < 3; i++) { var item = new TreeItem(); item.id = 'i'; item.value = i; "
         "$('t').addTreeItem(item) }",
         "$('t').childNodes.map(item => item.isSelected ? 'x' : '')"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.before + std::string(" and ") + each.after);
        visit(App, "<body><form id='form'>" + std::string(each.before) + "</form></body>");
        script(each.fill);
        EXPECT_EQ(script("savePageData('k')"), "true");
        visit(App, "<body><form id='form'>" + std::string(each.after) + "</form></body>");
        EXPECT_EQ(script("loadPageData('k')"), "true");
        script(each.late);
        EXPECT_EQ(script(std::string(each.found) + ".join()"), ",x");
        script("removePageData('k')");
    }
}

TEST_F(Drafts, GiveNoTickToAFieldThatCannotShowIt) {
    showForm("");
    const std::string box = "<input type='checkbox' id='f' checked='true'/>";
    const struct {
        std::string before, after, found;
    } cases[] = {{box, "<switch id='f'/>", "true,true"},
                 {box, "<input id='f'/>", "false,"},
                 {"<input type='radio' id='f' checked='true'/>", "<textarea id='f'/>", "false,"},
                 {box, "<object type='date' id='f'/>", "false,"},
                 {"<input id='f' value='x'/>", "<textarea id='f'/>", "true,x"},
                 {"<select id='f'><option value='2' selected='true'>b</option></select>",
                  "<input type='hidden' id='f'/>", "true,2"}};
    for (const auto& [before, after, found] : cases) {
        visit(App, "<body>" + before + "</body>");
        script("saveCtrlData('k', 'f')");
        visit(App, "<body>" + after + "</body>");
        EXPECT_EQ(script("[loadCtrlData('k', 'f'), $('f').checked || $('f').value]"), found) << after;
    }
}

TEST_F(Drafts, LeaveTheHiddenConstantsOfANewVersionAlone) {
    showForm("");
    const auto visitVersion = [&](const std::string& value) {
        const std::string constant = "' type='hidden' value='" + value + "'/>";
        visit(App,
              "<body><page show='true'><input id='form" + constant + "<input id='set" + constant +
                  "<div id='lines'/></page><page id='two' url='res:page/part.xhtml'/></body>",
              "<body><input id='part" + constant + "</body>");
        script("$('two').refresh()");
    };
    const std::string line = "$('lines').innerHTML = \"<input type='hidden' id='line' value='";
    visitVersion("1");
    script(line + "7'/>\"; $('set').value = 'x'; savePageData('k')");
    visitVersion("2");
    script(line + "'/>\"; $('form').value = 'of another record'; loadPageData('k')");
    EXPECT_EQ(script("$('form').value + $('set').value + $('line').value + $('part').value"), "2x72");

    // Without a file of the app there are no versions: each record has its own number.
    const auto openRecord = [this](const std::string& number) {
        script("openData(\"<html><body><input type='hidden' id='n' value='" + number +
               "'/></body></html>\")");
        wait();
    };
    openRecord("17");
    script("savePageData('k')");
    openRecord("18");
    script("loadPageData('k')");
    EXPECT_EQ(script("document.getElementById('n').value"), "17");
    script("removePageData('k')");
}

TEST_F(Drafts, WaitForATabThatHasNotBeenShown) {
    showForm("");
    const std::string tabs =
        "<body><page id='one' show='true'><form><input id='a'/></form></page><page id='two' "
        "url='res:page/part.xhtml'/></body>";
    const auto visitTabs = [&] { visit(App, tabs, "<body><form><input id='late'/></form></body>"); };
    const auto showLate = [&] {
        script("$('two').show()");
        wait();
        return script("$('late').value");
    };
    visitTabs();
    EXPECT_EQ(showLate(), "");
    script("$('late').value = 'x'; savePageData('k')");
    for (const char* between :
         {"", "savePageData('k')", "document.getElementsByTagName('form')[0].reset(); savePageData('k')"}) {
        visitTabs();
        script(std::string("loadPageData('k');") + between);
        EXPECT_EQ(showLate(), "x") << between;
        script("savePageData('k')");
    }
    // What is saved after the load is for this record, not for the next one.
    script("removePageData('k')");
    visitTabs();
    script("savePageData('k'); loadPageData('k')");
    showLate();
    script("$('late').value = 'of Ann'; savePageData('k'); $('two').refresh()");
    wait();
    EXPECT_EQ(script("$('late').value"), "");
    for (const bool isNextVisit : {false, true}) {  // all has been sent
        visitTabs();
        script("loadPageData('k')");
        if (!isNextVisit) script("removePageData('k'); savePageData('k')");
        EXPECT_EQ(showLate(), "") << isNextVisit;
        // The next one on the same page begins empty, too.
        script("$('late').value = 'of Bob'; savePageData('k'); $('two').refresh()");
        wait();
        EXPECT_EQ(script("removePageData('k'); $('late').value"), "") << isNextVisit;
    }
}

TEST_F(Drafts, GiveNothingByThemselvesToWhatAScriptBuildsLater) {
    showForm("");
    const std::string body = "<body><div id='d'/><table id='t'/><slidingcontainer id='s'/></body>",
                      note = "<input id='note'/>";
    visit(App, body);
    script("$('d').innerHTML = \"" + note + "\"; $('note').value = 'of Ann'; savePageData('visit')");
    // It may be for another record, which the user has chosen meanwhile.
    for (const std::string& add :
         {"$('d').innerHTML = \"" + note + "\"", "$('d').append(\"" + note + "\")",
          "var row = new TableRow(), cell = new TableCell(); cell.innerHTML = \"" + note +
              "\"; row.insertCell(cell); $('t').insertRow(row)",
          "var item = new SlidingItem(); item.innerHTML = \"" + note + "\"; $('s').addSlidingItem(item)"}) {
        visit(App, body);
        script("loadPageData('visit'); savePageData('visit')");
        script(add);
        EXPECT_EQ(script("$('note').value"), "") << add;
        EXPECT_EQ(script("loadPageData('visit'); $('note').value"), "of Ann") << add;
    }
}

TEST_F(Drafts, KeepWhatATabHoldsThatIsNotShownThisTime) {
    showForm("");
    const auto visitTabs = [&] {
        visit(App,
              "<body><page id='one' show='true'><input id='q'/></page><page id='two' "
              "url='res:page/part.xhtml'/></body>",
              "<body><input id='q'/></body>");
    };
    const std::string fields = "document.getElementsByTagName('input')";
    const auto showSecond = [&] {
        script("$('two').show()");
        wait();
        return script(fields + "[1].value");
    };
    visitTabs();
    showSecond();
    script(fields + ".forEach((field, i) => field.value = i); savePageData('k')");
    for (const char* load : {"loadPageData('k');", ""}) {
        visitTabs();
        script(std::string(load) + fields + "[0].value = 'new'; savePageData('k')");
    }
    visitTabs();
    script("loadPageData('k')");
    EXPECT_EQ(showSecond(), "1");
}

TEST_F(Drafts, LeaveNothingOfAFormThatWasSentOneStepAfterTheOther) {
    showForm("");
    const std::string body = "<body><form id='form'><div id='d'/></form></body>",
                      step = "savePageData('k'); $('d').innerHTML = \"<input id='";
    visit(App, body);
    script("loadPageData('k');" + step + "name'/>\"; loadPageData('k'); $('name').value = 'Ann'");
    script(step + "count'/>\"; loadPageData('k'); $('count').value = '5'");
    script("$('form').reset(); removePageData('k'); savePageData('k')");
    for (const bool isSamePage : {true, false}) {
        if (!isSamePage) visit(App, body);
        script("loadPageData('k');" + step + "name'/>\"; loadPageData('k')");
        EXPECT_EQ(script("$('name').value"), "") << isSamePage;
    }
}

TEST_F(Drafts, GiveNothingToWhatComesForTheNextRecord) {
    showForm("");
    const struct {
        std::string field, answer, choose, isChosen;
    } cases[] = {
        {"<select id='f'/>",
         "$('f').innerHTML = \"<option value='a'>A</option><option value='b'>B</option>\";",
         "$('f').value = 'b';", "$('f').value == 'b'"},
        {"<tree id='f' checkbox='true'/>",
         "var item = new TreeItem(); item.id = 'i'; item.value = 1; $('f').addTreeItem(item);",
         "$('f').childNodes[0].isSelected = true;", "$('f').childNodes[0].isSelected"},
        {"<list id='f'><div data-role='listitem'><input id='dose' name='dose'/></div></list>",
         "var rows = $('f').getDataProvider(); rows.clear(); rows.appendItemObj({dose: {value: ''}});",
         "rows.getValue(0, 'dose', 'value'); document.getElementsByName('dose').pop().value = '5';",
         "rows.getValue(0, 'dose', 'value') == '5'"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.field);
        const std::string body = "<body>" + each.field + "</body>";
        visit(App, body);
        script(each.answer + each.choose + "savePageData('ann')");
        visit(App, body);
        EXPECT_EQ(script("loadPageData('ann');" + each.answer + each.isChosen), "true");
        visit(App, body);
        EXPECT_EQ(script("loadPageData('ann'); loadPageData('ben');" + each.answer + each.isChosen), "false");
    }
}

TEST_F(Drafts, EndWithThePageThatBeginsAnew) {
    showForm("");
    const auto visitTabs = [&] {
        visit(App, "<body><page show='true'/><page id='two' url='res:page/part.xhtml'/></body>",
              "<body><input id='late'/></body>");
    };
    const auto showLate = [&] {
        script("$('two').show()");
        wait();
        return script("$('late').value");
    };
    visitTabs();
    showLate();
    script("$('late').value = 'x'; savePageData('k')");
    visitTabs();
    script("loadPageData('k'); open('script:refresh')");
    wait();
    EXPECT_EQ(showLate(), "");
}

TEST_F(Drafts, ForgetALineThatIsNoLongerThere) {
    showForm("");
    const std::string line = "<input name='n'/>";
    const auto values = [this] { return script("document.getElementsByName('n').map(n => n.value).join()"); };
    const std::string save =
        "document.getElementsByName('n').forEach((n, i) => n.value = i); savePageData('k')";
    for (const char* tab : {"", "<page id='two' url='res:page/part.xhtml'/>"}) {
        visit(App, "<body><page show='true'><div id='d'>" + line + line + line + "</div></page>" + tab +
                       "</body>");
        script(save);
        script("$('d').innerHTML = \"" + line + line + "\";" + save);
        script("$('d').innerHTML = \"" + line + line + line + "\"; loadPageData('k')");
        EXPECT_EQ(values(), "0,1,") << tab;
    }
}

TEST_F(Drafts, GiveANewLineNothingOfOneThatWasRemovedBeforeTheLastSave) {
    showForm("");
    const std::string body = "<body><form id='form'><div id='d'/></form></body>";
    const auto line = [](int number) { return "<input id='ware" + std::to_string(number) + "-name'/>"; };
    for (const std::string& left : {line(1), std::string()}) {
        visit(App, body);
        script("$('d').innerHTML = \"" + line(1) + line(2) + "\"; $('ware1-name').value = 'Tea';" +
               "$('ware2-name').value = 'Coffee'; savePageData('k')");
        script("$('d').innerHTML = \"" + left + "\"; savePageData('k')");
        for (const bool isSamePage : {true, false}) {
            if (!isSamePage) visit(App, body);
            script("$('d').innerHTML = \"" + left + "\"; loadPageData('k'); $('d').append(\"" + line(2) +
                   "\")");
            EXPECT_EQ(script("$('ware2-name').value"), "") << left << isSamePage;
        }
    }
}

TEST_F(Drafts, HoldAllStepsOfAPageThatShowsOneAtATime) {
    showForm("");
    const std::string first = "$('d').innerHTML = \"<input id='name'/>\";";
    visit(App, "<body><div id='d'/></body>");
    script(first +
           "$('name').value = 'x'; savePageData('k');"
           "$('d').innerHTML = \"<input id='place'/>\"; savePageData('k');" +
           first + "loadPageData('k')");
    EXPECT_EQ(script("$('name').value"), "x");
}

TEST_F(Drafts, BelongToOneAppAndOwnTheirFiles) {
    const std::string body =
        "<body style='padding:0'><input type='camera' id='c' name='c' filename='doc' "
        "style='width:320;height:40'/><input id='t'/></body>";
    const auto hue = [this] { return pictureIn(script("$('c').value")); };
    showForm("");
    for (const auto& [app, color] : {std::pair(App, Red), {"shop@acme", Blue}}) {
        visit(app, body);
        Camera::setTestPicture(plain(color));
        tapAt(300, 20);
        tap("Take photo");
        EXPECT_EQ(script("$('t').value = '" + std::string(app) + "', savePageData('k')"), "true");
    }
    NSFileManager::removeItem(file("data/tmp"));
    Global::getGlobal()->getOaSetInfo()->savecacheDays_ = newString("0");
    CacheManager::getInstance()->cleanStaleData();
    CacheManager::getInstance()->cleanData();

    visit(App, body);
    script("loadPageData('k')");
    EXPECT_EQ(hue() + script("$('t').value"), "red 640x480" + std::string(App));
    script("removePageData('k')");
    EXPECT_EQ(hue(), "red 640x480") << "the field's is its own";

    NSFileManager::removeItem(script("$('c').value"));
    EXPECT_EQ(script("$('t').value = 'new', savePageData('k')"), "false");
    EXPECT_EQ(script("$('t').value = '', loadPageData('k'), $('t').value"), "new") << "the others are kept";

    visit("shop@acme", body);
    script("loadPageData('k')");
    EXPECT_EQ(hue(), "blue 640x480");
    EXPECT_NE(ownFiles(), "");
    script("removePageData('k')");
    EXPECT_EQ(ownFiles(), "");
}

TEST_F(Drafts, TakeNoRoomForTheirPicturesEachTimeTheyComeBack) {
    const std::string camera =
        "$('d').innerHTML = \"<input type='camera' id='c' filename='doc' style='width:320;height:40'/>\";";
    showForm("");
    visit(App, "<body style='padding:0'><div id='d'/></body>");
    script(camera);
    tapAt(300, 20);
    tap("Take photo");
    for (int times = 0; times != 3; ++times) script("savePageData('k');" + camera + "loadPageData('k')");
    std::set<ino_t> pictures;
    const NSFileManager::Files files = NSFileManager::filesBelow(file("data")).value();
    for (const auto& [name, number] : files)
        if (name.ends_with(".jpeg")) pictures.insert(number);
    EXPECT_EQ(pictures.size(), 1u);
    Camera::setTestPicture(plain(Blue));
    tapAt(300, 20);
    tap("Take photo");
    EXPECT_EQ(pictureIn(script("$('c').value")), "blue 640x480");
    EXPECT_EQ(pictureIn(script("loadPageData('k'), $('c').value")), "red 640x480");
}

TEST_F(Drafts, KeepAPictureForItsFieldWhileTheUserClearsTheCache) {
    const std::string camera = "<input type='camera' id='c' style='width:320;height:40'/>";
    showForm("");
    visit(App, "<body style='padding:0'>" + camera + "</body>");
    tapAt(300, 20);
    tap("Take photo");
    script("savePageData('k')");
    visit(App, "<body><page show='true'/><page id='two' url='res:page/part.xhtml'/></body>",
          "<body>" + camera + "</body>");
    script("loadPageData('k'); util.execScript('script:clearallcache')");
    wait();
    script("$('two').show()");
    wait();
    EXPECT_EQ(pictureIn(script("$('c').value")), "red 640x480");
}

TEST_F(Drafts, OfEarlierReleasesAreRead) {
    write("data/camera/a.jpeg", std::string(plain(Red)->jpegData(1).view()));
    DataBase database;
    ASSERT_TRUE(database.open(newString("system.db3"), true));
    database.executeUpdate(
        "create table PageDataInfoTab(uid INTEGER primary key autoincrement,url text,key text,id text,type "
        "text,value text,updatetime text)");
    database.executeUpdate(
        "insert into PageDataInfoTab(key,id,type,value) values('k','c','camera','/old/data/camera/a.jpeg'),"
        "('k','s','select','1'),('k','t','text','x')");
    database.close();
    showForm("");
    CacheManager::getInstance()->cleanData();
    visit(App,
          "<body><input type='camera' id='c'/><input type='text' id='t'/><select id='s'><option "
          "value='1'/><option "
          "value='2'/></select></body>");
    EXPECT_EQ(script("[loadPageData('k'), $('t').value, $('s').value].join()"), "true,x,2");
    EXPECT_EQ(pictureIn(script("$('c').value")), "red 640x480");
}

TEST_F(Drafts, OfEarlierReleasesKeepTheirPicturesThoughTheFirstStartWasCutShort) {
    showForm("");
    write("data/camera/a.jpeg", std::string(plain(Red)->jpegData(1).view()));
    DatabaseManager::getInstance()->executeUpdate(
        newString("insert into PageDataInfoTab(key,id,type,value) "
                  "values('k','c','camera','/old/data/camera/a.jpeg'),"
                  "('k',null,'camera','/old/data/camera/a.jpeg')"));
    for (int start = 0; start < 2; ++start) {
        CacheManager::releaseInstance();
        CacheManager::getInstance()->cleanData();
        EXPECT_EQ(NSFileManager::contentsOfFolder(file("data/drafts"))->size(), 2u) << "one for each row";
    }
    visit(App, "<body><input type='camera' id='c'/></body>");
    script("loadPageData('k')");
    EXPECT_EQ(pictureIn(script("$('c').value")), "red 640x480");
}

TEST_F(Drafts, KeepTheLinesThatAreGoneUntilTheNewOnesAreStored) {
    const std::string line = "<input type='text' name='n'/>",
                      lines = "<body><div id='d'>" + line + line + line;
    const std::string values = "Array.from(document.getElementsByName('n'), field => field.value).join()";
    const auto execute = [](const char* sql) {
        return DatabaseManager::getInstance()->executeUpdate(newString(sql));
    };
    showForm("");
    visit(App, lines + "</div></body>");
    script("for (const i of [0, 1, 2]) document.getElementsByName('n')[i].value = i; savePageData('k')");
    script("$('d').innerHTML = \"" + line + "\"; document.getElementsByName('n')[0].value = 'new'");
    ASSERT_TRUE(execute(
        "create trigger full before insert on PageDataInfoTab begin select raise(abort, 'full'); end"));
    EXPECT_EQ(script("savePageData('k')"), "false");
    ASSERT_TRUE(execute("drop trigger full"));
    for (const auto& [save, found] : {std::pair("", "0,1,2"), {"savePageData('k')", "new,,"}}) {
        script(save);
        visit(App, lines + "</div></body>");
        script("loadPageData('k')");
        EXPECT_EQ(script(values), found);
        script("$('d').innerHTML = \"" + line + "\"; document.getElementsByName('n')[0].value = 'new'");
    }
}

TEST_F(Drafts, WithoutTheirRecordingsLeaveTheFieldEmpty) {
    showForm("");
    visit(App, "<body><input type='record' id='r'/></body>");
    EXPECT_EQ(script("savePageData('k')"), "true");
    DatabaseManager::getInstance()->executeUpdate(
        newString("update PageDataInfoTab set files='x'||char(30), "
                  "details='1'||char(30)||'2'||char(30)||'3'||char(30)"));
    EXPECT_EQ(script("[loadPageData('k'), $('r').value].join()"), "true,");
}

}  // namespace
