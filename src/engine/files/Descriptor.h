#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// An open file or folder, which is closed by the destructor. After an error, `errno` contains the reason.
class Descriptor {
public:
    /// `flags` are passed to `open`. `rights` are the permissions of a newly created file.
    Descriptor(const std::string& path, int flags, unsigned rights = 0666);
    ~Descriptor() { Close(); }
    Descriptor(const Descriptor&) = delete;

    explicit operator bool() const { return mNumber >= 0; }
    bool Close();

    bool Write(std::string_view bytes);
    /// Reads the whole file into `bytes`. Resize `bytes` to the expected size first, to avoid reallocations.
    bool ReadAll(std::string& bytes);
    /// Waits until the data is on the disk. Call this before renaming a file, which might otherwise be empty after a
    /// crash.
    bool Sync();
    /// Like `Sync`, but for all files on the same disk. Also fails if any write has failed since the descriptor was
    /// opened.
    bool SyncDisk();
    /// Locks the file until the descriptor is closed. Returns false only if another process or descriptor has locked
    /// it.
    bool Lock();

private:
    int mNumber;
};

}  // namespace Quillory
