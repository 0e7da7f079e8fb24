#include "platform/controls/AreaEditor.h"

#include <QElapsedTimer>
#include <QInputMethodEvent>
#include <QMimeData>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextEdit>

#include "platform/controls/UITextView.h"
#include "platform/views/HostedWidget.h"

class AreaEditor::Page : public QTextEdit {
  public:
    explicit Page(AreaEditor& editor) : editor_(&editor) {}

  private:
    bool isInUse() const { return editor_ && editor_->isActive(); }

    void inputMethodEvent(QInputMethodEvent* event) override {
        if (!isInUse()) return;
        editor_->noteComposing(*event);
        QTextEdit::inputMethodEvent(event);
    }

    void focusOutEvent(QFocusEvent* event) override {
        QTextEdit::focusOutEvent(event);
        if (isInUse()) editor_->noteFocusLost(*event);
    }

    bool focusNextPrevChild(bool forward) override { return isInUse() && editor_->passTab(forward); }

    /// Pasted lines look like typed ones, and are as far apart. At a zero the text would be cut later.
    void insertFromMimeData(const QMimeData* source) override {
        const QString text = source->text().remove(QChar::Null);
        if (text.isEmpty()) return;  // a picture, say, would only delete what is selected
        textCursor().insertText(text);
        ensureCursorVisible();
    }

    /// In a line, too, a press on selected text begins a new selection. Dragging the text would last until
    /// the button is up, though another page may have ended the edit by then.
    void mousePressEvent(QMouseEvent* event) override {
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
    WeakRef<AreaEditor> editor_;
};

AreaEditor::AreaEditor(UITextView& area) : EditorHost(area), area_(area), page_(new Page(*this)) {
    page_->setFrameShape(QFrame::NoFrame);
    page_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    page_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    page_->setAcceptRichText(false);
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
    QObject::connect(page_->verticalScrollBar(), &QScrollBar::valueChanged,
                     [&area] { area.setNeedsDisplay(); });
}

void AreaEditor::updateLook() {
    setLook(area_.font(), area_.textColor());
    spaceLines();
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
    const QRect caret = page_->cursorRect();
    const double scale = HostedWidget::scale();
    reveal({corner.x + caret.x() / scale, corner.y + caret.y() / scale, 1, caret.height() / scale});
}

void AreaEditor::setText(const std::string& text) {
    const QString now = lettersOf(text), before = shownText();
    if (isChanging_ || before == now) return;
    isChanging_ = true;
    const int place = cursorAfterChange(before, page_->textCursor().position(), now);
    fill(now);
    QTextCursor cursor = page_->textCursor();
    cursor.setPosition(place);
    page_->setTextCursor(cursor);
    isChanging_ = false;
}

void AreaEditor::moveCaretTo(CGPoint point, bool beginsEdit) {
    const QPoint place = host_->inWidget(point);
    isChanging_ = true;                                     // the page stays where it is under the finger
    if (beginsEdit) page_->moveCursor(QTextCursor::Start);  // from where areas draw their text themselves
    page_->setTextCursor(page_->cursorForPosition(place));
    isChanging_ = false;
}

CGRect AreaEditor::textArea() const {
    return area_.textRect();
}

/// With its non-breaking blanks, which toPlainText would turn into usual ones.
QString AreaEditor::shownText() const {
    QString text = page_->document()->toRawText();
    for (const QChar lineEnd : {QChar::ParagraphSeparator, QChar::LineSeparator}) text.replace(lineEnd, '\n');
    return text;
}

bool AreaEditor::delegateHandlesTab(bool forward) {
    return area_.textDelegate_ && area_.textDelegate_->textViewHandlesTab(area_, forward);
}
