#pragma once

#include "core/lua/binding/ScriptType.h"

namespace Quillory {

/// Where scripts may touch files. Each gives the path with ".." and links resolved, or throws `Error`.
struct ScriptPaths {
    /// The path of a file to read, which lies in the persistent or the installed data.
    static std::string ToRead(std::string_view path);
    /// The path of a file to write, which lies below the persistent data and in no reserved folder.
    static std::string ToWrite(std::string_view path);
    /// The path of a folder to make: where scripts may write, or the folder of the persistent data itself.
    static std::string FolderToMake(std::string_view path);

    /// Keeps scripts from writing into a folder of the persistent data: what the game takes code from.
    static void Reserve(const std::string& name);
};

/// A parameter that holds a checked path: every export that opens a file which a script names takes one.
template <std::string (*kCheck)(std::string_view)>
struct CheckedPath : std::string {};

using FileToRead = CheckedPath<&ScriptPaths::ToRead>;
using FileToWrite = CheckedPath<&ScriptPaths::ToWrite>;

template <auto kCheck>
struct ScriptType<CheckedPath<kCheck>> : ScriptType<std::string_view> {
    static CheckedPath<kCheck> Read(ScriptStack stack, int position) {
        return {kCheck(ScriptType<std::string_view>::Read(stack, position))};
    }
};

}  // namespace Quillory
