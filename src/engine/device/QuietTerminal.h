#pragma once

#include <fcntl.h>
#include <unistd.h>

namespace Quillory {

/// While in scope, discards everything that is written to the standard error stream. System libraries print many lines
/// about missing displays and sound cards.
class QuietTerminal {
public:
    QuietTerminal() {
        const int nowhere = ::open("/dev/null", O_WRONLY | O_CLOEXEC);
        ::dup2(nowhere, STDERR_FILENO);
        ::close(nowhere);
    }
    QuietTerminal(const QuietTerminal&) = delete;
    ~QuietTerminal() {
        ::dup2(mTerminal, STDERR_FILENO);
        ::close(mTerminal);
    }

private:
    const int mTerminal = ::fcntl(STDERR_FILENO, F_DUPFD_CLOEXEC, 0);
};

}  // namespace Quillory
