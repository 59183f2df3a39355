#include "ui/hud/common/HudUtil.h"

#include "assets/pools/AssetPool.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/GameCoreUtil.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "engine/text/SceneText.h"
#include "engine/time/Time.h"
#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/graphics/Image.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/localization/LocalizationManager.h"
#include "ui/framework/states/TagStateOperation.h"

namespace Quillory {

namespace HudUtil {

std::string ClockText(int32_t seconds) {
    seconds = std::max(seconds, 0);
    return Format("{0}:{1:D2}", seconds / 60, seconds % 60);
}

void ShowChild(const SceneObject* parent, std::string_view path, bool shown) {
    if (const Transform* child = parent ? parent->GetTransform().Find(path) : nullptr) child->Object().SetActive(shown);
}

void Place(Transform* place, bool inView) {
    const Vector3 position = inView ? Vector3() : AssetPool::OutScreenPosition;
    if (place && place->LocalPosition() != position) place->SetLocalPosition(position);
}

void Fill(const Ref<Image>& image, float part) {
    if (image) image->SetFillAmount(part);
}

void Fade(Graphic& graphic, float alpha) {
    if (dynamic_cast<SceneText*>(&graphic)) graphic.SetColor(graphic.GetColor().WithAlpha(alpha));
    else graphic.SetDrawAlpha(alpha);
}

bool IsDue(double& last, double seconds) {
    const double now = Time::RealtimeSinceStartup();
    if (now - last <= seconds) return false;
    last = now;
    return true;
}

void Play(const Ref<PlayableDirector>& director) {
    if (director) director->Play();
}

void SetState(const Ref<TagStateOperation>& looks, int state) {
    if (looks) looks->SetState(state);
}

int32_t ConfigInt(std::string_view name, int32_t missing) {
    const auto* row = Tables().GetGameConfigDataByName(name);
    return row ? row->valueInt : missing;
}

std::string Localize(const std::string& key, const std::string& file) {
    const auto* texts = Manager::Get<LocalizationManager>();
    return texts ? texts->Get(key, file) : key;
}

Camera* MainCamera() {
    auto* scene = GameCoreUtil::OfScene<SceneComponent>();
    return scene ? scene->mainCamera() : nullptr;
}

bool IsLocalPlayer(const GameEntity* entity) {
    return entity && entity == GameCoreUtil::LocalPlayer();
}

bool IsLocalPlayerIndex(int64_t index) {
    const GameEntity* player = GameCoreUtil::LocalPlayer();
    return player && static_cast<int64_t>(player->Index()) == index;
}

bool IsReconnect() {
    const FightGame* battle = GameCoreUtil::GetFightGame();
    return battle && battle->isReconnect;
}

int32_t GameMode() {
    const SceneInfoComponent* scene = GameCoreUtil::GetSceneInfo();
    return scene ? scene->gameModeId : 0;
}

bool IsDead(const GameEntity& entity) {
    const auto* state = entity.GetComponent<StateComponent>();
    return state && state->HaveState(State::Dead);
}

}  // namespace HudUtil

}  // namespace Quillory
