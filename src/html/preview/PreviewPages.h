// The markup of the pages in which the client shows a page of a document.
#pragma once

#include "conn/PreviewDataInfo.h"

namespace PreviewPages {

/// A text, a picture, or a sheet that the server has made a web page of.
JRef<String*> ofDocument(const PreviewDataInfo& page);
/// The table of a sheet; the map gets the names of all sheets by their page numbers.
JRef<String*> ofSheetData(const PreviewDataInfo& page, HashMap& sheets);
/// The entries of an archive, each a row that previews it.
JRef<String*> ofArchive(const PreviewDataInfo& page);

}  // namespace PreviewPages
