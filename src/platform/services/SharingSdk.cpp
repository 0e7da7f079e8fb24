#include "platform/services/SharingSdk.h"

SharingSdk& SharingSdk::chat() {
    static SharingSdk sdk;
    return sdk;
}

SharingSdk& SharingSdk::microblog() {
    static SharingSdk sdk;
    return sdk;
}

SharingSdk& SharingSdk::tencentMicroblog() {
    static SharingSdk sdk;
    return sdk;
}

void SharingSdk::setBackend(std::shared_ptr<Backend> backend) {
    backend_ = std::move(backend);
    client_ = {};
}

bool SharingSdk::send(const Request& request, Answered answered) {
    if (isUsable()) backend_->send(client_, request, std::move(answered));
    return isUsable();
}
