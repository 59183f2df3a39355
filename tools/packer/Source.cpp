#include "Source.h"

#include <filesystem>

#include "core/managers/AppParams.h"
#include "core/strings/TextParts.h"
#include "engine/base/Error.h"
#include "engine/base/Utf8.h"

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

/// The manifests cannot hold other names.
bool IsProperText(std::string_view text) {
    while (!text.empty()) {
        if (TakeCharacter(text) == U'\uFFFD') return false;
    }
    return true;
}

/// Links are followed, as long as they lead somewhere else.
void CheckLink(const fs::path& link) {
    if (!fs::exists(link)) throw Error(link.string() + ": a link to nothing");
    const auto resolved = [](const fs::path& path) { return fs::canonical(path).string() + "/"; };
    if (resolved(link.parent_path()).starts_with(resolved(link))) {
        throw Error(link.string() + ": a link to a folder around it");
    }
}

}  // namespace

std::string Source::AssetName() const {
    return LowerCase(AppParams::ResBasePath + relativePath + extension);
}

std::map<std::string, Source> CollectSources(const std::vector<std::string>& folders) {
    std::map<std::string, Source> sources;
    for (const std::string& folder : folders) {
        if (!fs::is_directory(folder)) throw Error("No content folder " + folder);
        constexpr auto kOptions = fs::directory_options::follow_directory_symlink;
        for (fs::recursive_directory_iterator entry(folder, kOptions), end; entry != end; ++entry) {
            const fs::path& file = entry->path();
            if (file.filename().string().starts_with('.')) {
                entry.disable_recursion_pending();
                continue;
            }
            if (entry->is_symlink()) CheckLink(file);
            if (!entry->is_regular_file() || file.extension() == ".md") continue;
            const std::string path = file.lexically_relative(folder).string();
            if (!IsProperText(path)) throw Error(file.string() + ": a name that is not in UTF-8");
            sources[path] = Describe(path, file.string());
        }
    }
    return sources;
}

}  // namespace Quillory
