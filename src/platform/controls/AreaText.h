// The text of an area, in the lines in which its editor shows it: nothing moves or goes out of sight as an
// edit begins and ends. Keeps the lines from one painting to the next.
#pragma once

#include <memory>
#include <string>

#include "platform/graphics/UIFont.h"

class CGContext;
class UIColor;

class AreaText {
  public:
    /// Of an editor with a single line: what is too long is cut, and only line ends begin another one.
    explicit AreaText(bool isLine = false);
    ~AreaText();

    void draw(CGContext& context, const std::string& text, const CGRect& rect, const UIFont& font,
              const UIColor& color, bool inMiddle = false);
    CGFloat heightOf(const std::string& text, const UIFont& font, CGFloat width);

    // ---- In pixels of the window, also for the editor.
    /// Of a line, wherever in the window it lies.
    static int pixelWidth(CGFloat width);
    static double tabWidth();

  private:
    struct Lines;
    /// Of a long text at least as many as fill the height.
    const Lines& linesOf(const std::string& text, const UIFont& font, CGSize room);
    const bool isLine_;
    std::unique_ptr<Lines> lines_;
};
