#include "markup/HtmlConst.h"

#include <algorithm>
#include <array>
#include <cstdint>

#include "platform/base/Ascii.h"

namespace {
struct TagRow {
    int id;
    std::string_view name;
    TagKind kind;
};
constexpr TagRow TagRows[] = {
#define TAG(id, number, name, kind) {id, name, TagKind::kind},
#include "markup/HtmlTags.inc"
#undef TAG
};

/// By number. A number without a tag has no name.
constexpr auto Tags = [] {
    std::array<TagRow, TagCount> byNumber{};
    for (const TagRow& row : TagRows) byNumber[row.id] = row;
    return byNumber;
}();
static_assert(std::ranges::all_of(TagRows, [](const TagRow& row) { return Tags[row.id].name == row.name; }),
              "two tags have the same number");

// clang-format off
/// Old tags that have no name for styles and saved pages. New ones don't belong here.
constexpr int UnknownToStyles[] = {
    TagCollapse, TagDlmanager, TagTabwidget, TagV, TagH, TagPopmenu, TagEfont, TagSubfont, TagTab, TagLabel,
    TagGmap, TagHomepage, TagMenu, TagJiugong, TagNewjiugong, TagTitlebar, TagBaidumap, TagGaodemap,
    TagRadio, TagCheckbox, TagMenuitem, TagBase, TagPageflow, TagScript, TagStyle, TagLink, TagToast,
    TagProgressbar, TagCoverflow, TagOl, TagLi, TagUl, TagSystab, TagNetconnect, TagPosfix, TagFilebrowser,
    TagTrans, TagModelracks, TagOnelineitem, TagTwolineitem, TagFilebrowserselect, TagPoppagetitle};
// clang-format on

/// By number: the names that styles and saved pages know tags by.
constexpr auto StyleNames = [] {
    std::array<const char*, TagCount> names{};
    names.fill("unknown");
    for (const TagRow& row : TagRows) names[row.id] = row.name.data();
    for (const int unnamed : UnknownToStyles) names[unnamed] = "unknown";
    names[26] = "base";
    names[TagText] = "text";
    names[103] = "cell";
    return names;
}();

// clang-format off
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
// clang-format on

static_assert(std::size(AttributeNames) == AttrLast - AttrFirst + 1);

constexpr uint32_t hashOf(std::string_view name) {
    uint32_t hash = 2166136261u;
    for (const char c : name) hash = (hash ^ static_cast<unsigned char>(toLower(c))) * 16777619u;
    return hash ^ hash >> 15;
}
constexpr std::string_view nameOf(const TagRow& row) {
    return row.name;
}
constexpr std::string_view nameOf(std::string_view name) {
    return name;
}

/// Finds the index of a name in a table. Worked out by the compiler, so nothing is built at start.
template <size_t Slots, class Table>
struct NameIndex {
    constexpr explicit NameIndex(const Table& of) : table(of) {
        for (size_t i = 0; i < std::size(table); ++i) {
            if (nameOf(table[i]).empty()) continue;
            size_t at = hashOf(nameOf(table[i])) % Slots;
            while (slots[at]) at = (at + 1) % Slots;
            slots[at] = static_cast<uint16_t>(i + 1);
        }
    }
    constexpr int find(std::string_view name) const {
        for (size_t at = hashOf(name) % Slots; slots[at]; at = (at + 1) % Slots) {
            if (equalsIgnoringCase(nameOf(table[slots[at] - 1]), name)) return slots[at] - 1;
        }
        return -1;
    }
    const Table& table;
    std::array<uint16_t, Slots> slots{};  // index + 1; 0 is free
};
constexpr NameIndex<512, decltype(Tags)> TagIndex(Tags);
constexpr NameIndex<1024, decltype(AttributeNames)> AttributeIndex(AttributeNames);
static_assert(TagCount * 2 <= 512 && std::size(AttributeNames) * 2 <= 1024);

constexpr bool isTag(int id) {
    return id >= 0 && id < TagCount;
}
}  // namespace

HtmlConst* HtmlConst::getInstace() {
    static HtmlConst instance;
    return &instance;
}

_HTMLID HtmlConst::tagId(std::string_view name) {
    return equalsIgnoringCase(name, "uixml") ? TagHtml : static_cast<_HTMLID>(TagIndex.find(name));
}

const JRef<String*>& HtmlConst::tagName(_HTMLID id) {
    static const auto names = [] {
        std::array<JRef<String*>, TagCount + 1> made;
        for (size_t i = 0; i < TagCount; ++i) made[i] = newString(std::string(Tags[i].name));
        made.back() = new String;
        return made;
    }();
    return isTag(id) ? names[id] : names.back();
}

TagKind HtmlConst::kindOf(int tag) {
    return isTag(tag) ? Tags[tag].kind : TagKind::Silent;
}

HtmlAttrId HtmlConst::attrId(std::string_view name) {
    const int index = AttributeIndex.find(name);
    return index < 0 ? AttrUnknown : static_cast<HtmlAttrId>(AttrFirst + index);
}

const char* HtmlConst::TagIdToName(int id) {
    return isTag(id) ? StyleNames[id] : "unknown";
}
