#include "support/SourceFolder.h"

std::string sourcePath(const std::string& below) {
    return SOURCE_FOLDER + below;
}
