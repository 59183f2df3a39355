#pragma once

#include "engine/base/Delegate.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class FightGame;
class GameEntity;
class SceneInfoComponent;
class SceneObject;
class Transform;
struct BattleEmojiDataConfig;
struct SelectAreaInfo;

/// What all of a battle shares. The namespace goes on in other headers by subject. Main thread only.
namespace GameCoreUtil {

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
int32_t GetPlayerCamp();
/// The channel of an actor's ink: 0 for the local player's camp, 1 for any other, -1 for what has no camp.
int32_t GetInkChannel(const GameEntity* entity);
int32_t GetInkChannelByCamp(int32_t camp);

/// Where players may land on the map that is played; none where it has none.
const SelectAreaInfo* GetSelectAreaInfo();
/// The landing action of the map that is played.
int32_t battleRoyaleLandActionId();
/// The battle's emojis; none, and looked for again by the next call, as long as the asset is missing.
const BattleEmojiDataConfig* GetBattleEmojiConfigInfo();
/// The passive skill that another one leads to; 0 for none.
int32_t GetPassiveReleatedId(int32_t passiveId);

const char* GetCharacterShader(bool xRay);
/// Makes the template's object below the parent, at its origin; none for a missing template.
SceneObject* CreateActorRenderModel(const std::string& path, Transform* parent);
/// The first node that passes the test: a node comes before its children, those in their order.
Transform* FindNode(Transform& node, const Delegate<bool(const Transform&)>& condition);

/// An offset along the axes of a transform, in world directions; zero without one.
Vector3 GetRealOffset(const Transform* origin, const Vector3& offset);
/// The forward of a transform, turned about its up and then its right axis; zero without one.
Vector3 GetRealForward(const Transform* origin, float angleAboutUp, float angleAboutRight);

/// The number a step from a towards b, which it does not pass.
float LerpNumber(float a, float b, float step);
/// Whether the value lies within 0.0001 of zero.
bool IsFloatZero(float value);
int32_t GetCurrentWeaponId(int32_t weaponItemId, int32_t secWeaponItemId, int32_t weaponFlag);

void ToggleRecordFrameData(bool record);
void DumpFrameData();

}  // namespace GameCoreUtil

}  // namespace Quillory
