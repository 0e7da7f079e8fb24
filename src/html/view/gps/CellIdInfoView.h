// The radio cell that the device is in, for scripts. The system doesn't tell it, so the values are samples.
// No page shows this view.
#pragma once

#include "html/view/core/View.h"

class CellIdInfoView : public View {
  public:
    CellIdInfoView() : View(nullptr) {}

    const std::string cellId = "16960";
    const std::string countryCode = "460";
    const std::string networkCode = "00";
    const std::string locationAreaCode = "20989";
    const std::string radioType = "gsm";
};
