#include "platform/probe/PingIPAddressManager.h"

#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/content/JsonText.h"
#include "engine/time/Time.h"
#include "platform/Service.h"
#include "platform/probe/PingService.h"

namespace Quillory {

Routine PingIPAddress::IE_StartPing() {
    IsDone = false;
    const std::unique_ptr<SentPing> sentPing = Service<PingService>().Start(IP);
    const double start = Time::Now();
    std::optional<int> time = sentPing->Time();
    while (!time && Time::Now() - start < Timeout) {
        co_await NextFrame{};
        time = sentPing->Time();
    }
    IsDone = true;
    // Clear the callback before calling it: it may ping this address again.
    const TextCallback callback = std::exchange(PingCallback, nullptr);
    callback(PrintCompact(Json::Members{{"IP", IP}, {"Ping", int64_t{time.value_or(-1)}}, {"Timeout", !time}}));
}

void PingIPAddressManager::Ping(const std::string& ip, int32_t timeout, const TextCallback& callback) {
    PingIPAddress& prober = _kDic[ip];
    if (!prober.IsDone) return;
    prober.IP = ip;
    prober.PingCallback = callback;
    prober.Timeout = timeout;
    if (auto* routines = Manager::Get<CoroutineManager>()) routines->StartCoroutine(prober.IE_StartPing());
}

}  // namespace Quillory
