// Holds one view of a list: an item, the header, the footer or a face of a pull strip. Its native view isn't
// put into the list's, as other blocks' are: a cell of the list's table takes it when the row comes into
// sight.
#pragma once

#include <set>
#include <vector>

#include "html/view/core/BlockView.h"
#include "html/view/form/Field.h"

class ListRow : public BlockView {
  public:
    enum Margins { IgnoresMargins, KeepsSideMargins };

    /// None when the element has no view.
    static JRef<ListRow*> create(View& list, Element& content, Margins margins);

    /// Puts a control into the place of another one of its kind, in whose row it goes on with that one's
    /// attributes and look; the other one gets its place.
    static void exchange(View& control, View& other);

    View& content() const { return *children.front(); }
    /// Those that it was made with, in the template's order; null for what a script has taken away since, and
    /// for an input that is no field. What scripts have added isn't among them.
    std::vector<Field*> fields();
    /// Among those, also once it has gone; -1 for none.
    int placeOfField(const Element* element) const;
    /// Lays the content out for that width of the list, unless it still fits. Answers its height.
    int fit(int width);
    /// Fits the row and makes its native views, or moves them to their new places.
    void prepare(int width);
    /// The next "prepare" makes those that are missing.
    void needNativeViews() { needsNativeViews_ = true; }
    /// Whether a cell of the table shows the row.
    bool isInTable() const;

    std::shared_ptr<UIView> parentSysView() override { return nullptr; }
    PointExt GetContentOffSet() override;
    void resetAllAttrsAndStyle(bool force) override;

    /// A script has asked for something in it, and may have changed that.
    bool isKnownToScripts = false;

  private:
    ListRow(Element* own, Margins margins) : BlockView(own), margins_(margins) {}

    void noteFields(Element& within, const std::set<const Element*>& fields);

    Margins margins_;
    std::vector<JRef<Element*>> fields_;
    bool needsNativeViews_ = true;
    bool hasMoved_ = false;  // laid out since the native views were placed
};
