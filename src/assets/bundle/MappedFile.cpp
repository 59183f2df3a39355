#include "assets/bundle/MappedFile.h"

#include <atomic>
#include <csignal>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Error.h"

namespace Quillory {

/// Address range of a mapped file. The signal handler may read the list of ranges on any thread, so ranges are reused
/// but never freed.
struct MappedRange {
    /// Whether the range belongs to an open file.
    std::atomic<bool> inUse = false;
    std::atomic<uintptr_t> start = 0, end = 0;
    /// Whether a missing page was replaced with zeros.
    std::atomic<bool> lostPage = false;
    MappedRange* next = nullptr;
};

namespace {

/// Maximum size in bytes of a file that is read completely when it is opened.
constexpr off_t kSmallFile = 1 << 20;

const uintptr_t kPage = ::sysconf(_SC_PAGESIZE);

void* StartOfPage(const void* address) {
    return reinterpret_cast<void*>(reinterpret_cast<uintptr_t>(address) / kPage * kPage);
}

std::atomic<MappedRange*> mappedRanges = nullptr;
struct sigaction earlierBusAction {};

/// Returns an unused range, and marks it as in use. Creates one if necessary. May be called on several threads.
MappedRange& TakeRange() {
    for (MappedRange* range = mappedRanges; range; range = range->next) {
        if (range->inUse) continue;
        // Another thread may have taken the range since the check.
        const bool isTaken = range->inUse.exchange(true);
        if (!isTaken) return *range;
    }

    // Insert a new range at the start of the list. If another thread has changed the start in the meantime, the
    // exchange stores the new start in `next` and has to be tried again.
    auto* range = new MappedRange{.inUse = true, .next = mappedRanges};
    while (!mappedRanges.compare_exchange_weak(range->next, range)) {
    }
    return *range;
}

/// Handles SIGBUS: if a page of a mapped file no longer exists, replaces it with zeros instead of crashing the game.
void HandleBusError(int signal, siginfo_t* fault, void* context) {
    constexpr int kZeros = MAP_FIXED | MAP_PRIVATE | MAP_ANONYMOUS;
    const auto address = reinterpret_cast<uintptr_t>(fault->si_addr);
    for (MappedRange* range = mappedRanges; range && fault->si_code == BUS_ADRERR; range = range->next) {
        if (address < range->start || address >= range->end) continue;
        range->lostPage = true;
        if (::mmap(StartOfPage(fault->si_addr), kPage, PROT_READ, kZeros, -1, 0) != MAP_FAILED) return;
    }

    // The error has another cause, or the page can't be replaced. Call the handler that was installed before this one.
    if (earlierBusAction.sa_flags & SA_SIGINFO) return earlierBusAction.sa_sigaction(signal, fault, context);
    ::sigaction(signal, &earlierBusAction, nullptr);
    ::raise(signal);
}

bool InstallBusErrorHandler() {
    struct sigaction action {};
    action.sa_sigaction = &HandleBusError;
    action.sa_flags = SA_SIGINFO;
    return ::sigaction(SIGBUS, &action, &earlierBusAction) == 0;
}

/// Maps a whole file into memory. Throws `Error` if that fails.
std::string_view Map(const std::string& path) {
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) throw Error(std::strerror(errno));
    struct stat info {};
    void* start = MAP_FAILED;
    if (::fstat(file, &info) == 0) {
        // Read a small file immediately, and the pages of a large one when they are first used.
        const int flags = info.st_size <= kSmallFile ? MAP_PRIVATE | MAP_POPULATE : MAP_PRIVATE;
        start = ::mmap(nullptr, info.st_size, PROT_READ, flags, file, 0);
    }
    // The mapping stays valid without the open file. `close` may change `errno`, so save it.
    const int reason = errno;
    ::close(file);
    if (start == MAP_FAILED) throw Error(std::strerror(reason));
    return {static_cast<const char*>(start), static_cast<size_t>(info.st_size)};
}

}  // namespace

// If another process truncates the file, reading a page after its new end raises SIGBUS, and `HandleBusError` replaces
// the page with zeros. The rest of the last page reads as zeros without a signal.
MappedFile::MappedFile(const std::string& path) {
    [[maybe_unused]] static const bool watches = InstallBusErrorHandler();
    mBytes = Map(path);

    // Tell `HandleBusError` which pages belong to this file. Set `end` last: it is 0 until then, so the handler, which
    // may run on another thread, ignores the incomplete range.
    mRange = &TakeRange();
    mRange->lostPage = false;
    mRange->start = reinterpret_cast<uintptr_t>(mBytes.data());
    mRange->end = mRange->start + (mBytes.size() + kPage - 1) / kPage * kPage;

    // Let `Intact` notice if the file is truncated within its last page: the last byte that isn't zero then becomes
    // zero. If all bytes are zero, there is nothing to notice.
    mLastNonZero = std::min(mBytes.find_last_not_of('\0'), mBytes.size() - 1);
    mLastByte = mBytes[mLastNonZero];
}

bool MappedFile::Intact() const {
    const volatile char& last = mBytes[mLastNonZero];
    return last == mLastByte && !mRange->lostPage;
}

MappedFile::~MappedFile() {
    mRange->end = 0;
    mRange->inUse = false;
    ::munmap(const_cast<char*>(mBytes.data()), mBytes.size());
}

void MappedFile::Prefetch(std::string_view part) {
    char* start = static_cast<char*>(StartOfPage(part.data()));
    ::madvise(start, part.data() + part.size() - start, MADV_WILLNEED);
}

}  // namespace Quillory
