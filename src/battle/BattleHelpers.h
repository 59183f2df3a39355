#pragma once

#include <cstdint>
#include <string>

/// Functions about the running battle as a whole. For its entities, see `BattleWorld.h`; for a single actor, see
/// `ActorHelpers.h`. Main thread only.
namespace Quillory {

class FightGame;
class GameEntity;
class SceneInfoComponent;

/// Returns the object that owns the battle. Null before the managers have been registered.
FightGame* GetFightGame();
/// Returns the room and match data of the running battle. Null before the managers have been registered.
SceneInfoComponent* GetSceneInfo();

/// Returns whether the battle uses the new sync mode, in which the client simulates the player's movement and the
/// server corrects it. `SceneInfoComponent` sets it at the start of each battle.
bool IsNewSyncMode();
void SetNewSyncMode(bool newSyncMode);
/// Returns the battle's `PbProtocol::EGameModeType`, or 0 outside a battle.
int32_t GameModelId();
void SetGameModelId(int32_t mode);

/// Returns whether the AI controls the local player's actor. The setting is kept for the next battle.
bool IsAutoBattle();
void SetAutoBattle(bool value);

/// Returns whether the match is in progress and not paused.
bool IsGameProcessing();
/// Returns the name of the battle's scene, or an empty string outside a battle.
std::string GetCurrentSceneName();
/// Returns whether the player has reconnected to the running battle.
bool IsReconnect();
/// Returns the local player's camp, even before the player's actor exists. 0 outside a battle.
int32_t GetPlayerCamp();
/// Returns whether the local player's actor belongs to this camp. False if there is no such actor.
bool IsOwnCamp(int32_t camp);
/// Returns the ink channel of an entity or camp: 0 for the local player's camp, 1 for any other, -1 for an entity
/// without a camp.
int32_t GetInkChannel(const GameEntity* entity);
int32_t GetInkChannelByCamp(int32_t camp);

/// Starts or stops recording frame times.
void ToggleRecordFrameData(bool record);
/// Stops recording frame times and writes them to the log.
void DumpFrameData();

}  // namespace Quillory
