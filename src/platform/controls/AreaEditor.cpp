#include "platform/controls/AreaEditor.h"

#include <QElapsedTimer>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMimeData>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextEdit>
#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

#include "platform/controls/AreaText.h"
#include "platform/controls/UITextView.h"
#include "platform/views/HostedWidget.h"

/// The lines as other programs know them. Qt's toPlainText would also make usual blanks of non-breaking ones.
static QString plain(QString text) {
    for (const QChar lineEnd : {QChar::ParagraphSeparator, QChar::LineSeparator}) text.replace(lineEnd, '\n');
    return text;
}

class AreaEditor::Page : public QTextEdit {
  public:
    explicit Page(AreaEditor& editor) : editor_(&editor) {}

    /// What the user looks at: the caret, or what the mouse points to. A line that is half in sight stays in
    /// its place under the mouse, whose next move would else mark the text up to another line.
    QRect lookedAt() const {
        const QRect text = viewport()->rect();
        // The editor tells of its caret before it has scrolled there.
        QRect part = mouse_ ? QRect(*mouse_, QSize(1, 1)) : cursorRect();
        part.moveLeft(std::clamp(part.left(), text.left(), text.right()));
        part.moveTop(
            std::clamp(part.top(), text.top(), std::max(text.top(), text.bottom() + 1 - part.height())));
        return part;
    }

    /// The place that a finger means which comes down just above the first line or below the last one. Like
    /// the room further off, Qt takes that for the text's start or end.
    QPointF inLines(QPointF point) const {
        const QTextCursor place = cursorForPosition(point.toPoint());
        const QRectF line = cursorRect(place);
        const bool isAbove = place.atStart() && point.y() < line.top(),
                   isBelow = place.atEnd() && point.y() > line.bottom();
        const bool isNear = std::abs(point.y() - line.center().y()) < 1.5 * line.height();
        return (isAbove || isBelow) && isNear ? QPointF(point.x(), line.center().y()) : point;
    }

  private:
    bool isInUse() const { return editor_ && editor_->isActive(); }

    bool viewportEvent(QEvent* event) override {
        const auto* const mouse = dynamic_cast<QMouseEvent*>(event);
        const QScopedValueRollback pointed(mouse_,
                                           mouse ? std::optional(mouse->position().toPoint()) : std::nullopt);
        if (!mouse) return QTextEdit::viewportEvent(event);
        QMouseEvent meant(mouse->type(), inLines(mouse->position()), mouse->scenePosition(),
                          mouse->globalPosition(), mouse->button(), mouse->buttons(), mouse->modifiers(),
                          mouse->pointingDevice());
        const bool isTaken = QTextEdit::viewportEvent(&meant);
        event->setAccepted(meant.isAccepted());
        return isTaken;
    }

    void inputMethodEvent(QInputMethodEvent* event) override {
        if (isInUse() && editor_->noteComposing(*event)) QTextEdit::inputMethodEvent(event);
    }

    void focusOutEvent(QFocusEvent* event) override {
        QTextEdit::focusOutEvent(event);
        if (isInUse()) editor_->noteFocusLost(*event);
    }

    bool focusNextPrevChild(bool forward) override { return isInUse() && editor_->passTab(forward); }

    /// Other programs would take over how far the lines are apart here.
    QMimeData* createMimeDataFromSelection() const override {
        auto* const copied = new QMimeData;
        copied->setText(plain(textCursor().selectedText()));
        return copied;
    }

    /// Pasted lines look like typed ones, and are as far apart. At a zero the text would be cut later.
    void insertFromMimeData(const QMimeData* source) override {
        const QString text = source->text().remove(QChar::Null);
        if (text.isEmpty()) return;  // a picture, say, would only delete what is selected
        change([&text](QTextCursor& caret) { caret.insertText(text); });
    }

    /// On an empty line Qt would only take back how far the lines are apart.
    void keyPressEvent(QKeyEvent* event) override {
        const auto emoji = isInUse() ? editor_->emojiBefore(*event) : std::nullopt;
        if (isReadOnly() || (!emoji && !event->matches(QKeySequence::InsertParagraphSeparator)))
            return QTextEdit::keyPressEvent(event);
        change([&emoji](QTextCursor& caret) {
            if (!emoji) return caret.insertBlock();
            caret.setPosition(*emoji, QTextCursor::KeepAnchor);
            caret.removeSelectedText();
        });
        event->accept();
    }

    /// The caret has to hear of it, or its next step up or down would go by the column where it was.
    void change(const std::function<void(QTextCursor&)>& work) {
        QTextCursor caret = textCursor();
        work(caret);
        setTextCursor(caret);
        ensureCursorVisible();
    }

    /// In a line, too, a press on selected text begins a new selection. Dragging the text would last until
    /// the button is up, though another page may have ended the edit by then.
    void mousePressEvent(QMouseEvent* event) override {
        acceptComposed();
        const bool isPlain = event->button() == Qt::LeftButton && event->modifiers() == Qt::NoModifier;
        if (isPlain && textCursor().hasSelection())
            setTextCursor(cursorForPosition(event->position().toPoint()));
        QTextEdit::mousePressEvent(event);
    }

    /// What is left of a turn that has reached the last line doesn't go on to the page behind.
    void wheelEvent(QWheelEvent* event) override {
        const int line = verticalScrollBar()->value();
        QTextEdit::wheelEvent(event);
        const bool goesOn = turned_.isValid() && turned_.elapsed() < wheelRest;
        if (line == verticalScrollBar()->value() && !goesOn) return;
        turned_.start();
        event->accept();
    }

