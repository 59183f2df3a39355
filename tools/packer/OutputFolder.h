#pragma once

#include <set>
#include <string>
#include <vector>

namespace Quillory {

/// The folder that the packer writes. What it wrote earlier and no longer writes goes at the end.
class OutputFolder {
public:
    explicit OutputFolder(std::vector<std::string> writtenBefore) : mBefore(std::move(writtenBefore)) {}

    /// Leaves a file with the same bytes alone. Throws `Error`.
    void Write(const std::string& path, const std::string& bytes);
    /// A file that stays as it is.
    void Keep(const std::string& path) { mWritten.insert(path); }
    void RemoveOthers() const;

    std::vector<std::string> Written() const { return {mWritten.begin(), mWritten.end()}; }

private:
    std::vector<std::string> mBefore;
    std::set<std::string> mWritten;
};

/// Changes with every change of the file; empty for one that is missing.
std::string StampOf(const std::string& path);
/// Throws `Error` when it cannot be read.
std::string ReadWhole(const std::string& path);

}  // namespace Quillory
