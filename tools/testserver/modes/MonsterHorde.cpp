#include "core/strings/ParseNumber.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"
#include "testserver/Room.h"

namespace Quillory::TestServing {

using namespace PbProtocol;

/// The second generation of the monster mode. The client makes the waves, once their round has started; the server
/// counts experience, and sends the elites and bosses of the level. The last boss's death ends the battle.
class MonsterHorde final : public Mode {
public:
    using Mode::Mode;

    void OnCreate() override {
        for (auto& [index, actor] : mRoom.actors) Equip(actor);
        ListBrutes();
    }

    void Describe(Battle2CRoomInfoNotify& room) override { room.pveCurId = mRoom.options.pveLevel; }

    void OnStart() override {
        mLastStep = mRoom.now;
        mRoom.SendAll(
            MSGID_BATTLE2C_ROUNDSTART_NOTIFY,
            Battle2CStartRoundData{.curRoundIndex = 1, .startTime = mRoom.startTime, .endTime = mRoom.endTime});
        for (Player& player : mRoom.players) {
            AddExperience(player, 0);
            TellRevivals(player);
        }
    }

    void Step() override {
        const int64_t passed = mRoom.now - std::exchange(mLastStep, mRoom.now);
        if (mPaused || mBoss != 0) {
            mHeld += passed;
            mRoom.endTime += passed;
        }
        if (mPaused) return;
        if (mBoss != 0) return StepBossFight(passed);
        if (mBrutes.empty() || mRoom.now - mRoom.startTime - mHeld < mBrutes.front().at) return;
        // A client whose player lies dead would stage no entrance.
        if (std::ranges::any_of(mRoom.players, [&](const Player& player) { return IsDead(player); })) return;
        Send(mBrutes.front());
        mBrutes.erase(mBrutes.begin());
    }

    bool OnMessage(Player& player, int32_t id, std::string_view body) override {
        switch (id) {
            case MSGID_C2BATTLE_PVEBATCHADDEXP_REQ: {
                const auto orbs = Decode<C2BattlePveBatchAddExpReq>(body);
                AddExperience(player, int64_t{orbs.dropExp} * orbs.count);
                return true;
            }
            case MSGID_C2BATTLE_PVEADDEXP_REQ: AddExperience(player, kExperienceOfPrize); return true;
            case MSGID_C2BATTLE_PVEGAMEPAUSE_REQ: mPaused = Decode<C2BattlePVEGAMEPAUSEReq>(body).isPause; return true;
            case MSGID_C2BATTLE_SKILL_DAMAGE_NOTIFY:
                player.Send(
                    MSGID_BATTLE2C_SKILL_DAMAGE_RES,
                    Battle2CSkillDamageRes{.skillDamageList = Decode<C2BattleSkillDamageNotify>(body).skillDamageList,
                                           .actorIndex = player.actor});
                return true;
            case MSGID_C2BATTLE_ADWATCH_REQ:
                if (Decode<C2BattleWatchAdReq>(body).sourceType != kAdForRevival) return false;
                Revive(player);
                return true;
            case MSGID_C2BATTLE_QUITGAME: mRoom.End(); return true;
            default: return false;
        }
    }

    std::optional<int64_t> ReviveDelay(const Actor&) override { return std::nullopt; }

private:
    /// An elite or a boss, and when he is due on the logic clock.
    struct Brute {
        int64_t at;
        int32_t item;
        /// His place among the level's bosses; -1 for an elite.
        int32_t boss;
    };
    struct Progress {
        /// From 0.
        int32_t level = 0;
        int32_t experience = 0;
        int32_t revivals = 2;
    };

    static constexpr int32_t kMonsterCamp = 2, kExperienceOfPrize = 30, kAdForRevival = 23;
    /// A boss comes while the client plays his entrance; the battle ends a while after the last one has gone.
    static constexpr int64_t kBossDelay = 3500, kVictoryDelay = 4000;

