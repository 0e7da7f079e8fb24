#include "markup/HtmlConst.h"

#include <array>
#include <cstdint>

#include "platform/base/Ascii.h"

namespace {
// clang-format off
// By number; "" where there is none.
constexpr std::string_view TagNames[] = {
    "html", "htmlgroup", "head", "body", "hdiv", "div", "ediv", "slidingcontainer", "slidingitem", "push",
    "table", "tr", "td", "th", "form", "p2", "header", "footer", "leftcontainer", "rightcontainer", "fixset",
    "fix", "", "collapse", "scroll", "tabhost", "", "dlmanager", "tabwidget", "v", "h", "p", "list", "page",
    "dialogset", "dialog", "", "popmenu", "meta", "menubar", "tabbar", "", "rcontainer", "rr", "rd", "efont",
    "subfont", "tab", "", "b", "i", "strong", "font", "u", "superscript", "big", "small", "strike", "span",
    "a", "", "pre", "label", "input", "object", "gmap", "hr", "option", "select", "eselect", "homepage",
    "pagebar", "img", "item", "listitem", "marquee", "menu", "numberpanel", "marqueelist", "gps", "handsign",
    "handwriting", "jiugong", "newjiugong", "tree", "treemenu", "fileset", "record", "contextmenu",
    "titlebar", "baidumap", "gaodemap", "title", "button", "radio", "checkbox", "", "menuitem", "base",
    "pageflow", "", "textarea", "br", "", "script", "style", "link", "report", "switchapp", "canvas",
    "browser", "toast", "progressbar", "preview", "filepreview", "album", "photoupload", "timepanel",
    "sheet", "coverflow", "ol", "li", "ul", "systab", "switch", "", "", "", "", "", "", "", "", "", "", "",
    "netconnect", "posfix", "filebrowser", "trans", "modelracks", "", "nativecomponent", "onelineitem",
    "twolineitem", "", "filebrowserselect", "poppagetitle", "grid", "cell", "animationmenu", "toggle",
    "artfont", "dragrefresh", "slider", "pattern", "indexbar"};

// From 200 on. Names are compared without letter case, so only one of "maxLength" and "maxlength" can be here.
constexpr std::string_view AttributeNames[] = {
    "name", "value", "isoav", "class", "landclass", "landstyle", "width", "height", "type", "canclose",
    "size", "color", "abbr", "colspan", "rowspan", "shownum", "sipup", "border", "cellpadding",
    "cellspacing", "fixedrow", "fixedcol", "bordercolor", "", "align", "valign", "bgcolor", "rbgcolor",
    "cols", "rows", "readonly", "href", "", "onclick", "onlongclick", "longtarget", "onchange", "checked",
    "disabled", "hideprocess", "action", "method", "enctype", "success", "fail", "accept-charset", "alt",
    "id", "islogin", "tabindex", "onfocus", "multiple", "selected", "caption", "titleval", "iconsrc",
    "target", "duration", "", "background", "menutype", "style", "on", "focussrc", "index", "clicksrc",
    "urltype", "pagebar", "local", "rcaption", "currentrcaption", "ontext", "offtext", "pwidth", "nums",
    "isfront", "nextpage", "prevpage", "switchtype", "previewtype", "datatype", "pdfedit", "pdfeditreadonly",
    "isup", "onscroll", "ondelete", "onback", "load", "savedcallback", "isregisterreq", "noleft", "noright",
    "", "", "lefthref", "lefttype", "leftval", "leftsrc", "leftfocussrc", "righthref", "righttype",
    "rightval", "rightsrc", "rightfocussrc", "lefttarget", "righttarget", "bind", "hreffirst", "hreflast",
    "hrefpre", "hrefnext", "url", "totalpage", "curpage", "text", "display", "src", "cached", "defaultsrc",
    "isalbum", "defaulticon", "colsize", "ishidecaption", "photoid", "icon", "tip-icon", "tip-href",
    "defaultricon", "iconheight", "iconwidth", "riconheight", "riconwidth", "sndcaption", "zebra",
    "capcolor", "sndcapcolor", "capsize", "sndcapsize", "enabled", "checkbox", "line", "filepath",
    "isfileview", "appId", "path", "mode", "quality", "directory", "showsplit", "splitcolor", "savealbum",
    "for", "content", "checkboxshowtype", "iconvalign", "riconvalign", "iconhref", "icontarget",
    "sndshowtype", "clickricon", "clickicon", "filename", "tb", "cb", "state", "manual", "ricontext",
    "coordinate", "showpagecontrol", "defaultbackgroundimage", "defaultpath", "filter", "behavior",
    "scrolldelay", "loop", "direction", "", "", "selcolor", "rapid", "preread", "popcap", "buttonimg",
    "buttontext", "img", "isshowclear", "fullscreen", "title", "options", "ft", "format", "selectitem",
    "position", "iconopen", "iconleaf", "iconclose", "collapsehref", "collapsetarget", "collapseurltype",
    "checkboxhref", "checkboxtarget", "checkboxurltype", "collapsefilename", "checkboxfilename", "show",
    "showtype", "", "layout", "currenticon", "islink", "relate", "corner", "x", "y", "orientation",
    "focusimage", "focuscolor", "icontype", "startcolor", "endcolor", "maxheight", "onload", "onloaded",
    "ondestroy", "onstart", "onstop", "onactivate", "oninactivate", "onpattern", "onaccelerate", "shake",
    "onresize", "onpush", "pushpage", "", "hspace", "vspace", "longdesc", "lowsrc", "float",
    "usesystemcontrol", "gradually", "showtabpos", "expand", "captionalign", "sysbutton", "disfor",
    "distitle", "titleimage", "celltextcolor", "pagetextcolor", "pensize", "pencolor", "handsignimagewidth",
    "handsignimageheight", "layoutclass", "colorclass", "namearea", "showtitle", "labelformat",
    "backgroundcolor", "backgroundimg", "sectorcolors", "namecolor", "labelcolor", "popcolor", "ispreview",
    "showtitlex", "showtitley", "proparea", "xstyle", "ystyle", "showaxisy", "columngap",
    "columnlabelformat", "showline", "columncolors", "columnwidth", "popbackcolor", "columnspace",
    "linecolor", "columnlabeldirection", "attachcol", "curvenodes", "curveline", "curvelabelformat",
    "curvecolors", "issatellite", "isline", "database", "table", "attachment", "shadow", "dim", "isneededit",
    "returnkeytype", "returnkeyhref", "returnkeytarget", "returnkeyurltype", "focus", "prompt",
    "promptcolor", "inputlimit", "siptype", "licon", "liconhref", "licontarget", "ricon", "riconhref",
    "ricontarget", "hideborder", "maxlength", "ontextchanged", "validate", "validatemsg", "onl2rscroll",
    "onr2lscroll", "offsetx", "childwidth", "mark", "marktype", "hidetitle", "isscroll", "showscroll",
    "data-role", "innerhtml", "hideicon", "hidericon", "background-fillmode", "text-align", "text-valign",
    "col", "isbridge", "isanimation", "tabtype", "isshowprompt", "pageanimation", "pagebackanimation",
    "pagedrag", "bindpage", "isrefresh", "animation", "listid", "bindid", "groupid", "currentcaption",
    "currentricon", "currentricontext", "selectindex", "adapter", "isbounces", "fill", "shade",
    "invertimage", "optiontype", "iscollapse", "isshowtip", "tiptext", "key", "maptype", "issetcenter",
    "center", "zoom", "longitude", "latitude", "city", "description", "coortype", "dragcaption",
    "releasecaption", "refreshcaption", "dragicon", "releaseicon", "refreshicon", "ontimeout", "timeout",
    "timetype", "isshowtitle", "isshowfooter", "oktext", "okhref", "oktarget", "canceltext", "cancelhref",
    "canceltarget", "maxtime", "shownumber", "checkbox-location", "ispersistnormal", "showrecommendapp",
    "onscrollbottom", "onscrolltop", "maxvalue", "minvalue", "step", "isshowtoast", "isfilter",
    "isshowsectionheader", "isshowicon", "footertext", "ishidetip", "indextext"};

// The tags that styles know, by number.
constexpr std::string_view StyleNames[] = {
    "html", "htmlgroup", "head", "body", "hdiv", "div", "ediv", "slidingcontainer", "slidingitem", "push",
    "table", "tr", "td", "th", "form", "p2", "header", "footer", "leftcontainer", "rightcontainer", "fixset",
    "fix", "", "", "scroll", "tabhost", "base", "", "", "", "", "p", "list", "page", "dialogset", "dialog",
    "", "", "meta", "menubar", "tabbar", "", "rcontainer", "rr", "rd", "", "", "", "", "b", "i", "strong",
    "font", "u", "superscript", "big", "small", "strike", "span", "a", "", "pre", "", "input", "object", "",
    "hr", "option", "select", "eselect", "", "pagebar", "img", "item", "listitem", "marquee", "",
    "numberpanel", "marqueelist", "gps", "handsign", "handwriting", "", "", "tree", "treemenu", "fileset",
    "record", "contextmenu", "", "", "", "title", "button", "", "", "", "", "", "", "text", "textarea", "br",
    "cell", "", "", "", "report", "switchapp", "canvas", "browser", "", "", "preview", "filepreview",
    "album", "photoupload", "timepanel", "sheet", "", "", "", "", "", "switch", "", "", "", "", "", "", "",
    "", "", "", "", "", "", "", "", "", "", "nativecomponent", "", "", "", "", "", "grid", "cell",
    "animationmenu", "toggle", "artfont", "dragrefresh", "slider", "pattern", "indexbar"};
// clang-format on

static_assert(std::size(TagNames) == TagIndexbar + 1 && std::size(StyleNames) == std::size(TagNames));
static_assert(std::size(AttributeNames) == AttrLast - AttrFirst + 1);

constexpr int TagUnnamed = 22;  // a number that no name has

constexpr uint32_t hashOf(std::string_view name) {
    uint32_t hash = 2166136261u;
    for (const char c : name) hash = (hash ^ static_cast<unsigned char>(toLower(c))) * 16777619u;
    return hash ^ hash >> 15;
}
/// Finds the index of a name. Worked out by the compiler, so nothing is built at start.
template <size_t Slots>
struct NameIndex {
    template <size_t Count>
    constexpr explicit NameIndex(const std::string_view (&list)[Count]) : names(list) {
        static_assert(Count * 2 <= Slots);
        for (size_t i = 0; i < Count; ++i) {
            if (list[i].empty()) continue;
            size_t at = hashOf(list[i]) % Slots;
            while (slots[at]) at = (at + 1) % Slots;
            slots[at] = static_cast<uint16_t>(i + 1);
        }
    }
    constexpr int find(std::string_view name) const {
        for (size_t at = hashOf(name) % Slots; slots[at]; at = (at + 1) % Slots) {
            if (equalsIgnoringCase(names[slots[at] - 1], name)) return slots[at] - 1;
        }
        return -1;
    }
    const std::string_view* names;
    std::array<uint16_t, Slots> slots{};  // index + 1; 0 is free
};
constexpr NameIndex<512> Tags(TagNames);
constexpr NameIndex<1024> Attributes(AttributeNames);
static_assert(Tags.find("div") == TagDiv && Attributes.find("maxlength") == AttrMaxlength - AttrFirst);
}  // namespace

HtmlConst* HtmlConst::getInstace() {
    static HtmlConst instance;
    return &instance;
}

_HTMLID HtmlConst::tagId(std::string_view name) {
    return equalsIgnoringCase(name, "uixml") ? TagHtml : static_cast<_HTMLID>(Tags.find(name));
}

const JRef<String*>& HtmlConst::tagName(_HTMLID id) {
    static const auto names = [] {
        std::array<JRef<String*>, std::size(TagNames)> made;
        for (size_t i = 0; i < made.size(); ++i) made[i] = new String(TagNames[i].data());
        return made;
    }();
    return id >= 0 && id < static_cast<int>(names.size()) ? names[id] : names[TagUnnamed];
}

HtmlAttrId HtmlConst::attrId(std::string_view name) {
    const int index = Attributes.find(name);
    return index < 0 ? AttrUnknown : static_cast<HtmlAttrId>(AttrFirst + index);
}

const char* HtmlConst::TagIdToName(int id) {
    const bool named = id >= 0 && id < static_cast<int>(std::size(StyleNames)) && !StyleNames[id].empty();
    return named ? StyleNames[id].data() : "unknown";
}
