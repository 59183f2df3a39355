#include "protocol/messages/Enums.h"
#include "testserver/Room.h"

namespace Quillory::TestServing {

/// The second generation of the monster mode: the client makes the waves, once their round has started.
class MonsterHorde final : public Mode {
public:
    using Mode::Mode;

    void OnCreate() override {
        for (auto& [index, actor] : mRoom.actors) Equip(actor);
    }

    void Describe(PbProtocol::Battle2CRoomInfoNotify& room) override { room.pveCurId = mRoom.options.pveLevel; }

    void OnStart() override {
        mRoom.SendAll(PbProtocol::MSGID_BATTLE2C_ROUNDSTART_NOTIFY,
                      PbProtocol::Battle2CStartRoundData{
                          .curRoundIndex = 1, .startTime = mRoom.startTime, .endTime = mRoom.endTime});
    }

private:
    /// The client multiplies by these, so one that is missing makes damage, range or time 0.
    static void Equip(Actor& player) {
        using namespace PbProtocol;
        constexpr int32_t kUnchanged = 1000, kAttack = 20;
        for (const EPropertyType type :
             {PROPERTY_DATA_TYPE_DMAGE_OTHER, PROPERTY_DATA_TYPE_DMAGE_SELF, PROPERTY_DATA_TYPE_PVE_ADD_BULLET_DMG,
              PROPERTY_DATA_TYPE_PVE_ADD_BUFF_TIME, PROPERTY_DATA_TYPE_PVE_ADD_BUFF_RANGE,
              PROPERTY_DATA_TYPE_PVE_MINUS_CD_TIME, PROPERTY_DATA_TYPE_PVE_ADD_PICKUP_RANGE,
              PROPERTY_DATA_TYPE_PVE_Bullet_Speed}) {
            player.SetProperty(type, kUnchanged);
        }
        player.info.equipData.Make().attackBase = kAttack;
    }
};

REGISTER_MODE(EGameModeType_PVE, MonsterHorde)

}  // namespace Quillory::TestServing
