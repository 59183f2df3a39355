#include "engine/files/Descriptor.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Quillory {

Descriptor::Descriptor(const std::string& path, int flags, unsigned rights)
    : mNumber(::open(path.c_str(), flags | O_CLOEXEC, rights)) {}

bool Descriptor::Close() {
    return mNumber < 0 || ::close(std::exchange(mNumber, -1)) == 0;
}

bool Descriptor::Write(std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t written = ::write(mNumber, bytes.data(), bytes.size());
        if (written < 0 && errno != EINTR) return false;
        if (written > 0) bytes.remove_prefix(written);
    }
    return true;
}

bool Descriptor::ReadAll(std::string& bytes) {
    size_t filled = 0;
    bool isAtEnd = false;
    while (!isAtEnd) {
        const bool isFull = filled == bytes.size();
        if (isFull) bytes.resize(filled + std::max<size_t>(4096, filled));
        const ssize_t count = ::read(mNumber, bytes.data() + filled, bytes.size() - filled);
        if (count < 0 && errno != EINTR) return false;
        if (count > 0) filled += count;
        isAtEnd = count == 0;
    }
    bytes.resize(filled);
    return true;
}

bool Descriptor::Sync() {
    return ::fsync(mNumber) == 0;
}

bool Descriptor::SyncDisk() {
    return ::syncfs(mNumber) == 0;
}

bool Descriptor::Lock() {
    // Some disks don't support locks; this isn't treated as an error.
    return ::flock(mNumber, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

}  // namespace Quillory
