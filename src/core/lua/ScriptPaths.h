#pragma once

#include "core/lua/binding/ScriptType.h"

namespace Quillory {

/// Restricts the files that scripts can access. The functions return the path with ".." and links resolved, or throw
/// `Error` if access is not allowed.
struct ScriptPaths {
    /// Checks the path of a file that a script wants to read. The file must be in the persistent data folder or the
    /// folder of installed data.
    static std::string CheckRead(std::string_view path);
    /// Checks the path of a file that a script wants to write. The file must be in the persistent data folder, but not
    /// in a reserved subfolder.
    static std::string CheckWrite(std::string_view path);
    /// Checks the path of a folder that a script wants to create. The folder must be the persistent data folder itself,
    /// or a folder inside it that isn't reserved.
    static std::string CheckCreateFolder(std::string_view path);

    /// Prevents scripts from writing to this subfolder of the persistent data folder. Used for folders from which the
    /// game loads code.
    static void Reserve(const std::string& name);
};

/// A path parameter that is checked when a script passes it. Every exported function that opens a file named by its
/// caller must use this type.
template <std::string (*kCheck)(std::string_view)>
struct CheckedPath : std::string {};

using FileToRead = CheckedPath<&ScriptPaths::CheckRead>;
using FileToWrite = CheckedPath<&ScriptPaths::CheckWrite>;

template <auto kCheck>
struct ScriptType<CheckedPath<kCheck>> : ScriptType<std::string_view> {
    static CheckedPath<kCheck> Read(ScriptStack stack, int position) {
        return {kCheck(ScriptType<std::string_view>::Read(stack, position))};
    }
};

}  // namespace Quillory
