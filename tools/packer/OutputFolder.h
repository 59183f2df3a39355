#pragma once

#include <set>
#include <string>
#include <vector>

namespace Quillory {

/// The folder that the packer writes, held by one packer at a time. New files wait in a folder of their own until all
/// are made, so that a run that fails leaves everything as it was.
class OutputFolder {
public:
    /// Makes the folder, and waits while another packer has it. Throws `Error`, as all that write do.
    explicit OutputFolder(std::string root);
    ~OutputFolder();
    OutputFolder(const OutputFolder&) = delete;

    /// Leaves a file with the same bytes alone.
    void Write(const std::string& path, const std::string& bytes);
    /// A file that stays as it is.
    void Keep(const std::string& path);
    /// Puts the new files in their places, and removes those of `before` that were neither written nor kept.
    void Finish(const std::vector<std::string>& before) const;

    /// Writes a file past all this, at once.
    void WriteNow(const std::string& path, const std::string& bytes) const;

    /// What was written or kept, by paths below the folder.
    std::vector<std::string> Written() const { return {mWritten.begin(), mWritten.end()}; }

private:
    /// Throws `Error` for a path that leads out of the folder.
    std::string Below(const std::string& path) const;
    void Prepare(const std::string& file, const std::string& bytes) const;
    void Place(const std::string& file) const;
    void Remove(const std::string& file) const;

    std::string mRoot;
    /// Where new files wait.
    std::string mWaiting;
    int mLock;
    std::set<std::string> mWritten;
    std::set<std::string> mNew;
};

/// Changes with every change of the file; empty for one that is missing.
std::string StampOf(const std::string& path);
/// Throws `Error` when it cannot be read.
std::string ReadWhole(const std::string& path);

}  // namespace Quillory
