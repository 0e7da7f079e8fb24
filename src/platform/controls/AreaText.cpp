#include "platform/controls/AreaText.h"

#include <QTextBlock>
#include <QTextDocument>
#include <QTextLayout>
#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/controls/EditorHost.h"
#include "platform/graphics/PaintedTexts.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/views/HostedWidget.h"

static constexpr CGFloat AnyHeight = 1e9;

struct AreaText::Lines {
    QString text;
    QFont font;
    int width;  // in pixels of the window, as all that the document knows

    QTextDocument document;
    struct Line {
        QTextLine line;
        QString text;
    };
    std::vector<Line> all;
};

AreaText::AreaText(bool isLine) : isLine_(isLine) {}
AreaText::~AreaText() = default;

int AreaText::pixelWidth(CGFloat width) {
    return std::max(1, static_cast<int>(width * HostedWidget::scale()));
}

double AreaText::tabWidth() {
    return 80 * HostedWidget::scale();
}

const AreaText::Lines& AreaText::linesOf(const std::string& text, const UIFont& font, CGSize room) {
    QString letters = EditorHost::lettersOf(text);
    // Hardly any letters are narrower than a tenth of their height. Blanks at the end of a line take no room.
    CGFloat most = (room.height / font.lineHeight() + 1) * (10 * room.width / font.pointSize() + 1);
    const auto isBeyond = [&most](QChar letter) { return letter != ' ' && --most < 0; };
    letters.truncate(std::ranges::find_if(letters, isBeyond) - letters.begin());
    const QFont scaled = EditorHost::scaledFont(font);
    const int width = pixelWidth(room.width);
    if (lines_ && lines_->width == width && lines_->font == scaled && lines_->text == letters) return *lines_;

    lines_ = std::make_unique<Lines>(letters, scaled, width);
    QTextDocument& document = lines_->document;
    document.setUndoRedoEnabled(false);
    document.setDocumentMargin(0);
    document.setDefaultFont(scaled);
    QTextOption option = document.defaultTextOption();
    option.setTabStopDistance(tabWidth());
    if (isLine_) option.setWrapMode(QTextOption::NoWrap);
    document.setDefaultTextOption(option);
    document.setTextWidth(width);
    QTextCursor(&document).insertText(letters);
    document.size();  // breaks the lines
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next())
        for (int i = 0; i < block.layout()->lineCount(); ++i) {
            const QTextLine line = block.layout()->lineAt(i);
            lines_->all.push_back({line, block.text().mid(line.textStart(), line.textLength())});
        }
    return *lines_;
}

CGFloat AreaText::heightOf(const std::string& text, const UIFont& font, CGFloat width) {
    return font.lineHeight() * static_cast<CGFloat>(linesOf(text, font, {width, AnyHeight}).all.size());
}

void AreaText::draw(CGContext& context, const std::string& text, const CGRect& rect, const UIFont& font,
                    const UIColor& color, bool inMiddle) {
    if (text.empty() || rect.isEmpty()) return;
    const CGFloat rowHeight = font.lineHeight(), scale = HostedWidget::scale();
    const CGFloat height = inMiddle ? heightOf(text, font, rect.size.width) : rect.size.height;
    const Lines& lines = linesOf(text, font, {rect.size.width, inMiddle ? AnyHeight : height});
    const bool isTooLong = isLine_ && lines.all.front().line.naturalTextWidth() > lines.width;

    context.saveGState();
    if (isTooLong || rowHeight * static_cast<CGFloat>(lines.all.size()) > rect.size.height)
        context.clipToRect(rect);
    QPainter& painter = context.painter();
    const QRectF seen = painter.hasClipping() ? painter.clipBoundingRect() & toQt(rect) : toQt(rect);
    painter.setPen(toQt(color));
    CGFloat top = rect.origin.y + (inMiddle ? std::max(0.0, std::floor((rect.size.height - height) / 2)) : 0);
    for (const auto& [line, shown] : lines.all) {
        const QRectF place(rect.origin.x, std::exchange(top, top + rowHeight),
                           line.naturalTextWidth() / scale, rowHeight);
        if (place.bottom() <= seen.top()) continue;
        if (place.top() >= seen.bottom()) break;
        if (PaintedTexts::isRecording())
            PaintedTexts::add(painter, shown.toStdString(), place,
                              place.adjusted(0, font.ascender() / 2, 0, font.ascender() - rowHeight));
        painter.save();
        painter.translate(place.left(), place.top() + font.ascender());
        painter.scale(1 / scale, 1 / scale);
        line.draw(&painter, {-line.naturalTextRect().x(), -line.y() - line.ascent()});
        painter.restore();
    }
    context.restoreGState();
}
