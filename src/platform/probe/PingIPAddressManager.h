#pragma once

#include "core/CoreServices.h"
#include "core/managers/IManager.h"

namespace Quillory {

/// Measures the round-trip time to one address.
class PingIPAddress final : public Tracked {
public:
    Routine IE_StartPing();

    std::string IP;
    /// Timeout in seconds of game time.
    int32_t Timeout = 0;
    TextCallback PingCallback;
    bool IsDone = true;
};

/// Lets scripts measure round-trip times.
class PingIPAddressManager final : public IManager {
public:
    bool Init() override { return true; }
    void Terminate() override {}

    /// Measures the round-trip time to `ip`, and calls back once with {"IP", "Ping", "Timeout"} as JSON. Does nothing
    /// if this address is already being measured.
    void Ping(const std::string& ip, int32_t timeout, const TextCallback& callback);

private:
    std::map<std::string, PingIPAddress> _kDic;
};

}  // namespace Quillory
