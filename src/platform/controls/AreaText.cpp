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

int AreaText::pixelWidth(CGFloat width) {
    return std::max(1, static_cast<int>(width * HostedWidget::scale()));
}

void AreaText::draw(CGContext& context, const std::string& text, const CGRect& rect, const UIFont& font,
                    const UIColor& color, bool inMiddle) {
    if (text.empty() || rect.isEmpty()) return;
    const CGFloat rowHeight = font.lineHeight(), scale = HostedWidget::scale();
    QString letters = EditorHost::lettersOf(text);
    // Of a long text only the lines that are seen are broken, unless its middle has to be found. Hardly any
    // letters are narrower than a tenth of their height.
    const CGFloat most = (rect.size.height / rowHeight + 1) * (10 * rect.size.width / font.pointSize() + 1);
    if (!inMiddle) letters.truncate(static_cast<qsizetype>(std::min<CGFloat>(most, letters.size())));

    QTextDocument document;
    document.setUndoRedoEnabled(false);
    document.setDocumentMargin(0);
    document.setDefaultFont(EditorHost::scaledFont(font));
    document.setTextWidth(pixelWidth(rect.size.width));
    QTextCursor(&document).insertText(letters);
    document.size();  // breaks the lines
    std::vector<std::pair<QString, QTextLine>> lines;
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next())
        for (int i = 0; i < block.layout()->lineCount(); ++i) {
            const QTextLine line = block.layout()->lineAt(i);
            lines.emplace_back(block.text().mid(line.textStart(), line.textLength()), line);
        }

    const CGFloat height = rowHeight * static_cast<CGFloat>(lines.size());
    CGFloat top = rect.origin.y + (inMiddle ? std::floor((rect.size.height - height) / 2) : 0);
    context.saveGState();
    if (height > rect.size.height) context.clipToRect(rect);
    QPainter& painter = context.painter();
    painter.setPen(toQt(color));
    for (const auto& [shown, line] : lines) {
        if (top >= rect.bottom()) break;
        const QRectF place(rect.origin.x, top, line.naturalTextWidth() / scale, rowHeight);
        if (PaintedTexts::isRecording())
            PaintedTexts::add(painter, shown.toStdString(), place,
                              place.adjusted(0, font.ascender() / 2, 0, font.ascender() - rowHeight));
        painter.save();
        painter.translate(place.left(), top + font.ascender());
        painter.scale(1 / scale, 1 / scale);
        line.draw(&painter, {-line.naturalTextRect().x(), -line.y() - line.ascent()});
        painter.restore();
        top += rowHeight;
    }
    context.restoreGState();
}
