// Documents page by page, as the platform converts them for a preview.
#pragma once

#include <optional>

#include "Exchange.h"

namespace standin {

/// The page that the request asks for, of a ".txt", a picture, a ".csv" whose lines "# name" begin its
/// sheets, or an archive, which is a folder here. None when there is no such page.
std::optional<Answer> previewOf(const std::string& document, const Request& request);

}  // namespace standin
