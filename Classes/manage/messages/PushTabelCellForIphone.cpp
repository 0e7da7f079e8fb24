#include "Classes/manage/messages/PushTabelCellForIphone.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"

namespace {
constexpr CGFloat IconSize = 44;
}  // namespace

PushTabelCellForIphone::PushTabelCellForIphone(const char* identifier)
    : ListCell(identifier),
      icon_(std::make_shared<IconView>(Icon::Mail, UIColor())),
      title_(Look::label(Look::Text::Strong, {}, 2)),
      time_(Look::label(Look::Text::Caption)) {
    addSubview(icon_);
    addSubview(title_);
    addSubview(time_);
    setLine(Look::color(Palette::Separator), TextLeft);
    setAccessoryType(UITableViewCellAccessoryType::DisclosureIndicator);
}

void PushTabelCellForIphone::show(const PushInfo& message) {
    icon_->setIcon(message.hasAttachment ? Icon::Attachment : Icon::Mail);
    icon_->setColor(Look::color(message.isRead ? Palette::SecondaryText : Palette::OnAccent));
    icon_->setTile(Look::color(message.isRead ? Palette::DisabledSurface : Palette::Accent), IconSize / 2);
    title_->setFont(Look::font(message.isRead ? Look::Text::Body : Look::Text::Strong));
    title_->setText(message.title);
    time_->setText(Bridge::getDateValue(message.updated));
    setNeedsLayout();
}

void PushTabelCellForIphone::layoutSubviews() {
    icon_->setFrame({Palette::Margin, (bounds().size.height - IconSize) / 2, IconSize, IconSize});
    placeTexts(*title_, *time_, TextLeft, contentView()->frame().right() - TextLeft);
}
