#include "platform/base/WeakRef.h"

void LifeSign::release() {
    if (shared_->holders.fetch_sub(1, std::memory_order_acq_rel) == 1) delete shared_;
}

const LifeSign& Weakable::life() const {
    if (!life_.shared_) life_.shared_ = new LifeSign::Shared;
    return life_;
}
