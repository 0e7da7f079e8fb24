#include "platform/services/UIDocumentInteractionController.h"

#include "platform/services/OtherPrograms.h"

bool UIDocumentInteractionController::presentOpenInMenuFromRect(const CGRect&, UIView*, bool) {
    return OtherPrograms::shared().openFile(path_, didFindNoProgram);
}
