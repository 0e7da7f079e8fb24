// Passwords that the client remembers for its user: in a file of their own that only the user can read,
// outside the storage root, so that neither pages nor log reports reach them.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace SecretStore {

/// Empty when there is none.
std::string secret(const std::string& name);
/// An empty value forgets it. False when it couldn't be written.
bool keep(const std::string& name, const std::string& value);
/// A random key of this installation, 16 bytes, made when it is first asked for. Empty when it can't be
/// read or kept.
std::string key(const std::string& name);
/// A text that only this installation reads again, with the key of that name. Empty when no key can be kept.
std::string seal(const std::string& text, const std::string& keyName);
/// Empty when the key is another by now; none while it can't be read.
std::optional<std::string> unseal(std::string_view sealed, const std::string& keyName);
/// False when they are still there.
bool forgetAll();

}  // namespace SecretStore
