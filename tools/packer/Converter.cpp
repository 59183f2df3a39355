#include "Converter.h"

#include "engine/base/Error.h"

namespace Quillory {

namespace {

std::vector<Converter>& Converters() {
    static std::vector<Converter> converters;
    return converters;
}

}  // namespace

void BundleDraft::Add(const Source& source, std::string_view kind, std::string bytes) {
    writer.Add(source.AssetName(), std::string(kind), std::move(bytes), source.Title());
    built.assetPaths.push_back(source.AssetName());
    built.relativePaths.push_back(source.relativePath);
}

const Converter* Converter::Of(const std::string& extension) {
    for (const Converter& converter : Converters()) {
        if (converter.extension == extension) return &converter;
    }
    return nullptr;
}

ConverterRegistration::ConverterRegistration(const Converter& converter) {
    Converters().push_back(converter);
}

Json ParseJson(const std::string& text) {
    std::string error;
    auto json = Json::Parse(text, error);
    if (!json) throw Error(error);
    if (!json->Object()) throw Error("the file must contain a JSON object");
    return std::move(*json);
}

void CollectPaths(const Json& json, std::set<std::string>& paths) {
    constexpr size_t kMaxPathLength = 1024;
    if (const std::string* text = json.Text(); text && text->size() < kMaxPathLength) paths.insert(*text);
    if (const Json::List* list = json.Array()) {
        for (const Json& entry : *list) CollectPaths(entry, paths);
    }
    if (const Json::Members* members = json.Object()) {
        for (const auto& [name, value] : *members) CollectPaths(value, paths);
    }
}

}  // namespace Quillory