    /// The client multiplies by these, so one that is missing makes damage, range or time 0.
    static void Equip(Actor& player) {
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

    const PveInfoData* Level() const { return Tables().GetPveInfoDataByID(mRoom.options.pveLevel); }

    void ListBrutes() {
        const auto number = [](std::span<const std::string> texts, size_t field) {
            const auto fields = texts.empty() ? std::vector<std::string_view>() : SplitFields(texts.front(), '|');
            return field < fields.size() ? ParseInteger<int32_t>(fields[field]).value_or(-1) : -1;
        };
        if (!Level()) return;
        const auto range = ValuesOf(Level()->monsterId);
        for (const PVE2MonsterWaveData& wave : Tables().GetPVE2MonsterWaveInfos()) {
            if (wave.tblId < number(range, 0) || wave.tblId > number(range, 1)) continue;
            const bool isBoss = wave.resId > 15000;
            const auto ids = ValuesOf(isBoss ? Level()->boss_id_array : Level()->elite_id_array);
            const int32_t place = number(ValuesOf(wave.monsterSpawnConfig), 0);
            if (wave.resId > 10000 && wave.resId <= 20000 && place >= 0 && place < std::ssize(ids))
                mBrutes.push_back({int64_t{wave.startTimeInSeconds} * 1000, ids[place], isBoss ? place : -1});
        }
        std::ranges::stable_sort(mBrutes, {}, &Brute::at);
    }

    void Send(const Brute& brute) {
        Actor& actor = mRoom.Add(brute.item, kMonsterCamp, brute.boss < 0 ? Vector3{0, 0, 20} : Vector3{8, 0, 7}, 180);
        const auto* row = Tables().GetActorInfosDataByID(actor.info.actorBaseData->actorTblId);
        if (row && !ValuesOf(row->default_weaponskin).empty()) actor.Arm(ValuesOf(row->default_weaponskin).front());
        actor.info.parseType |= EActorInfoParseType_Equip;
        actor.SetProperty(PROPERTY_DATA_TYPE_TRUNK_DMG, actor.Property(PROPERTY_DATA_TYPE_LIMB_DMG));
        actor.SetProperty(PROPERTY_DATA_TYPE_PVE_ADD_BUFF_TIME, 1000);
        actor.SetProperty(PROPERTY_DATA_TYPE_PVE_ADD_BUFF_RANGE, 1000);
        if (brute.boss < 0) return mRoom.Tell(actor, EActorInfoParseType_All);

        // The client takes the elites away by itself, and they would come back with their next news.
        std::erase_if(mRoom.actors,
                      [](const auto& other) { return other.second.info.actorBaseData->actorType == EActorType_Elite; });
        mBoss = actor.Index();
        mBossFightTime = 0;
        mRoom.SendAll(MSGID_BATTLE2C_PVEBORNINFO_NOTIFY,
                      Battle2CPVEBornInfoNotify{.pveBornInfo = {PveBornInfo{.id = brute.item, .index = mBoss}},
                                                .isBoss = true,
                                                .curBossIndex = brute.boss});
    }

    void StepBossFight(int64_t passed) {
        const bool wasAwaited = mBossFightTime < kBossDelay;
        mBossFightTime += passed;
        if (const Actor* boss = mRoom.Find(mBoss)) {
            if (wasAwaited && mBossFightTime >= kBossDelay) mRoom.Tell(*boss, EActorInfoParseType_All);
            if (mBossFightTime > kBossDelay + int64_t{Level()->BossBattleTime} * 1000) mRoom.End();
            return;
        }
        mBoss = 0;
        if (std::ranges::none_of(mBrutes, [](const Brute& brute) { return brute.boss >= 0; }))
            mRoom.endTime = mRoom.now + kVictoryDelay;
    }

    void AddExperience(Player& player, int64_t amount) {
        Progress& his = mProgress[player.actor];
        const auto needed = [&] { return 10 + 8 * his.level; };
        const auto gained = static_cast<int32_t>(std::clamp<int64_t>(amount, 0, 100'000));
        his.experience += gained;
        if (Actor* actor = mRoom.Find(player.actor)) actor->record.gameScore += gained;
        while (mRoom.options.levelUps && his.experience >= needed()) {
            his.experience -= needed();
            ++his.level;
            OnLevelUp(player);
        }
        const ExpData told{.index = player.actor, .curExp = his.experience, .curLevel = his.level, .upExp = needed()};
        mRoom.SendAll(MSGID_BATTLE2C_ACTOR_EXP_NOTIFY, Battle2CActorExpNotify{.expDatas = {told}});
    }

    /// A new level gives a quarter of his health back.
    void OnLevelUp(Player& player) {
        Actor* actor = mRoom.Find(player.actor);
        if (!actor || !actor->IsAlive()) return;
        const int32_t full = actor->MaxProperty(PROPERTY_DATA_TYPE_HP);
        actor->SetProperty(PROPERTY_DATA_TYPE_HP, std::min(actor->Property(PROPERTY_DATA_TYPE_HP) + full / 4, full));
        mRoom.Tell(*actor, EActorInfoParseType_Property);
    }

    bool IsDead(const Player& player) const {
        const Actor* actor = mRoom.Find(player.actor);
        return actor && !actor->IsAlive();
    }

    void TellRevivals(Player& player) {
        player.Send(MSGID_BATTLE2C_REMAIN_REVIVENUM_NOTIFY,
                    B2CRemianReviveNum{.remainNum = mProgress[player.actor].revivals});
    }

    void Revive(Player& player) {
        if (!IsDead(player)) return;
        if (mProgress[player.actor].revivals-- <= 0) return mRoom.End();
        TellRevivals(player);
        mRoom.Revive(*mRoom.Find(player.actor));
    }

    /// Those still to come, by their time.
    std::vector<Brute> mBrutes;
    /// By actor.
    std::map<int32_t, Progress> mProgress;
    /// The logic clock stands during a pause and a boss fight: for how long it has.
    int64_t mHeld = 0, mLastStep = 0;
    bool mPaused = false;
    /// The actor of the boss fight that is on, else 0.
    int32_t mBoss = 0;
    int64_t mBossFightTime = 0;
};

REGISTER_MODE(EGameModeType_PVE, MonsterHorde)

}  // namespace Quillory::TestServing
