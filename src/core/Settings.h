#pragma once

#include <span>
#include <string>
#include <string_view>

namespace Quillory {

/// Options that are set with `--set NAME=VALUE` or an environment variable; Settings.cpp lists them all. Keys,
/// passwords and service addresses belong here: never hard-code them.
class Settings {
public:
    struct Entry {
        std::string_view name;
        std::string_view default_;
        std::string_view help;
    };

    static std::span<const Entry> All();
    /// Returns the value of a setting, or its default if it wasn't set. For an unknown name, logs an error and returns
    /// an empty string.
    static std::string Get(std::string_view name);
    /// Returns false if there is no setting of that name.
    static bool Set(std::string_view name, std::string value);

    /// Returns the environment variable for a setting: "QUILLORY_CIPHER_KEY" for "cipher-key".
    static std::string EnvironmentVariableOf(std::string_view name);
    /// Applies all settings that are given as environment variables.
    static void ReadEnvironment();
};

}  // namespace Quillory
