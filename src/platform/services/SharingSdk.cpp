#include "platform/services/SharingSdk.h"

SharingSdk& SharingSdk::chat() {
    static SharingSdk sdk;
    return sdk;
}

SharingSdk& SharingSdk::microblog() {
    static SharingSdk sdk;
    return sdk;
}
