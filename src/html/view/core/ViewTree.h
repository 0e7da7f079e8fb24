// Finds views by what they are and not by their tag. T is a view class or a role: a small interface that a
// feature declares in its own folder and that its views derive from beside View.
#pragma once

#include <vector>

#include "html/view/core/BlockView.h"

/// The nearest T above a view, or null.
template <class T>
T* viewAbove(const View& view) {
    for (View* above = view.parent; above; above = above->parent) {
        if (auto* found = dynamic_cast<T*>(above)) return found;
    }
    return nullptr;
}

/// Visits a view and all below it in the order of the markup. The visitor leaves the tree as it is.
template <class Visitor>
void visitViews(View& view, const Visitor& visit) {
    visit(view);
    if (auto* block = dynamic_cast<BlockView*>(&view)) {
        for (const JRef<View*>& child : block->children) visitViews(*child, visit);
    }
}

/// Every T among a view and those below it.
template <class T>
std::vector<T*> viewsBelow(View& root) {
    std::vector<T*> found;
    visitViews(root, [&found](View& view) {
        if (auto* each = dynamic_cast<T*>(&view)) found.push_back(each);
    });
    return found;
}
