#include "os/crypto/DeploymentKeys.h"

#include "platform/device/NSBundle.h"

DeploymentKeys DeploymentKeys::load() {
    const auto path = NSBundle::mainBundle().pathForResource("deploymentkeys", "plist");
    const PropertyList file = path ? PropertyList::readDictionary(*path) : PropertyList();
    return {file["bodykey"].text(), file["rsamodulus"].text(), file["aeskey"].text(),
            file["geocodinghost"].text(), file["geocodingkey"].text()};
}
