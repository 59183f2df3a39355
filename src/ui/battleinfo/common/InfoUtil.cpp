/*
 * Helpers shared by the windows about the battle: they change widgets, run open and close
 * animations, play voices, send the quit message and compute marker positions. They keep no state
 * of their own, so the tables, the local player and the camera are looked up again on each call.
 * Most of them return quietly when an object or component is missing. `PlayThrough` builds on
 * `Open` and `Close` and is the only one that spans several frames.
 */
#include "ui/battleinfo/common/InfoUtil.h"

#include "assets/pools/AssetPool.h"
#include "battle/UtilState.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "engine/animation/Animation.h"
#include "engine/render/Camera.h"
#include "engine/scene/Routine.h"
#include "engine/ui/CanvasGroup.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Common.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"
#include "render/audio/AudioManager.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/visibility/UIGameObjectExt.h"

namespace Quillory {

namespace InfoUtil {

// Ranks 1 and 2 have texts of their own; any other number shares the third text, so rank 7 is
// "battle_rank_3" with 7 filled in.
std::string RankText(int64_t rank) {
    return Format(Ingame(rank == 1 ? "battle_rank_1" : rank == 2 ? "battle_rank_2" : "battle_rank_3"), rank);
}

void ShowItem(SceneObject* object, bool shown) {
    if (object) UIGameObjectExt::UIItemSetActiveExt(*object, shown);
}

void SetAlpha(SceneObject* object, float alpha) {
    if (auto* group = object ? object->GetComponent<CanvasGroup>() : nullptr) group->SetAlpha(alpha);
}

void Open(const Ref<AnimationOperation>& animation) {
    if (animation) animation->PlayOpenAnimation();
}

void Close(const Ref<AnimationOperation>& animation) {
    if (animation) animation->PlayCloseAnimation();
}

// Takes the reference by value, because the routine keeps using it after the caller has moved on.
Routine PlayThrough(Ref<AnimationOperation> animation, bool opens) {
    opens ? Open(animation) : Close(animation);
    const auto runs = [&] {
        return animation && !(opens ? animation->isOpenAnimationStop() : animation->isCloseAnimationStop());
    };
    // Waits before it checks, so even a missing animation takes one frame. The reference is tested
    // again every frame, which ends the loop if it becomes empty.
    do co_await NextFrame{};
    while (runs());
}

void Replay(Animation* animation) {
    if (!animation) return;
    animation->Rewind();
    animation->Play();
}

void ShowPortrait(Image* image, int32_t icon) {
    const auto* row = Tables().GetPlayerIconInfosDataByID(icon);
    // An unknown ID falls back to the table's first row. If the table is empty too, the image
    // keeps its old picture.
    if (const auto& all = Tables().GetPlayerIconInfosInfos(); !row && !all.empty()) row = &*all.begin();
    if (row) Util::SetImage(image, row->icon);
}

void ShowWeapon(const PbProtocol::WeaponSkinData& skin, Image* left, Image* right, bool nativeSize) {
    Util::SetWeaponImage(skin.icon_filename, left, nullptr, nativeSize);
    Util::SetWeaponImage(skin.icon_filename_right, right, nullptr, nativeSize);
}

void EnableSteering(bool enable) {
    const GameEntity* player = GameCoreUtil::LocalPlayer();
    // Does nothing while there is no local player or the player is being destroyed.
    if (auto* facing = player && !player->BeDestory() ? player->GetComponent<ForwardComponent>() : nullptr)
        facing->enable = enable;
}

void PlayVoice(std::string_view configRow) {
    auto* audio = Manager::Get<AudioManager>();
    // A clip ID of 0 means that there is nothing to play.
    if (const int32_t clip = HudUtil::ConfigInt(configRow); audio && clip != 0) audio->Play2DVoiceByClipID(clip);
}

void SendQuitGame() {
    Send(PbProtocol::EmptyMsg(), PbProtocol::MSGID_C2BATTLE_QUITGAME);
}

Vector3 MarkerOfActor(const GameEntity* other, const HudUtil::MarkerHeight& height) {
    const GameEntity* player = GameCoreUtil::LocalPlayer();
    const Camera* camera = HudUtil::MainCamera();
    // `OutScreenPosition` stands for "no marker", so callers get a usable position in every case.
    if (!Util::Shared().isSceneInitOver || !camera || !other || !player) return AssetPool::OutScreenPosition;
    const auto* own = player->GetComponent<TransformComponent>();
    const auto* place = other->GetComponent<TransformComponent>();
    const auto* model = other->GetComponent<RenderTransformComponent>();
    if (!own || !place || !model || !other->GetComponent<StateComponent>() || !player->GetComponent<StateComponent>())
        return AssetPool::OutScreenPosition;
    // The player's own actor gets no marker either.
    if (other == player || HudUtil::IsDead(*other) || HudUtil::IsDead(*player)) return AssetPool::OutScreenPosition;
    return HudUtil::MarkerOverActor(*camera, own->GetForward(), place->GetPosition(), model->GetPosition(), height);
}

}  // namespace InfoUtil

}  // namespace Quillory
