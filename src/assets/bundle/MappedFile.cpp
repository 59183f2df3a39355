#include "assets/bundle/MappedFile.h"

#include <csignal>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Error.h"

namespace Quillory {

namespace {

/// Files up to this size are used as a whole: all their pages come with one call.
constexpr off_t kSmallFile = 1 << 20;

const uintptr_t kPage = ::sysconf(_SC_PAGESIZE);

void* StartOfPage(const void* place) {
    return reinterpret_cast<void*>(reinterpret_cast<uintptr_t>(place) / kPage * kPage);
}

/// Puts zeros where a page of a mapped file is gone, which would end the program otherwise.
void FillLostPage(int signal, siginfo_t* fault, void*) {
    constexpr int kZeros = MAP_FIXED | MAP_PRIVATE | MAP_ANONYMOUS;
    const bool lost = fault->si_code == BUS_ADRERR;
    if (lost && ::mmap(StartOfPage(fault->si_addr), kPage, PROT_READ, kZeros, -1, 0) != MAP_FAILED) return;
    // Anything else happens again, and then ends it.
    ::signal(signal, SIG_DFL);
}

bool WatchForLostPages() {
    struct sigaction action {};
    action.sa_sigaction = &FillLostPage;
    action.sa_flags = SA_SIGINFO;
    return ::sigaction(SIGBUS, &action, nullptr) == 0;
}

}  // namespace

MappedFile::MappedFile(const std::string& path) {
    [[maybe_unused]] static const bool watches = WatchForLostPages();
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) throw Error(std::strerror(errno));
    struct stat info {};
    void* start = MAP_FAILED;
    if (::fstat(file, &info) == 0) {
        const int flags = info.st_size <= kSmallFile ? MAP_PRIVATE | MAP_POPULATE : MAP_PRIVATE;
        start = ::mmap(nullptr, info.st_size, PROT_READ, flags, file, 0);
    }
    const int reason = errno;
    ::close(file);
    if (start == MAP_FAILED) throw Error(std::strerror(reason));
    mBytes = {static_cast<const char*>(start), static_cast<size_t>(info.st_size)};
}

MappedFile::~MappedFile() {
    ::munmap(const_cast<char*>(mBytes.data()), mBytes.size());
}

void MappedFile::Prefetch(std::string_view piece) {
    char* start = static_cast<char*>(StartOfPage(piece.data()));
    ::madvise(start, piece.data() + piece.size() - start, MADV_WILLNEED);
}

}  // namespace Quillory
