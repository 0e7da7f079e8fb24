#include "html/view/core/native/DispatchView.h"

void DispatchView::shakeevent(int value) {
    const auto top = subviewAt(subviewCount() - 1);
    if (auto* const bar = dynamic_cast<AppManagerBarShake*>(top.get())) bar->manbarshakeEvent(value);
}
