#include "testserver/modes/Scoring.h"

namespace Quillory::TestServing {

/// Each kill adds the victim's bounty to the score of the killer's team, and raises the killer's own bounty. Dying
/// resets a player's bounty.
class BountyMatch final : public Mode {
public:
    using Mode::Mode;

    void OnStart() override {
        for (const auto& [index, actor] : mRoom.actors) SetBounty(actor, kFirstBounty);
    }

    void OnReturn(Player&) override {
        for (const auto& [index, bounty] : mBounties) {
            if (const Actor* actor = mRoom.Find(index)) SendPersonalScore(mRoom, *actor, bounty);
        }
    }

    int32_t KillScore(const Actor& killer, const Actor& victim) override {
        return killer.IsRole() && killer.Camp() != victim.Camp() ? mBounties[victim.Index()] : 0;
    }

    void OnKill(Actor& killer, Actor& victim) override {
        if (!victim.IsRole()) return;
        const int32_t prize = KillScore(killer, victim);
        SetBounty(victim, kFirstBounty);
        if (prize == 0) return;
        SetBounty(killer, std::min(mBounties[killer.Index()] + 1, kMaxBounty));
        mRoom.AddScore(killer, prize);
        if (mRoom.scores[killer.Camp()] >= mRoom.TargetScore()) mRoom.End();
    }

private:
    static constexpr int32_t kFirstBounty = 2, kMaxBounty = 7;

    void SetBounty(const Actor& actor, int32_t bounty) {
        mBounties[actor.Index()] = bounty;
        SendPersonalScore(mRoom, actor, bounty);
    }

    /// The bounties, by actor.
    std::map<int32_t, int32_t> mBounties;
};

REGISTER_MODE(EGameModeType_Reward, BountyMatch)

}  // namespace Quillory::TestServing
