#include "engine/content/Json.h"

#include <rapidjson/error/en.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/reader.h>

#include "engine/base/Format.h"
#include "engine/content/JsonText.h"

namespace Quillory {

namespace {

constexpr size_t kMaxDepth = 200;

/// Builds the tree from the parser's events. Keeps a stack of lists and objects that haven't been closed yet.
class Builder : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Builder> {
public:
    bool Null() { return Add(Json()); }
    bool Bool(bool value) { return Add(value); }
    bool Int(int value) { return Add(int64_t(value)); }
    bool Uint(unsigned value) { return Add(int64_t(value)); }
    bool Int64(int64_t value) { return Add(value); }
    bool Uint64(uint64_t value) { return Add(static_cast<int64_t>(value)); }
    bool Double(double value) { return Add(value); }
    bool String(const char* text, rapidjson::SizeType length, bool) { return Add(std::string(text, length)); }
    bool Key(const char* text, rapidjson::SizeType length, bool) {
        mKeys.back().assign(text, length);
        return true;
    }
    bool StartObject() { return Open(Json::Members()); }
    bool StartArray() { return Open(Json::List()); }
    bool EndObject(rapidjson::SizeType) { return Close(); }
    bool EndArray(rapidjson::SizeType) { return Close(); }

    Json root;

private:
    bool Open(Json value) {
        if (mOpen.size() >= kMaxDepth) return false;
        mOpen.push_back(std::move(value));
        mKeys.emplace_back();
        return true;
    }
    bool Close() {
        Json closed = std::move(mOpen.back());
        mOpen.pop_back();
        mKeys.pop_back();
        return Add(std::move(closed));
    }
    /// Adds a complete value to the innermost list or object that is still open.
    bool Add(Json value) {
        if (mOpen.empty()) {
            root = std::move(value);
        } else if (auto* list = std::get_if<Json::List>(&mOpen.back().value)) {
            list->push_back(std::move(value));
        } else {
            // The parser reports the member's name before its value. The next name replaces it.
            std::get<Json::Members>(mOpen.back().value).emplace_back(mKeys.back(), std::move(value));
        }
        return true;
    }

    /// The lists and objects that haven't been closed yet, the innermost last.
    std::vector<Json> mOpen;
    /// For each entry of `mOpen`, the name of the object's member that is being read. Not used for lists.
    std::vector<std::string> mKeys;
};

using IndentingWriter = rapidjson::PrettyWriter<rapidjson::StringBuffer>;

/// Writes the value with everything that it contains. JSON has no infinite numbers, so they become null.
template <class Writer>
void Write(Writer& writer, const Json& json) {
    struct Visitor {
        Writer& writer;
        void operator()(std::monostate) { writer.Null(); }
        void operator()(bool value) { writer.Bool(value); }
        void operator()(int64_t value) { writer.Int64(value); }
        void operator()(double value) { std::isfinite(value) ? writer.Double(value) : writer.Null(); }
        void operator()(const std::string& value) { writer.String(value.data(), value.size()); }
        void operator()(const Json::List& values) {
            writer.StartArray();
            for (const Json& value : values) Write(writer, value);
            writer.EndArray();
        }
        void operator()(const Json::Members& members) {
            writer.StartObject();
            for (const auto& [name, value] : members) {
                writer.Key(name.data(), name.size());
                Write(writer, value);
            }
            writer.EndObject();
        }
    };
    std::visit(Visitor{writer}, json.value);
}

}  // namespace

std::optional<Json> Json::Parse(std::string_view text, std::string& error) {
    // Skip the byte order mark that some editors and scripts write at the start of a file.
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    rapidjson::MemoryStream stream(text.data(), text.size());
    rapidjson::Reader reader;
    Builder builder;
    constexpr unsigned kParseFlags = rapidjson::kParseIterativeFlag | rapidjson::kParseCommentsFlag |
                                     rapidjson::kParseValidateEncodingFlag | rapidjson::kParseFullPrecisionFlag;
    if (reader.Parse<kParseFlags>(stream, builder)) return std::move(builder.root);
    const size_t offset = std::min(reader.GetErrorOffset(), text.size());
    const rapidjson::ParseErrorCode code = reader.GetParseErrorCode();
    error = Format("line {0}: {1}", 1 + std::count(text.begin(), text.begin() + offset, '\n'),
                   code == rapidjson::kParseErrorTermination ? "nested too deeply" : GetParseError_En(code));
    return std::nullopt;
}

std::string Json::Print() const {
    rapidjson::StringBuffer buffer;
    IndentingWriter writer(buffer);
    writer.SetIndent(' ', 2);
    writer.SetFormatOptions(rapidjson::kFormatSingleLineArray);
    Write(writer, *this);
    return std::string(buffer.GetString(), buffer.GetSize()) + "\n";
}

std::string PrintCompact(const Json& json) {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    Write(writer, json);
    return {buffer.GetString(), buffer.GetSize()};
}

std::string PrintIndented(const Json& json, unsigned indent) {
    rapidjson::StringBuffer buffer;
    IndentingWriter writer(buffer);
    writer.SetIndent(' ', indent);
    Write(writer, json);
    return {buffer.GetString(), buffer.GetSize()};
}

std::optional<std::string> MemberText(const Json& json, std::string_view name) {
    const Json* member = json.Find(name);
    if (!member || member->IsNull() || member->Object() || member->Array()) return std::nullopt;
    return member->Text() ? *member->Text() : PrintCompact(*member);
}

const Json* Json::Find(std::string_view name) const {
    const Members* members = Object();
    if (!members) return nullptr;
    const auto found =
        std::find_if(members->begin(), members->end(), [&](const auto& entry) { return entry.first == name; });
    return found == members->end() ? nullptr : &found->second;
}

std::optional<double> Json::Number() const {
    if (const auto* whole = std::get_if<int64_t>(&value)) return static_cast<double>(*whole);
    if (const auto* real = std::get_if<double>(&value)) return *real;
    return std::nullopt;
}

}  // namespace Quillory
