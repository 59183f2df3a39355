#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>

namespace Quillory {

/// The player's settings: a number or string for each key, in a file in the persistent data folder. If a value is
/// missing or has another type, the default is returned. A string that contains a number can also be read as a number.
class Preferences {
public:
    using Value = std::variant<int32_t, float, std::string>;

    static int32_t GetInt(const std::string& key, int32_t default_ = 0);
    static float GetFloat(const std::string& key, float default_ = 0);
    static std::string GetString(const std::string& key, const std::string& default_ = {});

    static void SetInt(const std::string& key, int32_t value);
    static void SetFloat(const std::string& key, float value);
    static void SetString(const std::string& key, const std::string& value);

    /// Returns a value of any type.
    static std::optional<Value> Find(const std::string& key);
    static void Set(const std::string& key, Value value);

    static bool HasKey(const std::string& key);
    static void DeleteKey(const std::string& key);
    static void DeleteAll();

    /// Writes the file if anything has changed. This also happens when the game pauses, quits or switches to another
    /// stage.
    static bool Save();
};

}  // namespace Quillory
