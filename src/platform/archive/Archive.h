#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Quillory {

/// How far an unpacking has come; written by its thread, read by any.
struct UnpackProgress {
    /// How many bytes of the archive have been read.
    std::atomic<uint64_t> bytesRead = 0;
    /// How many bytes of files have been written.
    std::atomic<uint64_t> bytesWritten = 0;
    std::atomic<int> entries = 0;
    /// Whether the unpacking is to stop; set by whoever no longer wants the files.
    std::atomic<bool> cancelled = false;
};

/// Unpacks an archive into a folder, over what is there. Entries that lead outside of it, links and special files are
/// logged and skipped. What would not fit on the disk is not begun. Gives the reason of a failure, or an empty text.
/// May run on any thread.
std::string UnpackFile(const std::string& archive, const std::string& folder, UnpackProgress* progress = nullptr);
std::string UnpackBytes(std::string_view archive, const std::string& folder, UnpackProgress* progress = nullptr);

/// What the entries of an archive take on disk; none when it cannot be read.
struct ArchiveSize {
    int entries = 0;
    int64_t bytes = 0;
};
std::optional<ArchiveSize> MeasureFile(const std::string& archive);
std::optional<ArchiveSize> MeasureBytes(std::string_view archive);

}  // namespace Quillory
