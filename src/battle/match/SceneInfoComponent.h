#pragma once

#include <map>

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The room and the match; on the scene entity. Filled once a battle from the room's description.
class SceneInfoComponent final : public IComponent {
public:
    /// Names the room to the server.
    int64_t roomID = 0;
    /// The room's description has been read.
    bool running = false;
    /// The local player's camp.
    int32_t selfCamp = 0;
    /// A `PbProtocol::EGameModeType`.
    int32_t gameModeId = 0;
    /// Rows of the tables, which own them.
    const PbProtocol::SceneInfosData* sceneInfosData = nullptr;
    const PbProtocol::GameModeInfosData* gameModeInfosData = nullptr;

    void OnBattle2CRoomInfoNotify(const PbProtocol::Battle2CRoomInfoNotify& roomInfo);

    /// A `PbProtocol::ESceneStatus`. It only rises.
    int32_t GetSceneStatus() const { return mSceneStatus; }
    void SetSceneStatus(int32_t status);

    /// The mode's rule of an `EGameRuleType`; none when it has no such rule.
    const PbProtocol::GameRuleInfoData* RuleData(int32_t ruleType) const;
    bool IsContainRule(int32_t ruleType) const { return RuleData(ruleType) != nullptr; }

    void InternalDestroy() override;

private:
    bool FindRows(int32_t sceneTblId);

    int32_t mSceneStatus = 0;
    std::map<int32_t, const PbProtocol::GameRuleInfoData*> mRules;
};

}  // namespace Quillory
