// The client's own look: what controls show without a theme, and what its screens, pages and dialogs use.
// Colours are 0xAARRGGBB, lengths and type sizes are dp.
#pragma once

namespace Palette {

constexpr unsigned Accent = 0xff2f7de1;
constexpr unsigned AccentPressed = 0xff2565b8;
constexpr unsigned AccentTint = 0xffe8f0fc;  // behind a pressed or chosen row
constexpr unsigned OnAccent = 0xffffffff;
constexpr unsigned Text = 0xff26323f;
constexpr unsigned SecondaryText = 0xff6b7785;
constexpr unsigned DisabledText = 0xffa9b2bd;  // hints in empty fields too
constexpr unsigned Background = 0xfff3f5f8;
constexpr unsigned Surface = 0xffffffff;  // cards, rows, fields
constexpr unsigned DisabledSurface = 0xffeef1f5;
constexpr unsigned Border = 0xffcbd3dd;
constexpr unsigned Separator = 0xffe3e8ee;
constexpr unsigned Danger = 0xffd9433b;
constexpr unsigned Success = 0xff2e9e5b;

constexpr int ControlRadius = 8;
constexpr int CardRadius = 12;
constexpr int Gap = 8;
constexpr int Margin = 16;
constexpr int TouchHeight = 44;

constexpr int TitleSize = 18;
constexpr int BodySize = 16;
constexpr int DetailSize = 14;
constexpr int CaptionSize = 12;

}  // namespace Palette
