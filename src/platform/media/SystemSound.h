// Short signals: a sound that plays to its end by itself, and the vibration of devices that have one.
#pragma once

#include <functional>
#include <string>

namespace SystemSound {

/// False when there is no such file.
bool play(const std::string& path);
void vibrate();

/// Hears each signal in the machine's place: the sound's path, or "vibration". For tests; empty ends that.
void setListener(std::function<void(const std::string& signal)> listener);

}  // namespace SystemSound
