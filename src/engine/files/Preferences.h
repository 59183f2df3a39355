#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>

namespace Quillory {

/// The player's settings, stored by key in a file in the persistent data folder. The getters return `default_` if the
/// value is missing or has another type. `GetInt` and `GetFloat` also accept strings that contain a number.
class Preferences {
public:
    using Value = std::variant<int32_t, float, std::string>;

    static int32_t GetInt(const std::string& key, int32_t default_ = 0);
    static float GetFloat(const std::string& key, float default_ = 0);
    static std::string GetString(const std::string& key, const std::string& default_ = {});

    static void SetInt(const std::string& key, int32_t value);
    static void SetFloat(const std::string& key, float value);
    static void SetString(const std::string& key, const std::string& value);

    /// Returns the stored value, whatever its type. Empty if the key doesn't exist.
    static std::optional<Value> Find(const std::string& key);
    static void Set(const std::string& key, Value value);

    static bool HasKey(const std::string& key);
    static void DeleteKey(const std::string& key);
    static void DeleteAll();

    /// Writes the file if any value has changed. The game also saves the preferences when it is paused, quits or
    /// switches to another stage.
    static bool Save();
};

}  // namespace Quillory
