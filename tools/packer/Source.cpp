#include "Source.h"

#include <filesystem>

#include "core/managers/AppParams.h"
#include "engine/base/Error.h"

namespace Quillory {

namespace {

namespace fs = std::filesystem;

Source Describe(const std::string& path, const std::string& file) {
    Source source{.path = path, .file = file};
    const size_t start = path.rfind('/') + 1;
    const size_t dot = std::min(path.find('.', start), path.size());
    const size_t last = std::min(path.rfind('.'), path.size());
    source.relativePath = path.substr(0, dot);
    source.extension = path.substr(std::max(last, dot));
    source.variant = last > dot ? path.substr(dot + 1, last - dot - 1) : "";
    return source;
}

}  // namespace

std::string LowerCase(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

std::string Source::AssetName() const {
    return LowerCase(AppParams::ResBasePath + relativePath + extension);
}

std::map<std::string, Source> CollectSources(const std::vector<std::string>& folders) {
    std::map<std::string, Source> sources;
    for (const std::string& folder : folders) {
        if (!fs::is_directory(folder)) throw Error("No content folder " + folder);
        for (fs::recursive_directory_iterator entry(folder), end; entry != end; ++entry) {
            const bool hidden = entry->path().filename().string().starts_with('.');
            if (hidden && entry->is_directory()) entry.disable_recursion_pending();
            if (hidden || !entry->is_regular_file() || entry->path().extension() == ".md") continue;
            const std::string path = fs::relative(entry->path(), folder).generic_string();
            sources[path] = Describe(path, entry->path().string());
        }
    }
    return sources;
}

}  // namespace Quillory
