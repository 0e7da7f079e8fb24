// The sheet of the handwriting screen: lines, and on them the written characters, each shrunk into a cell.
#pragma once

#include <vector>

#include "platform/views/UIView.h"

class RuledSheet : public UIView {
  public:
    using Images = std::vector<std::shared_ptr<UIImage>>;

    RuledSheet();

    const Images& characters() const { return characters_; }
    void setCharacters(Images characters);
    /// False when the sheet is full.
    bool add(const std::shared_ptr<UIImage>& character);
    /// False when it is empty.
    bool removeLast();

    /// The sheet as it is saved. A tablet's without the lines below the last character: pages show it small.
    std::shared_ptr<UIImage> picture();

    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    CGRect ruledArea() const;
    int perLineCount() const;
    int lineCount() const;
    CGRect cellOf(int index) const;

    const CGSize cell_;
    Images characters_;
};
