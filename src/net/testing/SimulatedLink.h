#pragma once

#include <random>

#include "engine/base/Clock.h"

namespace Quillory {

/// Carries datagrams one way on the current clock: late, some lost, doubled or out of order, the same on every run.
class SimulatedLink {
public:
    struct Rule {
        double delay = 0;
        double loss = 0;
        double doubled = 0;
        /// Of those that take twice the delay, and so come behind later ones.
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
