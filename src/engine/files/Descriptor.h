#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// An open file or folder. The destructor closes it. After an error, `errno` contains the reason.
class Descriptor {
public:
    /// `flags` are passed to `open`. `rights` are the permissions for a newly created file.
    Descriptor(const std::string& path, int flags, unsigned rights = 0666);
    ~Descriptor() { Close(); }
    Descriptor(const Descriptor&) = delete;

    explicit operator bool() const { return mNumber >= 0; }
    bool Close();

    bool Write(std::string_view bytes);
    /// Reads the whole file into `bytes`. To avoid reallocations, first resize `bytes` to the expected size plus one
    /// byte.
    bool ReadAll(std::string& bytes);
    /// Waits until the data has been written to the disk. Call this before renaming a new file: without it, the file
    /// might be empty after a crash.
    bool Sync();
    /// Waits until the data of all files on the same disk has been written. Also fails if any write to the disk has
    /// failed since the descriptor was opened.
    bool SyncDisk();
    /// Locks the file until the descriptor is closed. Returns false only if another process or descriptor already holds
    /// a lock.
    bool Lock();

private:
    int mNumber;
};

}  // namespace Quillory
