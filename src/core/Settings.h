#pragma once

#include <span>
#include <string>
#include <string_view>

namespace Quillory {

/// What whoever runs the game may choose: `--set NAME=VALUE`, or a variable of the environment. Keys, passwords and
/// addresses of services stand here and nowhere in the code. All of them are listed in Settings.cpp.
class Settings {
public:
    struct Entry {
        std::string_view name;
        std::string_view default_;
        std::string_view help;
    };

    static std::span<const Entry> All();
    /// The default where nothing was set. An unknown name is an error line and empty.
    static std::string Get(std::string_view name);
    /// False for an unknown name.
    static bool Set(std::string_view name, std::string value);

    /// "QUILLORY_CIPHER_KEY" for "cipher-key".
    static std::string VariableOf(std::string_view name);
    /// Sets what the environment holds.
    static void ReadEnvironment();
};

}  // namespace Quillory