    static constexpr int wheelRest = 300;  // milliseconds
    QElapsedTimer turned_;
    std::optional<QPoint> mouse_;  // while one of its events is at work
    WeakRef<AreaEditor> editor_;
};

AreaEditor::AreaEditor(UITextView& area) : EditorHost(area), area_(area), page_(new Page(*this)) {
    page_->setFrameShape(QFrame::NoFrame);
    page_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    page_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    page_->setAcceptRichText(false);
    page_->setLineWrapMode(QTextEdit::FixedPixelWidth);
    page_->document()->setDocumentMargin(0);
    page_->viewport()->setAutoFillBackground(false);
    start(page_, [&area] { return area.textRect(); });
    fill(lettersOf(area.text()));  // only now, as a long text takes its time with each new look
    page_->moveCursor(QTextCursor::End);
    QObject::connect(page_, &QTextEdit::textChanged, [this, &area] {
        area.setNeedsDisplay();
        if (!isChanging_) area.userTyped(shownText().toStdString());
    });
    QObject::connect(page_, &QTextEdit::cursorPositionChanged, [this, &area] {
        area.setNeedsDisplay();
        if (!isChanging_) revealCaret();
    });
    // It may still move when the edit has ended.
    const auto tell = [editor = WeakRef<AreaEditor>(this)] {
        if (editor && editor->isActive()) editor->area_.measure();
    };
    QObject::connect(page_->verticalScrollBar(), &QScrollBar::valueChanged, tell);
    QObject::connect(page_->verticalScrollBar(), &QScrollBar::rangeChanged, tell);
}

void AreaEditor::scrollTo(CGFloat offset) {
    page_->verticalScrollBar()->setValue(static_cast<int>(std::lround(offset * HostedWidget::scale())));
}

/// Its place on the screen may be a pixel wider, which would be enough for another word.
void AreaEditor::setLineWidth() {
    const int width = AreaText::pixelWidth(area_.textRect().size.width);
    if (width != page_->lineWrapColumnOrWidth()) page_->setLineWrapColumnOrWidth(width);
}

void AreaEditor::tellLength() {
    setLineWidth();
    const QScrollBar& bar = *page_->verticalScrollBar();
    const double scale = HostedWidget::scale();
    const CGSize seen = area_.bounds().size;
    area_.setContentSize({seen.width, seen.height + bar.maximum() / scale});
    const auto asked = static_cast<int>(std::lround(area_.contentOffset().y * scale));
    const int now = std::min(bar.value(), bar.maximum());
    if (std::clamp(asked, 0, bar.maximum()) == now) return;  // a part of a pixel off, or beyond the ends
    // Exactly at the end, or the wheel would find that there is still a way to go.
    const CGFloat end = area_.contentSize().height - seen.height;
    area_.setContentOffset({0, now == bar.maximum() ? end : now / scale});
}

void AreaEditor::updateLook() {
    setLook(area_.font(), area_.textColor());
    spaceLines();
    setLineWidth();
    page_->setTabStopDistance(AreaText::tabWidth());
}

/// Lines are as far apart as the area draws them itself, Chinese ones too.
void AreaEditor::spaceLines() {
    QTextBlockFormat lines;
    lines.setLineHeight(area_.font().lineHeight() * HostedWidget::scale(), QTextBlockFormat::FixedHeight);
    QTextCursor all(page_->document());
    if (all.blockFormat().lineHeight() == lines.lineHeight()) return;  // the user can still undo
    page_->setUndoRedoEnabled(false);                                  // not a change of the user's
    all.select(QTextCursor::Document);
    all.mergeBlockFormat(lines);
    page_->setUndoRedoEnabled(true);
}

/// Shows another text, which isn't a change of the user's.
void AreaEditor::fill(const QString& text) {
    page_->clear();
    spaceLines();  // the others will be like the first
    page_->setUndoRedoEnabled(false);
    QTextCursor(page_->document()).insertText(text);
    page_->setUndoRedoEnabled(true);
}

/// The user types.
void AreaEditor::revealCaret() {
    const CGPoint corner = textArea().origin;
    const QRect part = page_->lookedAt();
    const double scale = HostedWidget::scale();
    reveal({corner.x + part.x() / scale, corner.y + part.y() / scale, 1, part.height() / scale});
}

void AreaEditor::setText(const std::string& text) {
    const QString now = lettersOf(text), before = shownText();
    if (isChanging_ || before == now) return;
    isChanging_ = true;
    const int place = cursorAfterChange(before, page_->textCursor().position(), now);
    fill(now);
    setCaret(place, place);
    isChanging_ = false;
}

void AreaEditor::moveCaretTo(CGPoint point, bool beginsEdit) {
    isChanging_ = true;                                     // the page stays where it is under the finger
    if (beginsEdit) page_->moveCursor(QTextCursor::Start);  // from where areas draw their text themselves
    page_->setTextCursor(page_->cursorForPosition(page_->inLines(host_->inWidget(point)).toPoint()));
    isChanging_ = false;
    callKeyboard();
}

int AreaEditor::caret() const {
    return page_->textCursor().position();
}

int AreaEditor::selectedFrom() const {
    return page_->textCursor().anchor();
}

void AreaEditor::setCaret(int place, int selectedFrom) {
    QTextCursor cursor = page_->textCursor();
    cursor.setPosition(selectedFrom);
    cursor.setPosition(place, QTextCursor::KeepAnchor);
    page_->setTextCursor(cursor);
}

CGRect AreaEditor::textArea() const {
    return area_.textRect();
}

QString AreaEditor::shownText() const {
    return plain(page_->document()->toRawText());
}

bool AreaEditor::delegateHandlesTab(bool forward) {
    return area_.textDelegate_ && area_.textDelegate_->textViewHandlesTab(area_, forward);
}
