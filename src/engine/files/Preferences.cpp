#include "engine/files/Preferences.h"

#include <charconv>
#include <cmath>
#include <filesystem>
#include <rapidjson/document.h>
#include <rapidjson/writer.h>

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/math/Numbers.h"

namespace Quillory {

namespace {

using Value = Preferences::Value;

struct PreferenceState {
    std::map<std::string, Value> values;
    bool loaded = false;
    bool changed = false;
    /// Whether the file exists but couldn't be read, for example because of a disk error.
    bool hasUnreadableFile = false;
};

/// Returns the path of the preferences file. It isn't in a subfolder, because subfolders are cleared when a new version
/// starts.
std::string PathOfFile() {
    return Folders::PersistentData() + "/Preferences.json";
}

/// Reads the content of the preferences file. Returns false if it is malformed. Doesn't use `Json`, which only accepts
/// valid UTF-8: scripts may store any bytes.
bool ReadValues(const std::string& bytes, std::map<std::string, Value>& values) {
    rapidjson::Document file;
    file.Parse<rapidjson::kParseNanAndInfFlag | rapidjson::kParseIterativeFlag>(bytes.data(), bytes.size());
    if (file.HasParseError() || !file.IsObject()) return false;
    for (const auto& [name, value] : file.GetObject()) {
        std::string key(name.GetString(), name.GetStringLength());
        if (value.IsInt()) values[key] = value.GetInt();
        else if (value.IsNumber()) values[key] = static_cast<float>(value.GetDouble());
        else if (value.IsString()) values[key] = std::string(value.GetString(), value.GetStringLength());
    }
    return true;
}

void Load(PreferenceState& state) {
    const std::string path = PathOfFile();
    const auto bytes = Files::Read(path);
    state.hasUnreadableFile = !bytes && (Files::Exists(path) || Files::FolderExists(path));
    if (!bytes || ReadValues(*bytes, state.values)) return;
    Files::Write(path + ".broken", *bytes);
    Debug::LogError("Broken preferences, kept as {0}.broken", path);
}

/// Renames a preferences file that couldn't be read, instead of overwriting it. The file contains a guest's login ID,
/// and may become readable again. Returns false if the file can't be renamed.
bool SetAsideUnreadable(const std::string& path) {
    std::error_code failure;
    Files::Delete(path + ".broken");
    std::filesystem::rename(path, path + ".broken", failure);
    if (!failure) Debug::LogError("Unread preferences, kept as {0}.broken", path);
    return !failure;
}

PreferenceState& State() {
    PreferenceState& state = Runtime::State<PreferenceState>();
    if (!state.loaded) {
        // Set `loaded` first. If the file is malformed, `Load` logs an error, and a log listener that reads a
        // preference would call `Load` again.
        state.loaded = true;
        Load(state);
    }
    return state;
}

template <class T>
T Get(const std::string& key, const T& default_) {
    const auto found = State().values.find(key);
    const T* value = found == State().values.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : default_;
}

/// If the stored string contains a number, returns that number. Needed because scripts store all values as strings.
std::optional<double> NumberInText(const std::string& key) {
    const auto found = State().values.find(key);
    const auto* text = found == State().values.end() ? nullptr : std::get_if<std::string>(&found->second);
    if (!text) return std::nullopt;
    double number = 0;
    const char* end = text->data() + text->size();
    const auto [next, failure] = std::from_chars(text->data(), end, number);
    return failure == std::errc() && next == end && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

using Writer = rapidjson::Writer<rapidjson::StringBuffer, rapidjson::UTF8<>, rapidjson::UTF8<>, rapidjson::CrtAllocator,
                                 rapidjson::kWriteNanAndInfFlag>;

void WriteValue(Writer& writer, const Value& value) {
    if (const auto* number = std::get_if<int32_t>(&value)) writer.Int(*number);
    else if (const auto* real = std::get_if<float>(&value)) writer.Double(*real);
    else if (const auto* text = std::get_if<std::string>(&value)) writer.String(text->data(), text->size());
}

}  // namespace

int32_t Preferences::GetInt(const std::string& key, int32_t default_) {
    const std::optional<double> number = NumberInText(key);
    if (!number) return Get(key, default_);
    return *number == ToInt(*number) ? ToInt(*number) : default_;
}

float Preferences::GetFloat(const std::string& key, float default_) {
    const std::optional<double> number = NumberInText(key);
    return number ? static_cast<float>(*number) : Get(key, default_);
}

std::string Preferences::GetString(const std::string& key, const std::string& default_) {
    return Get(key, default_);
}

void Preferences::SetInt(const std::string& key, int32_t value) {
    Set(key, value);
}

void Preferences::SetFloat(const std::string& key, float value) {
    Set(key, value);
}

void Preferences::SetString(const std::string& key, const std::string& value) {
    Set(key, value);
}

std::optional<Preferences::Value> Preferences::Find(const std::string& key) {
    const auto found = State().values.find(key);
    return found == State().values.end() ? std::nullopt : std::optional(found->second);
}

void Preferences::Set(const std::string& key, Value value) {
    State().values[key] = std::move(value);
    State().changed = true;
}

bool Preferences::HasKey(const std::string& key) {
    return State().values.contains(key);
}

void Preferences::DeleteKey(const std::string& key) {
    if (State().values.erase(key)) State().changed = true;
}

void Preferences::DeleteAll() {
    State().values.clear();
    State().changed = true;
}

bool Preferences::Save() {
    if (!State().changed) return true;
    // Keep the unreadable file under another name. If that fails, it is overwritten below.
    if (State().hasUnreadableFile && SetAsideUnreadable(PathOfFile())) State().hasUnreadableFile = false;

    rapidjson::StringBuffer buffer;
    Writer writer(buffer);
    writer.StartObject();
    for (const auto& [key, value] : State().values) {
        writer.Key(key.data(), key.size());
        WriteValue(writer, value);
    }
    writer.EndObject();

    const bool saved = Files::Write(PathOfFile(), {buffer.GetString(), buffer.GetSize()});
    State().changed = !saved;
    return saved;
}

}  // namespace Quillory
