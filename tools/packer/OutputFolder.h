#pragma once

#include <set>
#include <string>
#include <vector>

namespace Quillory {

/// The folder that the packer writes to. Only one packer can use it at a time. New files are kept in a temporary folder
/// until all of them exist, so that a failed run changes nothing.
class OutputFolder {
public:
    /// Creates the folder. Waits while another packer is using it. This and all functions that write throw `Error` on
    /// failure.
    explicit OutputFolder(std::string root);
    ~OutputFolder();
    OutputFolder(const OutputFolder&) = delete;

    /// Writes a file, unless it already has this content.
    void Write(const std::string& path, const std::string& bytes);
    /// Keeps a file that an earlier run has written. Otherwise, `Finish` would remove it.
    void Keep(const std::string& path);
    /// Moves the new files to their final places, and removes the files in `oldFiles` that were neither written nor
    /// kept.
    void Finish(const std::vector<std::string>& oldFiles) const;

    /// Writes a file immediately, without waiting for `Finish`. The file isn't included in `Written`.
    void WriteNow(const std::string& path, const std::string& bytes) const;

    /// Returns the paths of all files that were written or kept, relative to the folder.
    std::vector<std::string> Written() const { return {mWritten.begin(), mWritten.end()}; }

private:
    /// Returns the path relative to the folder. Throws `Error` if the path leads out of the folder.
    std::string RelativePath(const std::string& path) const;
    void WriteTemporary(const std::string& file, const std::string& bytes) const;
    void MoveToTarget(const std::string& file) const;
    void Remove(const std::string& file) const;

    std::string mRoot;
    /// The temporary folder for new files.
    std::string mTemporaryFolder;
    int mLock;
    std::set<std::string> mWritten;
    std::set<std::string> mNew;
};

/// Returns a stamp made of the file's size, inode and dates, which is different after each modification. Empty if the
/// file is missing.
std::string StampOf(const std::string& path);
/// Returns the content of a file. Throws `Error` if it can't be read.
std::string ReadFileOrThrow(const std::string& path);

}  // namespace Quillory
