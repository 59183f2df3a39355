#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// Lists of folders and files, in the order of their names.
class SystemFileUtils {
public:
    /// The folders in `path`; then, when asked for, those in each of them.
    static void GetDirs(std::vector<std::string>* result, const std::string& path, bool recursive);
    /// Every file below `path`, at any depth; with a pattern only those in whose path it is found.
    static void GetFiles(std::vector<std::string>* result, const std::string& path,
                         const std::string& searchPattern = {});
    /// The second piece of `path`, cut at every `filter` and every ".": for a path that begins with the filter, what
    /// stands between it and the first dot.
    static std::string GetReletivePath(const std::string& filter, const std::string& path);
};

}  // namespace Quillory
