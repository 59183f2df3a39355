/*
 * Walks folder trees with `Files::List` and cuts a piece out of a path. `GetFiles` first collects
 * the folders with `GetDirs`, then lists each of them. Both append to the caller's vector and do
 * nothing if it is null.
 */
#include "assets/SystemFileUtils.h"

#include <regex>

#include "engine/files/Files.h"

namespace Quillory {

namespace {

std::string Join(const std::string& folder, const std::string& name) {
    return folder.ends_with('/') ? folder + name : folder + "/" + name;
}

}  // namespace

void SystemFileUtils::GetDirs(std::vector<std::string>* result, const std::string& path, bool recursive) {
    if (!result) return;
    std::vector<std::string> found;
    for (const std::string& name : Files::List(path)) {
        if (Files::FolderExists(Join(path, name))) found.push_back(Join(path, name));
    }
    result->insert(result->end(), found.begin(), found.end());
    // Loops over `found`, not `result`: the recursive calls add to `result`, which could
    // reallocate it.
    for (const std::string& folder : found) {
        if (recursive) GetDirs(result, folder, true);
    }
}

void SystemFileUtils::GetFiles(std::vector<std::string>* result, const std::string& path,
                               const std::string& searchPattern) {
    if (!result) return;
    // `path` itself comes first, as `GetDirs` adds only the folders below it.
    std::vector<std::string> folders{path};
    GetDirs(&folders, path, /*recursive=*/true);
    const std::regex pattern(searchPattern);
    for (const std::string& folder : folders) {
        for (const std::string& name : Files::List(folder)) {
            const std::string file = Join(folder, name);
            if (!Files::FolderExists(file) && std::regex_search(file, pattern)) result->push_back(file);
        }
    }
}

// With the filter "Assets/", "Assets/Foo/Bar.prefab" is cut at 0 (length 7) and at the dot at 14,
// which gives "Foo/Bar".
std::string SystemFileUtils::GetReletivePath(const std::string& filter, const std::string& path) {
    const auto cut = [&](size_t from) {
        const size_t dot = path.find('.', from);
        const size_t next = filter.empty() ? path.npos : path.find(filter, from);
        return next <= dot ? std::pair(next, filter.size()) : std::pair(dot, size_t(1));
    };
    const auto [first, length] = cut(0);
    if (first == path.npos) return {};
    const size_t start = first + length;
    // Without a second cut, the length is huge and `substr` stops at the end of the path.
    return path.substr(start, cut(start).first - start);
}

}  // namespace Quillory
