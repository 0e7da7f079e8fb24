#include "Classes/manage/downloads/DownloadCells.h"

#include "Classes/common/ActionButton.h"
#include "Classes/common/Look.h"
#include "platform/controls/UIImageView.h"
#include "platform/controls/UIProgressView.h"

namespace {
constexpr CGFloat IconSize = 48;
constexpr CGFloat TextLeft = 70;
constexpr CGFloat Side = 12;
constexpr CGFloat PercentWidth = 34;
}  // namespace

DownloadedTableViewCell::DownloadedTableViewCell(const char* identifier)
    : ListCell(identifier),
      icon_(std::make_shared<UIImageView>(CGRect(Side, (Height - IconSize) / 2, IconSize, IconSize))),
      name_(Look::label(Look::Text::Strong, {}, 2)),
      size_(Look::label(Look::Text::Detail)) {
    icon_->setContentMode(UIViewContentMode::ScaleAspectFit);
    addSubview(icon_);
    addSubview(name_);
    addSubview(size_);
}

void DownloadedTableViewCell::show(const DownloadEntry& entry, const DownloadLook& look) {
    setBackgroundColor(look.color("background-color", Palette::Surface));
    setHighlightColor(look.color("background-click-color", Palette::AccentTint));
    setLine(look.color("border-color", Palette::Separator), TextLeft);
    icon_->setImage(look.icon(entry));
    name_->setText(entry.fileName);
    name_->setTextColor(look.color("color", Palette::Text));
    countsBytes_ = look.countsBytes;
    size_->setText(DownloadLook::sizeText(entry.totalBytes, countsBytes_));
    size_->setTextColor(look.color("sndcolor", Palette::SecondaryText));
    setNeedsLayout();
}

void DownloadedTableViewCell::layoutSubviews() {
    ListCell::layoutSubviews();
    placeTexts(*name_, *size_, TextLeft, contentView()->frame().right() - TextLeft - Side);
}

// ---- Still coming

DownloadingCellForIphone::DownloadingCellForIphone(const char* identifier)
    : DownloadedTableViewCell(identifier),
      percent_(Look::label(Look::Text::Caption)),
      bar_(std::make_shared<UIProgressView>()),
      cancel_(
          std::make_shared<ActionButton>(ActionButton::Kind::Secondary, NSLocalizedString("common.cancel"))) {
    name_->setNumberOfLines(1);
    name_->setLineBreakMode(UILineBreakModeMiddleTruncation);
    size_->setFont(percent_->font());
    percent_->setTextAlignment(UITextAlignmentRight);
    cancel_->setCompact();
    addSubview(bar_);
    addSubview(percent_);
    addSubview(cancel_);
}

void DownloadingCellForIphone::show(const DownloadEntry& entry, const DownloadLook& look) {
    DownloadedTableViewCell::show(entry, look);
    setHighlightColor(backgroundColor());
    percent_->setTextColor(size_->textColor());
    bar_->setProgressTintColor(look.color("startcolor", Palette::Accent));
    bar_->setTrackTintColor(look.color("endcolor", Palette::Separator));
    processCellData(entry);
}

void DownloadingCellForIphone::processCellData(const DownloadEntry& progress) {
    const auto total = static_cast<double>(progress.totalBytes);
    const bool isKnown = total > 0;  // not every server tells it
    bar_->setProgress(isKnown ? static_cast<double>(progress.currentBytes) / total : 0);
    size_->setText(DownloadLook::sizeText(progress.currentBytes, false) +
                   (isKnown ? "/" + DownloadLook::sizeText(progress.totalBytes, countsBytes_) : ""));
    percent_->setText(isKnown ? std::to_string(static_cast<int>(bar_->progress() * 100)) + "%" : "");
}

void DownloadingCellForIphone::layoutSubviews() {
    ListCell::layoutSubviews();
    const CGSize button = cancel_->frame().size;
    cancel_->setFrame(
        {{contentView()->frame().right() - Side - button.width, (Height - button.height) / 2}, button});
    const CGFloat width = cancel_->frame().origin.x - Side - TextLeft;
    name_->setFrame({TextLeft, 11, width, 22});
    bar_->setFrame({TextLeft, 38, width, 6});
    const CGFloat percent = percent_->isHidden() ? 0 : PercentWidth;
    size_->setFrame({TextLeft, 50, width - percent, 18});
    percent_->setFrame({TextLeft + width - percent, 50, percent, 18});
}
