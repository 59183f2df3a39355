#include "battle/server/GameServerUtil.h"

#include <algorithm>

#include "battle/TimeManager.h"
#include "battle/server/ActorBaseDataComponent.h"
#include "battle/server/ActorDataComponent.h"
#include "battle/server/GameServer.h"
#include "battle/server/SceneDataComponent.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "net/GServerNetManager.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/localization/LocalizationManager.h"

namespace Quillory::LocalServer::GameServerUtil {

using namespace PbProtocol;

namespace {

struct Counters {
    int32_t index = 1;
    int64_t id = 1;
    int64_t localPlayerId = 0;
};

Counters& GetCounters() {
    return Runtime::State<Counters>();
}

/// Sets the data that doesn't change while the actor exists.
void FillBaseData(ActorBaseDataComponent& base, const NewActor& newActor, const ActorInfosData& row) {
    const auto* texts = Manager::Get<LocalizationManager>();
    // The client doesn't use this flag.
    base.actorFlag = 1;
    // All actors have the same portrait and name, even the player.
    base.actorIcon = 1;
    base.actorName = texts ? texts->Get("newbie_robot", "Common") : std::string();
    base.actorItemId = newActor.itemId;
    base.actorTblId = row.tblId;
    base.actorType = row.actor_type;
    base.id = newActor.id;
    base.camp = newActor.camp;
    base.actorInfosData = &row;
    // ID of the table row that describes the actor's AI.
    base.agentId = row.agentId;
}

}  // namespace

WorldModule& World() {
    return need(need(Manager::Get<GameServer>(), "the local server").worldModule(), "the local server's world");
}

int32_t GetIndex() {
    return ++GetCounters().index;
}

int64_t GetId() {
    Counters& counters = GetCounters();
    if (++counters.id == counters.localPlayerId) ++counters.id;
    return counters.id;
}

void SetLocalPlayerId(int64_t id) {
    GetCounters().localPlayerId = id;
}

void ResetGameServerUtil() {
    GetCounters() = {};
}

ServerEntity* CreateActor(const NewActor& newActor) {
    const ActorInfosData* row = Tables().GetActorInfoByItemID(newActor.itemId);
    if (!row) {
        Debug::LogError("CreateActor actorinfo == null :{0}", newActor.itemId);
        return nullptr;
    }
    ServerEntity& actor = World().CreateEntity(newActor.index);
    ActorBaseDataComponent& base = *actor.AddComponent<ActorBaseDataComponent>();
    ActorDataComponent& data = *actor.AddComponent<ActorDataComponent>();
    FillBaseData(base, newActor, *row);
    if (!base.LoadBornPoint()) {
        actor.Destroy();
        return nullptr;
    }
    const std::span<const int32_t> defaultSkins = ValuesOf(row->default_weaponskin);
    data.Status = EActorStatus_Normal;
    data.controlId = World().Scene().localId;
    data.weaponSkinId =
        newActor.weaponSkinId != 0 || defaultSkins.empty() ? newActor.weaponSkinId : defaultSkins.front();
    data.Init(data.weaponSkinId);
    return &actor;
}

void SearlizeActorInfo(const ServerEntity& actor, ActorInfo& info) {
    actor.actorBaseDataComponent()->Serialize(info);
    actor.actorDataComponent()->Serialize(info);
    info.index = static_cast<int32_t>(actor.Index());
}

void Send(int32_t messageId, AnyMessage message, EServiceType service) {
    GServerNetManager::Instance().SendMessageToClient(messageId, std::move(message), service);
}

void SendActor(const ServerEntity& actor, int32_t parseType) {
    auto notice = ProtoFactory::Get<Battle2CActorInfoNotify>();
    notice->sceneStatus = ESceneStatus_Battle;
    ActorInfo& info = notice->actorInfoList.Add();
    SearlizeActorInfo(actor, info);
    if (parseType != 0) info.parseType = parseType;
    Send(MSGID_BATTLE2C_ACTORIFNO_NOTIFY, std::move(notice));
}

void SearilizeCampInfo() {
    auto notice = ProtoFactory::Get<Battle2CRoomScoreInfoNotify>();
    RecordList<CampScoreInfo>& camps = notice->campScoreInfos;
    for (const ServerEntity& actor : World().GetEntities()) {
        const ActorBaseDataComponent& base = *actor.actorBaseDataComponent();
        if (base.actorType != EActorType_Role) continue;
        const auto found = std::ranges::find(camps, base.camp, &CampScoreInfo::camp);
        CampScoreInfo& camp = found != camps.end() ? *found : camps.Add();
        camp.camp = base.camp;
        camp.scoreValue += actor.actorDataComponent()->score;
    }
    Send(MSGID_BATTLE2C_SCOREINFO_NOTIFY, std::move(notice));
}

void CheckGameFinish(const ServerEntity& source) {
    const SceneDataComponent& scene = World().Scene();
    if (source.actorDataComponent()->score < scene.ScoreThreshold()) return;
    auto notice = ProtoFactory::Get<B2CBattleForResCoolDown>();
    notice->startCoolDown = true;
    // Intended: this is the local player's camp, even if another camp has reached the threshold.
    notice->priorityCamp = scene.localCamp;
    notice->startTime = TimeManager::GetServerTime();
    Send(MSGID_BATTLE2C_RUSH_HOUR_NOTIFY, std::move(notice));
}

}  // namespace Quillory::LocalServer::GameServerUtil
