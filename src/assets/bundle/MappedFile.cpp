#include "assets/bundle/MappedFile.h"

#include <csignal>
#include <sys/mman.h>
#include <unistd.h>

#include "engine/base/Error.h"

namespace Quillory {

namespace {

const uintptr_t kPage = ::sysconf(_SC_PAGESIZE);

void* StartOfPage(const void* place) {
    return reinterpret_cast<void*>(reinterpret_cast<uintptr_t>(place) / kPage * kPage);
}

/// Takes the signal that would end the program when a page of a mapped file is gone.
class LostPages {
public:
    LostPages() {
        struct sigaction action {};
        action.sa_sigaction = &Fill;
        action.sa_flags = SA_SIGINFO;
        ::sigaction(SIGBUS, &action, &sBefore);
    }

private:
    static void Fill(int, siginfo_t* fault, void*) {
        constexpr int kZeros = MAP_FIXED | MAP_PRIVATE | MAP_ANONYMOUS;
        const bool lost = fault->si_code == BUS_ADRERR;
        if (lost && ::mmap(StartOfPage(fault->si_addr), kPage, PROT_READ, kZeros, -1, 0) != MAP_FAILED) return;
        // Anything else happens again, and goes where it went before.
        ::sigaction(SIGBUS, &sBefore, nullptr);
    }

    static inline struct sigaction sBefore {};
};

}  // namespace

MappedFile::MappedFile(int file, size_t size) {
    static const LostPages lostPages;
    void* start = ::mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    if (start == MAP_FAILED) throw Error(std::strerror(errno));
    mBytes = {static_cast<const char*>(start), size};
}

MappedFile::~MappedFile() {
    ::munmap(const_cast<char*>(mBytes.data()), mBytes.size());
}

void MappedFile::Prefetch(std::string_view piece) {
    char* start = static_cast<char*>(StartOfPage(piece.data()));
    ::madvise(start, piece.data() + piece.size() - start, MADV_WILLNEED);
}

}  // namespace Quillory
