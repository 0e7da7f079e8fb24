// A row of a script class that asks for another class than its view's does nothing, and says nothing. So here
// scripts write through one object, and another one, or a finger, finds what they wrote.
#include "support/RunningClient.h"

namespace {

class Reach : public RunningClient {
  protected:
    /// The page's script has the view "x" at hand, and `hit()` counts.
    void show(const std::string& markup) {
        const std::string name = "p" + std::to_string(++pages_);
        const bool hasBody = markup.find("<body") != std::string::npos;
        install("a", {{name,
                       "<html><head><title show='false'/><script>var hits = 0; function hit() { hits++; }"
                       "function find() { return document.getElementById('x'); }</script></head>" +
                           (hasBody ? markup : "<body>" + markup + "</body>") + "</html>"}});
        if (pages_ == 1) start();
        open("a", name);
        script("var x = find()");
    }

  private:
    int pages_ = 0;
};

TEST_F(Reach, EachTagHasItsClassAndItsViewKeepsWhatIsWritten) {
    const struct {
        const char *markup, *scriptClass, *values;
    } cases[] = {
        {"<input id='x' type='Submit'/>", "button", "value: 'v', disabled: true, target: '_self'"},
        {"<input id='x' type='radio' name='r'/>", "radio", "caption: 'c', checked: true, alt: 'a'"},
        {"<input id='x' type='checkbox'/>", "checkbox", "caption: 'c', checked: true, value: 'v'"},
        {"<switch id='x'/>", "switchctrl", "checked: true, value: 'v', target: '_top'"},
        {"<input id='x'/>", "text",
         "defaultValue: 'd', size: '9', hideborder: true, prompt: 'p', promptcolor: 'red', maxlength: '4', "
         "inputlimit: 'digit', licontarget: '_self', readonly: true"},
        {"<textarea id='x'/>", "textarea", "cols: '3', rows: '2', defaultValue: 'd', prompt: 'p'"},
        {"<input id='x' type='hidden'/>", "hidden", "value: 'v', alt: 'a', className: 'k'"},
        {"<object id='x' type='DATE'/>", "dateview", "value: '2020-02-03', disabled: true"},
        {"<object id='x' type='time'/>", "time", "value: '10:11'"},
        {"<select id='x'><option>a</option><option>b</option><option>c</option></select>", "select",
         "length: '2', selectedIndex: '1', title: 't', readonly: true"},
        {"<eselect id='x'><option>a</option><option>b</option><option>c</option></eselect>", "eselect",
         "length: 2, selectedIndex: 1, target: '_self'"},
        {"<form id='x'/>", "form", "action: 'a', target: '_self', isHideProcess: true, urltype: 'u'"},
        {"<list id='x'/>", "listview", "onscrolltop: 'a()', onscrollbottom: 'b()'"},
        {"<tree id='x'/>", "tree", "checkbox: true, text: 't', value: 'v'"},
        {"<grid><cell id='x'/></grid>", "gridcell", "tiptext: '3', isshowtip: true"},
        {"<toggle id='x'/>", "toggle", "selected: true, rcaption: 'r', currentcaption: 'c', riconhref: 'h'"},
        {"<listitem id='x' type='twoline'/>", "listItem",
         "sndcaption: 's', rcaption: 'r', ricontext: '1', value: 'v', clickicon: 'i', checkbox: true, "
         "checked: true"},
        {"<item id='x' checkbox='true'/>", "listitem",
         "icon: 'i', href: 'h', capcolor: '#ff0000', sndcolor: '#00ff00', checked: true"},
        {"<input id='x' type='autocompletetext'/>", "autocompletetext",
         "value: 'v', prompt: 'p', promptcolor: 'red', readonly: true"},
        {"<contextmenu id='x'/>", "contextmenu", "title: 't'"},
        {"<body id='x'/>", "body", "title: 't', innerHTML: 'text'"},
        {"<hdiv id='x'/>", "hdiv", "onscroll: 'a()', innerHTML: 'text'"},
        {"<dragrefresh id='x'/>", "dragrefresh", "disabled: true"},
        {"<body/><fixset><fix id='x'/></fixset>", "fix", "innerHTML: 'text'"},
        {"<titlebar id='x'/>", "titlebar", "title: 't', clickricon: 'i', rcaption: 'r', ishideicon: true"},
        {"<img id='x'/>", "img", "src: 'res:a.png', href: 'h', target: '_self'"},
        {"<marquee id='x'>m</marquee>", "marquee", "behavior: 'alternate', scrolldelay: '50', loop: '2'"},
        {"<slidingcontainer><slidingitem id='x'/></slidingcontainer>", "SlidingItem", "innerHTML: 'text'"},
        {"<input id='x' type='camera'/>", "camera",
         "mode: 'video', quality: 'best', filename: 'f', pwidth: '30', savealbum: true"},
        {"<input id='x' type='decode'/>", "decode", "value: 'v', isneededit: true, readonly: true"},
        {"<input id='x' type='record'/>", "record", "maxtime: 120, path: 'res:memos'"},
        {"<input id='x' type='file'/>", "file",
         "value: 'res:a.txt', defaultpath: 'res:page', disabled: true"},
        {"<fileset id='x'/>", "fileset", "caption: 'c', disabled: true"},
        {"<body/><dialogset><dialog id='x'/></dialogset>", "dialog",
         "isshowtitle: false, isshowfooter: false, icon: 'i', oktarget: '_self', canceltext: 'c', "
         "canceltarget: '_top'"},
        {"<slider id='x'/>", "slider",
         "maxvalue: '9', minvalue: '2', step: '1', value: '3.5', isshowtoast: false, readonly: true"},
        {"<gmap id='x'/>", "gmap", "issatellite: true, isline: true, usesystemcontrol: false"},
        {"<handsign id='x'/>", "handsign", "penSize: '5', penColor: 'red', disabled: true"},
        {"<handwriting id='x'/>", "handwriting", "prompt: 'p'"},
    };
    for (const auto& c : cases) {
        show(c.markup);
        EXPECT_EQ(script("String(x)"), std::string("[object ") + c.scriptClass + "]");
        script(std::string("var values = {") + c.values + "}; Object.assign(x, values)");
        EXPECT_EQ(script("Object.keys(values).filter(name => find()[name] !== values[name]).join()"), "")
            << c.markup;
    }
}

TEST_F(Reach, WhatControlsHoldIsChangedThroughThem) {
    const struct {
        const char *markup, *code, *answer;
    } cases[] = {
        {"<tree id='x'/>",
         "var i = new TreeItem; i.id = 'A'; x.addTreeItem(i); x.addTreeItem(x); i = x.getTreeItemById('a');"
         "[x.childNodes.length, i.parentNode.open, i.open]",
         "1,true,false"},
        {"<tree id='x'><item/></tree>",
         "var i = x.childNodes[0]; i.target = '_SELF'; i.collapsetarget = '_SELF'; i.checkboxtarget = 'odd';"
         "[i.target, i.collapsetarget, i.checkboxtarget]",
         "_blank,_SELF,_blank"},
        {"<tree id='x'><item/></tree>",
         "var i = x.childNodes[0]; i.isSelected = i.checkbox = i.iscollapse = true; i.expand();"
         "var before = i.isSelected; i.checkbox = false; [before, i.isSelected, i.open]",
         "true,false,true"},
        {"<list id='x'><item data-role='listitem'><input type='checkbox' value='v'/></item></list>",
         "var p = x.getDataProvider(), row = id => ({listitem: {listid: id}}); p.appendItemObj(row('b'));"
         "[p.addItemObjs([row('a')], 0), p.addItemObjs([]), p.getValue(0, 'listitem', 'listid'),"
         " p.getItemById('b').value]",
         "true,false,a,v"},
        {"<input id='x' type='autocompletetext'/>",
         "x.add('a'); x.add('a'); x.add('b', 0); x.add('c'); x.remove(1); x.options", "b,c"},
        {"<input id='x' type='Reset'/>", "x.objName = 'other'; [x.objName, x.type]", "reset,Reset"},
    };
    for (const auto& c : cases) {
        show(c.markup);
        EXPECT_EQ(script(c.code), c.answer) << c.code;
    }
}

TEST_F(Reach, ALinkThatAScriptWritesIsTheOneThatOpens) {
    const struct {
        const char *markup, *code, *tapped;
    } cases[] = {
        {"<input id='x' type='button' value='here'/>", "x.onclick = 'hit()'", "here"},
        {"<div id='x'>here</div>", "x.href = 'hit()'", "here"},
        {"<a id='x' href='old.xhtml'>here</a>", "x.href = 'hit()'", "here"},
        {"<a id='x' href='hit()'>text</a>", "x.click()", nullptr},
        {"<listitem id='x' type='oneline' caption='here'/>", "x.href = 'hit()'", "here"},
        {"<item id='x' caption='here'/>", "x.href = 'hit()'", "here"},
        {"<titlebar id='x' caption='here'/>", "x.iconhref = 'hit()'", "here"},
        {"<titlebar id='x' rcaption='here'/>", "x.riconhref = 'hit()'", "here"},
        {"<tree id='x'><item caption='here'/></tree>", "x.expand(); x.childNodes[0].href = 'hit()'", "here"},
        {"<contextmenu id='x'><option caption='old'/></contextmenu>",
         "x.options[0].onclick = 'hit()'; x.options[0].text = 'here'; x.open()", "here"},
        {"<body/><dialogset><dialog id='x' oktext='here'/></dialogset>", "x.okhref = 'hit()'; x.show()",
         "here"},
        {"<body/><dialogset><dialog id='x' canceltext='here'/></dialogset>",
         "x.cancelhref = 'hit()'; x.show()", "here"},
    };
    for (const auto& c : cases) {
        show(c.markup);
        script(c.code);
        wait();
        if (c.tapped) tap(c.tapped);
        wait();
        EXPECT_EQ(script("hits"), "1") << c.markup << c.code;
    }
    show("<input id='x' type='button' value='here' onclick='hit()'/>");
    script("x.onclick = null");
    tap("here");
    wait();
    EXPECT_EQ(script("hits + x.onclick"), "0");
}

}  // namespace
