#pragma once

#include <memory>
#include <optional>
#include <string>

namespace Quillory {

/// A ping that was sent to a machine.
class SentPing {
public:
    virtual ~SentPing() = default;
    /// Returns the round-trip time in milliseconds; nullopt until the reply arrives, which may never happen.
    virtual std::optional<int> Time() { return std::nullopt; }
};

/// Sends pings (ICMP). Use `Service<PingService>()` to get the current implementation.
class PingService {
public:
    virtual ~PingService() = default;
    /// Pings a machine. No reply arrives if `address` isn't an IPv4 address, or if the operating system doesn't allow
    /// the game to send pings.
    virtual std::unique_ptr<SentPing> Start(const std::string& address);
};

}  // namespace Quillory
