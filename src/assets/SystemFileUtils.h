#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// Lists folders and files, sorted by name.
class SystemFileUtils {
public:
    /// Adds the folders in `path` to `result`. If `recursive`, these are followed by the folders inside each of them.
    static void GetDirs(std::vector<std::string>* result, const std::string& path, bool recursive);
    /// Adds all files below `path`, at any depth. With a pattern, only those whose path matches this regular
    /// expression.
    static void GetFiles(std::vector<std::string>* result, const std::string& path,
                         const std::string& searchPattern = {});
    /// Splits `path` at each `filter` and each ".", and returns the second part. If the path starts with the filter,
    /// this is the text between the filter and the next dot.
    static std::string GetReletivePath(const std::string& filter, const std::string& path);
};

}  // namespace Quillory
