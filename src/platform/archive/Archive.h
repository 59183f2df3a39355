#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Quillory {

/// Progress of unpacking an archive. Updated by the unpacking thread, and readable from any thread.
struct UnpackProgress {
    /// Bytes of the archive read so far.
    std::atomic<uint64_t> bytesRead = 0;
    /// Bytes written to files so far.
    std::atomic<uint64_t> bytesWritten = 0;
    std::atomic<int> entries = 0;
    /// Set this to stop the unpacking.
    std::atomic<bool> cancelled = false;
};

/// Unpacks a zip archive into a folder, overwriting existing files. Entries that point outside the folder, links and
/// special files are logged and skipped. Writes nothing if there isn't enough disk space for all files. Returns an
/// empty string on success, otherwise the reason for the failure. Can be called on any thread.
std::string UnpackFile(const std::string& archive, const std::string& folder, UnpackProgress* progress = nullptr);
std::string UnpackBytes(std::string_view archive, const std::string& folder, UnpackProgress* progress = nullptr);

/// Number of entries in an archive, and their total size when unpacked.
struct ArchiveSize {
    int entries = 0;
    int64_t bytes = 0;
};
/// Both functions return nullopt if the archive can't be read.
std::optional<ArchiveSize> MeasureFile(const std::string& archive);
std::optional<ArchiveSize> MeasureBytes(std::string_view archive);

}  // namespace Quillory
