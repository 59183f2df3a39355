#include "protocol/messages/Enums.h"
#include "testserver/Room.h"

namespace Quillory::TestServing {

/// Each killed enemy is worth a point. The first team to reach the mode's score wins.
class TeamMatch final : public Mode {
public:
    using Mode::Mode;

    void OnKill(Actor& killer, Actor& victim) override {
        if (!victim.IsRole() || killer.Camp() == victim.Camp()) return;
        mRoom.AddScore(killer, 1);
        SendBestOf(killer.Camp());
        if (mRoom.scores[killer.Camp()] >= mRoom.TargetScore()) mRoom.End();
    }

    void OnReturn(Player&) override {
        for (const auto& [camp, score] : mRoom.scores) {
            if (score > 0) SendBestOf(camp);
        }
    }

private:
    void SendBestOf(int32_t camp) {
        const Actor* best = nullptr;
        for (const auto& [index, actor] : mRoom.actors) {
            if (actor.Camp() == camp && (!best || actor.record.killCount > best->record.killCount)) best = &actor;
        }
        // `best` is null if all actors of the team have left.
        if (!best) return;
        mRoom.SendAll(PbProtocol::MSGID_BATTLE2C_MVPSDATA_NOTIFY,
                      PbProtocol::Battle2CMvpsDataNotify{.mvpsDatas = {{.camp = camp, .index = best->Index()}}});
    }
};

REGISTER_MODE(EGameModeType_KillEvent, TeamMatch)

}  // namespace Quillory::TestServing
