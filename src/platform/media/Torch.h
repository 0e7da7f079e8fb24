// The light beside the camera. On a device without one switching does nothing.
#pragma once

namespace Torch {

bool isOn();
void setOn(bool on);

/// A device that has a torch, whatever the machine has. For tests.
void simulate(bool simulated);

}  // namespace Torch
