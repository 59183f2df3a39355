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
    /// The value that was set, else the default. An unknown name is an error line and gives the empty text.
    static std::string Get(std::string_view name);
    /// Sets a value by the name of its setting; false for an unknown name.
    static bool Set(std::string_view name, std::string value);

    /// The variable of the environment that sets it: "QUILLORY_CIPHER_KEY" for "cipher-key".
    static std::string VariableOf(std::string_view name);
    /// Sets what the variables of the environment hold.
    static void ReadEnvironment();
};

}  // namespace Quillory
