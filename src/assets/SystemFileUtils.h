#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// Lists folders and files, sorted by name.
class SystemFileUtils {
public:
    /// Adds the folders in `path` to `result`. If `recursive` is true, also adds the folders inside these, at any
    /// depth.
    static void GetDirs(std::vector<std::string>* result, const std::string& path, bool recursive);
    /// Adds all files below `path`, at any depth. If `searchPattern` isn't empty, only adds files whose path matches
    /// this regular expression.
    static void GetFiles(std::vector<std::string>* result, const std::string& path,
                         const std::string& searchPattern = {});
    /// Splits `path` at each `filter` and each ".", and returns the second part. If the path starts with `filter`, this
    /// is the text between the filter and the next dot.
    static std::string GetReletivePath(const std::string& filter, const std::string& path);
};

}  // namespace Quillory
