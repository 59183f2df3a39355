#pragma once

#include "core/CoreServices.h"
#include "core/managers/IManager.h"

namespace Quillory {

/// Measures the way to one address.
class PingIPAddress final : public Tracked {
public:
    Routine IE_StartPing();

    std::string IP;
    /// How long the answer may take, in seconds of game time.
    int32_t Timeout = 0;
    TextCallback PingCallback;
    bool IsDone = true;
};

/// Measures round trips for the scripts.
class PingIPAddressManager final : public IManager {
public:
    bool Init() override { return true; }
    void Terminate() override {}

    /// Calls back once with {"IP", "Ping", "Timeout"}; never, when that address is being measured already.
    void Ping(const std::string& ip, int32_t timeout, const TextCallback& callback);

private:
    std::map<std::string, PingIPAddress> _kDic;
};

}  // namespace Quillory
