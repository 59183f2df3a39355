#pragma once

#include <random>

#include "engine/base/Clock.h"

namespace Quillory {

/// Simulates a one-way network link that delays, loses, duplicates and reorders datagrams. Uses the current clock, and
/// behaves the same in every run.
class SimulatedLink {
public:
    struct Rule {
        double delay = 0;
        double loss = 0;
        double doubled = 0;
        /// Probability of twice the delay, which lets later datagrams arrive first.
        double late = 0;
    };

    SimulatedLink(Rule rule, uint32_t seed) : mRule(rule), mRandom(seed) {}

    void Send(std::span<const uint8_t> datagram) {
        if (Happens(mRule.loss)) return;
        do {
            const double delay = Happens(mRule.late) ? 2 * mRule.delay : mRule.delay;
            mOnTheWay.emplace(Clock::Current().Steady() + delay, std::vector(datagram.begin(), datagram.end()));
        } while (Happens(mRule.doubled));
    }

    template <class Receiver>
    void Deliver(Receiver&& receive) {
        while (!mOnTheWay.empty() && mOnTheWay.begin()->first <= Clock::Current().Steady()) {
            const auto datagram = mOnTheWay.extract(mOnTheWay.begin());
            receive(std::span<const uint8_t>(datagram.mapped()));
        }
    }

private:
    bool Happens(double chance) { return std::uniform_real_distribution<>()(mRandom) < chance; }

    Rule mRule;
    std::mt19937 mRandom;
    std::multimap<double, std::vector<uint8_t>> mOnTheWay;
};

}  // namespace Quillory
