#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "net/sockets/KCP.h"
#include "net/testing/SimulatedLink.h"

namespace Quillory {

namespace {

constexpr int kMessages = 1000;
constexpr int kSeeds = 50;

/// Returns the simulated time in seconds until all messages have arrived.
double Deliver(double loss, unsigned seed) {
    FakeClock clock;
    Clock::Use(&clock);
    SimulatedLink there({.delay = 0.05, .loss = loss}, 2 * seed + 1), back({.delay = 0.05, .loss = loss}, 2 * seed + 2);
    KCP sender(1, [&](std::span<const uint8_t> datagram) { there.Send(datagram); });
    KCP receiver(1, [&](std::span<const uint8_t> datagram) { back.Send(datagram); });
    for (KCP* end : {&sender, &receiver}) {
        end->NoDelay(1, 10, 2, 1);
        end->WndSize(128, 128);
    }

    std::vector<uint8_t> message(200), target(200);
    int sent = 0, received = 0;
    while (received < kMessages) {
        // Queue as many messages as fit into the send window.
        for (; sent < kMessages && sender.WaitSnd() < sender.SndWnd(); ++sent) sender.Send(message);
        there.Deliver([&](std::span<const uint8_t> datagram) { receiver.Input(datagram, true, true); });
        back.Deliver([&](std::span<const uint8_t> datagram) { sender.Input(datagram, true, true); });
        while (receiver.Recv(target) > 0) ++received;
        sender.Update();
        receiver.Update();
        clock.Advance(0.01);
    }
    Clock::Use(nullptr);
    return clock.Steady();
}

/// Compares the delivery time of 1,000 messages at 5 % packet loss to that without loss. The delay is 50 ms in each
/// direction. Uses many random seeds, because a run in which the reply to a window probe is lost waits seconds for the
/// next probe.
void KcpUnderLoss(benchmark::State& state) {
    const double without = Deliver(0, 0);
    std::vector<double> withLoss(kSeeds);
    for (auto _ : state) {
        for (int seed = 0; seed < kSeeds; ++seed) withLoss[seed] = Deliver(0.05, seed);
    }
    std::ranges::sort(withLoss);
    state.counters["median_to_lossless"] = withLoss[kSeeds / 2] / without;
    state.counters["worst_to_lossless"] = withLoss.back() / without;
    state.counters["cpu_per_message"] = benchmark::Counter(
        kMessages * kSeeds, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

}  // namespace

BENCHMARK(KcpUnderLoss)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
