// The recommended apps as tiles, three to a row.
#pragma once

#include <functional>

#include "conn/store/NativeLocalAppManager.h"
#include "platform/views/UIView.h"

class AppGrid : public UIView {
  public:
    /// In place of the tiles before; of a longer list the first nine.
    void layoutAppIcon(const NativeApps& apps,
                       const std::function<void(const JRef<NApplicationInfo*>&)>& tapped);

    CGSize sizeThatFits(CGSize available) const override;
    void layoutSubviews() override;
};
