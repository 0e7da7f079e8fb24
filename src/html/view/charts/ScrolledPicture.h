// The native view of page views that paint a picture larger than themselves.
#pragma once

#include "html/view/charts/ChartFont.h"

class View;

/// For createSysView: makes or re-frames the view's scroll view. A hidden view gets none.
void showScrolledPicture(View& view, Extent content);
