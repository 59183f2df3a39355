#pragma once

#include <random>

#include "engine/base/Clock.h"

namespace Quillory {

/// Simulates a one-way network link that delays, loses, duplicates and reorders datagrams. Uses the current clock, and
/// behaves the same in every run.
class SimulatedLink {
public:
    struct Faults {
        double delay = 0;
        double loss = 0;
        double duplicated = 0;
        /// Probability that a datagram takes twice as long as `delay`, so that later ones arrive first.
        double late = 0;
    };

    SimulatedLink(Faults rule, uint32_t seed) : mFaults(rule), mRandom(seed) {}

    void Send(std::span<const uint8_t> datagram) {
        if (Happens(mFaults.loss)) return;
        do {
            const double delay = Happens(mFaults.late) ? 2 * mFaults.delay : mFaults.delay;
            mInFlight.emplace(Clock::Current().Steady() + delay, std::vector(datagram.begin(), datagram.end()));
        } while (Happens(mFaults.duplicated));
    }

    template <class Receiver>
    void Deliver(Receiver&& receive) {
        while (!mInFlight.empty() && mInFlight.begin()->first <= Clock::Current().Steady()) {
            const auto datagram = mInFlight.extract(mInFlight.begin());
            receive(std::span<const uint8_t>(datagram.mapped()));
        }
    }

private:
    bool Happens(double chance) { return std::uniform_real_distribution<>()(mRandom) < chance; }

    Faults mFaults;
    std::mt19937 mRandom;
    std::multimap<double, std::vector<uint8_t>> mInFlight;
};

}  // namespace Quillory
