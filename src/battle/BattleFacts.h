#pragma once

#include <cstdint>
#include <string>

/// What holds for the running battle as a whole. `BattleWorld.h` finds who is in it, `ActorFacts.h` asks about an
/// actor. Main thread only.
namespace Quillory {

class FightGame;
class GameEntity;
class SceneInfoComponent;

/// The battle owner; none before the managers are registered.
FightGame* GetFightGame();
/// Room and match of the running battle; none without a battle owner.
SceneInfoComponent* GetSceneInfo();

/// Whether this client simulates movement itself and the server corrects it. The scene info sets it for each battle.
bool IsNewSyncMode();
void SetNewSyncMode(bool newSyncMode);
/// The mode of the battle, a `PbProtocol::EGameModeType`; 0 outside a battle.
int32_t GameModelId();
void SetGameModelId(int32_t mode);

/// Whether the player's actor plays by itself; stays from battle to battle.
bool IsAutoBattle();
void SetAutoBattle(bool value);

/// Whether the battle is on and not paused.
bool IsGameProcessing();
/// The name of the battle's scene; empty outside a battle.
std::string GetCurrentSceneName();
/// Whether the player has come back into a battle that was running.
bool IsReconnect();
/// The local player's camp, also before his actor is there; 0 outside a battle.
int32_t GetPlayerCamp();
/// Whether the camp is that of the local player's actor; false without him.
bool IsOwnCamp(int32_t camp);
/// The channel of an actor's ink: 0 for the local player's camp, 1 for any other, -1 for what has no camp.
int32_t GetInkChannel(const GameEntity* entity);
int32_t GetInkChannelByCamp(int32_t camp);

/// Starts and ends the record of frame times; the second also writes it to the log.
void ToggleRecordFrameData(bool record);
void DumpFrameData();

}  // namespace Quillory
