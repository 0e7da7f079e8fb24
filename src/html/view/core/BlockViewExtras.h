// What only few of a page's blocks need: those with a native view or with many children. For BlockView's own
// files.
#pragma once

#include "html/view/core/BlockView.h"

struct BlockView::Extras {
    std::shared_ptr<canvas> paper;  // in the native view, under the children's: what the block paints
    WeakRef<View> topStrip;         // children for pulling to refresh
    WeakRef<View> bottomStrip;
    /// What the finger went down on, up to this block, and where each stood in the window then.
    std::vector<std::pair<WeakRef<View>, CGPoint>> touched;
    bool hasOpenedEdge = false;  // the drag that is under way has opened the link of an edge
    /// For long contents: down to which y the children up to each one reach, and where those from it on
    /// start.
    std::vector<std::pair<int, int>> rows;
};
