#include "html/js/controls/charts/JSCanvasValue.h"

#include <climits>
#include <cmath>
#include <optional>

#include "html/PageLinks.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/charts/CanvasView.h"
#include "html/view/text/WrappedText.h"
#include "markup/HtmlIds.h"
#include "os/base/Integer.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"

using enum ScriptProperty::Access;

namespace {

constexpr int FontSize = 14;

unsigned colorOf(const ScriptArgument& value) {
    return Utils::parseColorStr(value.text(), 0);
}

std::optional<RectExt> rectOf(const ScriptArgument& value) {
    const auto* holder = value.native<JSRectValue>();
    if (!holder) return {};
    const RectExt& rect = holder->rect;
    return RectExt(limitedLength(rect.x), limitedLength(rect.y), limitedLength(rect.width),
                   limitedLength(rect.height));
}

/// Rounded; none for what is no number of 32 bits.
std::optional<int> coordinateOf(const ScriptArgument& value) {
    double number = 0;
    if (!value.toNumber(number) || !(number >= INT_MIN && number <= INT_MAX)) return {};
    return limitedLength(std::floor(number + 0.5));
}

template <class Drawing>
void draw(CanvasView& canvas, Drawing drawing) {
    const JRef<Graphics*> graphics = canvas.getGraphics();
    if (!graphics) return;
    drawing(*graphics);
    canvas.update();
}

void drawImage(CanvasView& canvas, ScriptCall& call) {
    const JRef<String*> path = call[0].text();
    const std::optional<RectExt> rect = rectOf(call[1]);
    if (isEmpty(path) || !rect) return;
    const JRef<ImageExt*> image =
        ImageExt::LoadImageFromFile(Utils::getAbsolutionPath(path, canvas.getPage()));
    draw(canvas, [&](Graphics& graphics) { graphics.drawImage(image, *rect); });
}

ScriptValue drawLine(CanvasView& canvas, ScriptCall& call) {
    enum { X1, Y1, X2, Y2, Width, Count };  // the width must be given, but a line is one pixel wide
    const unsigned color = colorOf(call[0]);
    int at[Count];
    for (int i = 0; i < Count; ++i) {
        const std::optional<int> number = coordinateOf(call[i + 1]);
        if (!number) return i == Y2 ? call.fail("can't convert y2 to an integer") : ScriptValue();
        at[i] = *number;
    }
    draw(canvas,
         [&](Graphics& graphics) { graphics.drawLine(color, at[X1], at[Y1], at[X2], at[Y2], 1, true); });
    return {};
}

ScriptValue drawRect(CanvasView& canvas, ScriptCall& call) {
    const unsigned color = colorOf(call[0]);
    const std::optional<RectExt> rect = rectOf(call[1]);
    if (!rect) return call.fail();
    draw(canvas, [&](Graphics& graphics) { graphics.drawRectangle(*rect, color); });
    return {};
}

void fillRect(CanvasView& canvas, ScriptCall& call) {
    const unsigned color = colorOf(call[0]);
    if (const std::optional<RectExt> rect = rectOf(call[1]))
        draw(canvas, [&](Graphics& graphics) { graphics.fillRectangle(color, *rect); });
}

void drawString(CanvasView& canvas, ScriptCall& call) {
    JRef<String*> text = call[0].text();
    if (isEmpty(text)) return;
    const unsigned color = colorOf(call[1]);
    const auto number = [&](int index) { return limitedLength(Integer::parseInt(*call[index].text())); };
    RectExt rect{number(2), number(3), number(4), number(5)};
    const JRef<String*> align = call[6].text();
    const JRef<Font*> font = ResMng::getFont(0, FontSize);
    text = WrappedText::within(*font, text, rect.width, rect.height);
    int alignment = align->equalsIgnoreCase("center") ? AlignCenter : AlignLeft;
    if (align->equalsIgnoreCase("right")) {
        // Lines go to the right only where they are placed one by one; without spare height they stay on top.
        alignment = AlignRight | AlignMiddle;
        rect.height = std::min(rect.height, font->measureText(text, rect.width)->height);
    }
    draw(canvas, [&](Graphics& graphics) { graphics.drawString(font, text, rect, color, alignment); });
}

ScriptValue getClientRect(CanvasView& canvas) {
    const JRef<JSRectValue*> holder = new JSRectValue;
    holder->rect = {0, 0, canvas.attributeSize(AttrWidth), canvas.attributeSize(AttrHeight)};
    return JSRectValue::rectClass_.of(holder);
}

template <int RectExt::*Field>
ScriptProperty rectField(const char* name, int tinyId) {
    return {name, tinyId, Enumerable, [](JSRectValue& holder) { return holder.rect.*Field; },
            [](JSRectValue& holder, ScriptArgument value) { holder.rect.*Field = JSVALTOINT(value, 0); }};
}

}  // namespace

const ScriptClass JSCanvasValue::canvasClass_{
    .name = "canvas",
    .base = &JSElementValue::elementClass_,
    .properties = {{"disabled", 0, Enumerable},
                   {"width", 1, Enumerable,
                    [](CanvasView& canvas) { return canvas.attributeSize(AttrWidth); }},
                   {"height", 2, Enumerable,
                    [](CanvasView& canvas) { return canvas.attributeSize(AttrHeight); }},
                   {"className", 3, Enumerable},
                   {"dir", 4, Enumerable},
                   {"lang", 5, Enumerable},
                   {"title", 6, Enumerable}},
    .methods =
        {{"drawImage(path, rect)", drawImage},
         {"drawLine(color, x1, y1, x2, y2, width) // the width must be there, but a line is one pixel wide",
          drawLine},
         {"drawRect(color, rect) // canvas.drawRect('#ff0000', canvas.getClientRect())", drawRect},
         {"clearScreen() // seen only with the next drawing: canvas.fillRect('white', "
          "canvas.getClientRect())",
          [](CanvasView& canvas) { canvas.clearScreen(); }},
         {"drawString(text, color, x, y, width, height, align?) // 'left', 'center' or 'right'", drawString},
         {"fillRect(color, rect)", fillRect},
         {"getClientRect() -> rect // write whole numbers into it: a fraction becomes 0", getClientRect,
          ScriptMethod::NeedsNoLayout}},
};

const ScriptClass JSRectValue::rectClass_{
    .name = "rect",
    .properties = {rectField<&RectExt::x>("x", 0), rectField<&RectExt::y>("y", 1),
                   rectField<&RectExt::width>("width", 2), rectField<&RectExt::height>("height", 3)},
};
