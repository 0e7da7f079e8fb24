// The tags that show and pick files.
#include "html/ViewTable.h"
#include "html/view/files/FileBrowserSelectView.h"
#include "html/view/files/FileBrowserView.h"
#include "html/view/files/FileSetView.h"
#include "html/view/files/InputFileView.h"
#include "html/view/files/SkimView.h"

ViewTable fileViews() {
    return {
        {TagFilebrowser, make<FileBrowserView>}, {TagFilebrowserselect, make<FileBrowserSelectView>},
        {TagFileset, make<FileSetView>},         {TagInput, make<InputFileView>, "file"},
        {TagInput, make<SkimView>, "skim"},
    };
}
