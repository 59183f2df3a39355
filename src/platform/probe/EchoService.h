#pragma once

#include <memory>
#include <optional>
#include <string>

namespace Quillory {

/// One question whether a machine is there.
class Echo {
public:
    virtual ~Echo() = default;
    /// Milliseconds there and back; none until the answer has come, and it may never come.
    virtual std::optional<int> Time() { return std::nullopt; }
};

/// Asks machines whether they are there, by ICMP: `Service<EchoService>()`.
class EchoService {
public:
    virtual ~EchoService() = default;
    /// Asks a machine. Never answered when the text is no IPv4 address or the system refuses the socket.
    virtual std::unique_ptr<Echo> Start(const std::string& address);
};

}  // namespace Quillory
