#include "battle/GameCoreECS.h"

#include "assets/update/ResUpdateManager.h"
#include "assets/update/VersionUpdateUtil.h"
#include "battle/BattleServices.h"
#include "battle/weapons/OperatorController.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "core/events/RaiseEvent.h"
#include "core/profiling/ProfilerFactory.h"
#include "engine/base/Runtime.h"
#include "engine/input/Keyboard.h"
#include "net/NetManager.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

void GameCoreECS::Start() {
    OperatorController::Instance().Start();
    OperatorControllerNew::Instance().Start();
    if (const auto& update = VersionUpdateUtil::Get().resUpdateManager) update->Clear();
}

void GameCoreECS::Update() {
    {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("NetManager:FrameUpdate");
        NetManager::Instance().Update();
    }
    if (Keyboard::WentDown(KeyCode::Escape)) Runtime::State<BattleServices>().onClickBack();
}

void GameCoreECS::OnDestroy() {
    OperatorController::Instance().OnDestroy();
    OperatorControllerNew::Instance().OnDestroy();
    NetManager::Instance().UnRegisterMsg(PbProtocol::MSGID_BATTLE2C_ROOMINFO_NOTIFY);
}

void GameCoreECS::OnApplicationPause(bool paused) {
    RaiseEvent(Quillory_ECS_UI_OnApplicationPause, [&](EvtParam& param) { param.bParam = paused; });
}

}  // namespace Quillory
