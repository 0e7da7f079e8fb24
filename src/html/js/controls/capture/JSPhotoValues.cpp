#include "html/js/controls/capture/JSPhotoValues.h"

#include "html/HtmlPage.h"
#include "html/PageFiles.h"
#include "html/js/FieldRows.h"
#include "html/js/data/JSFileValue.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/album/PhotoInfo.h"
#include "html/view/capture/CapturedFiles.h"
#include "html/view/capture/photos/PhotoUploadView.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

using enum ScriptProperty::Access;

namespace {

using Photo = PhotoUpLoadImageAttribute;

ScriptValue::List listOf(const PhotoCollection& photos, std::string Photo::*field) {
    ScriptValue::List list;
    for (const Photo& each : photos.pics) list.emplace_back(each.*field);
    return list;
}

/// Of the photo at the index that the call names first; empty when there is none.
template <std::string Photo::*field>
std::string fieldAt(PhotoUploadView& view, ScriptCall& call) {
    const Photo* found = view.photos().at(call[0].integer(0));
    return found ? found->*field : "";
}

ScriptValue getFile(PhotoUploadView& view, ScriptCall& call) {
    const std::string path = fieldAt<&Photo::fullPath>(view, call);
    if (path.empty()) return nullptr;
    return JSFileValue::fileClass_.of(new JSFileValue(new FileInformation(path.c_str(), false)));
}

bool setDescribe(PhotoUploadView& view, ScriptCall& call) {
    const std::string text = cText(call[1].text());  // first: it may run a script
    Photo* found = view.photos().at(call[0].integer(0));
    if (found) found->fileDescription = text;
    return found;
}

bool openCameraUpload(PhotoUploadView& view, ScriptCall& call) {
    view.openCameraUpload(call[0].boolean(false));
    return true;
}

template <int JSImageChoiceValue::*field>
ScriptProperty numberRow(const char* name, int number) {
    return {name, number, Enumerable, [](JSImageChoiceValue& choice) { return choice.*field; },
            [](JSImageChoiceValue& choice, ScriptArgument value) {
                choice.*field = value.text()->parseToInt(0);
            }};
}

void setCallback(JSImageChoiceValue& choice, ScriptArgument value) {
    if (!value.function()) return;
    choice.callback = value.function();
    choice.callbackText = value.text();
}

}  // namespace

void JSImageChoiceValue::start(HtmlPage& page) {
    std::string base = isEmpty(path) ? "" : Utils::fileOfPage(page, newString(path->str() + "/"), true);
    if (base.empty()) base = Utils::rootPath() + "/data/tmp";
    photos->folderPath = base + "/" + cText(page.appId) + Utils::getFileNameByCurrentTime(false)->str();
    photos->maxNumber = number;
    photos->maxWidth = width < 0 ? PhotoCollection::defaultWidth() : width;
    const auto closed = [asker = WeakRef<HtmlPage>(&page), function = callback,
                         chosen = photos](bool isConfirmed) {
        if (!isConfirmed) return;
        for (const std::string& path : chosen->paths()) CapturedFiles::keepFor(asker.get(), path);
        function.call({ScriptValue(listOf(*chosen, &Photo::fullPath))});
    };
    PhotoScreen::open(PhotoScreen::Album, {.photos = photos, .closed = closed}, &page);
}

const ScriptClass JSPhotoUpLoadValue::photoUpLoadClass_{
    .name = "photoUpLoad",
    .base = &JSElementValue::elementClass_,
    .properties =
        {ElementRows::id(0),
         ElementRows::name(1),
         {"length // the number of photos", 2, Enumerable,
          [](PhotoUploadView& view) { return view.photos().getCurrentImageCount(); }},
         {"selected // the index of the one that is shown", 3, Enumerable,
          [](PhotoUploadView& view) { return std::to_string(view.getCurrentIndex()); }},
         {"rootpath // the folder of all photos, perhaps also of deleted ones: send those of getFilePaths()",
          4, Enumerable, [](PhotoUploadView& view) { return view.getRootPath(); }},
         {"foldername // for load", 5, Enumerable, [](PhotoUploadView& view) { return view.getFolerName(); }},
         {"objName", 6, ReadOnly, "photoupload"}},
    .methods = {{"getFilePaths() -> text[]",
                 [](PhotoUploadView& view) { return listOf(view.photos(), &Photo::fullPath); }},
                {"getFilePath(index) -> text", fieldAt<&Photo::fullPath>},
                {"getFile(index) -> File or null", getFile},
                {"getDescribes() -> text[]",
                 [](PhotoUploadView& view) { return listOf(view.photos(), &Photo::fileDescription); }},
                {"getDescribe(index) -> text", fieldAt<&Photo::fileDescription>},
                {"setDescribe(index, text) -> boolean // photos.setDescribe(0, 'The broken shelf'). A draft "
                 "keeps it, load doesn't bring it back",
                 setDescribe},
                {"openCameraUpload(usesAlbum?) -> true", openCameraUpload},
                {"load(folderName) -> boolean // the photos of an earlier foldername. That folder is shared, "
                 "not copied. False when there is none, as for no photos: the field then keeps what it "
                 "holds, so reset the form before",
                 [](PhotoUploadView& view, ScriptCall& call) {
                     return view.preLoad(cText(call[0].text()));
                 }}},
};

const ScriptClass JSImageChoiceValue::imageChoiceClass_{
    .name = "ImageChoice",
    .construct = [](ScriptCall&) { return new JSImageChoiceValue; },
    .properties = {{"objName", 0, ReadOnly, "imagechoice"},
                   {"id", 1, Enumerable},
                   numberRow<&JSImageChoiceValue::width>(
                       "pwidth // the width that the photos are reduced to. All are compressed strongly: for "
                       "fine details take util.selectCameraPhoto",
                       2),
                   {"path // the folder of the copies", 3, Enumerable,
                    [](JSImageChoiceValue& choice) { return choice.path; },
                    [](JSImageChoiceValue& choice, ScriptArgument link) { choice.path = link.text(); }},
                   numberRow<&JSImageChoiceValue::number>("nums // how many the user may choose", 4),
                   {"onCallback -> function(paths[]) // all that are chosen, those of earlier starts too: "
                    "for others make a new ImageChoice",
                    5, Enumerable, [](JSImageChoiceValue& choice) { return choice.callbackText; },
                    setCallback}},
    .methods = {{"start()",
                 [](JSImageChoiceValue& choice, ScriptCall& call) {
                     if (HtmlPage* page = call.page()) choice.start(*page);
                 }},
                {"getFilePaths() -> text[]",
                 [](JSImageChoiceValue& choice) { return listOf(*choice.photos, &Photo::fullPath); }}},
};

const ScriptClass JSPhotoValue::photoClass_{
    .name = "Photo",
    .construct = [](ScriptCall&) { return new PhotoInfo; },
    .properties = {{"className", 0, Enumerable},
                   {"objName", 1, Enumerable, "photo"},
                   FieldRows::text<&PhotoInfo::photoId>("id", 2),
                   {"icon", 3, Enumerable, [](PhotoInfo& info) { return info.getIcon(); },
                    [](PhotoInfo& info, ScriptArgument address) { info.setIcon(address.text()); }},
                   FieldRows::text<&PhotoInfo::src>("src", 4),
                   {"caption", 5, Enumerable, [](PhotoInfo& info) { return info.getCaption(); },
                    [](PhotoInfo& info, ScriptArgument text) { info.setCaption(text.text()); }}},
};
