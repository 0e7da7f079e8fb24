// What scripts do with the views of a page: read and replace markup, texts, links and images.
#include "html/js/ScriptPage.h"
#include "html/view/core/View.h"

class Controls : public ScriptPage {};

TEST_F(Controls, containers) {
    load("<div id='d' name='n' class='c'><p>x</p></div><dialog id='box' title='T'><div>in</div></dialog>",
         "function of(id) { return document.getElementById(id); } var d = of('d');");
    expectAll({
        {"d.id + d.name + d.className + d.innerHTML + d.objName + d.target", "dnc<p>x</p>div_blank"},
        {"(d.innerHTML = \"<div id='a'>one</div><div id='b'>two</div>\", of('a').innerHTML + "
         "of('b').innerHTML)",
         "onetwo"},
        {"d.append('<p>end</p>') + d.append(\"<p>start</p>\", 1) + d.innerHTML",
         "2<p>start</p><div id='a'>one</div><div id='b'>two</div><p>end</p>"},
        {"d.append('') + ',' + d.append() + ',' + d.append(1, 2, 3)", "false,false,false"},
        {"(d.href = 'next.xhtml', d.target = '_self', d.title = 'mine', d.href + d.target + d.title)",
         "next.xhtml_selfmine"},
        {"of('d').title === undefined", "true"},
        {"(of('box').oktext = 'Go', of('box').title + of('box').oktext + of('box').isshowtitle)", "TGotrue"},
        {"of('box').innerHTML", "<div>in</div>"},
    });
}

TEST_F(Controls, textsAndImages) {
    load(
        "<a id='link' href='a.xhtml' target='_top'>go</a><font id='plain'>text</font>"
        "<img id='i' alt='A' src='no.png'/><marquee id='m'>news</marquee>",
        "var link = document.getElementById('link'), plain = document.getElementById('plain'),"
        "    i = document.getElementById('i'), m = document.getElementById('m');");
    expectAll({
        {"link.innerHTML + link.href + link.target + link.form", "goa.xhtml_toplink"},
        {"(link.target = '_TOPMOST', link.target = '_self', link.href = 'b.xhtml', link.target + link.href)",
         "_selfb.xhtml"},
        {"(plain.target = '_self', plain.innerHTML = 'new', plain.innerHTML + plain.target + plain.href)",
         "new_blank"},
        {"(i.alt = 'B', i.alt + i.objName + i.id)", "Aimagei"},
        {"m.direction + m.scrolldelay + m.loop + m.behavior + typeof m.loop", "left100-1scrollstring"},
        {"(m.target = '_parent', m.target + (m.target = '_SELF', m.target))", "_blank_self"},
    });
}
