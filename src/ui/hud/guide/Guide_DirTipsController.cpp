#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/movement/TransformComponent.h"
#include "ecs/world/WorldModule.h"
#include "engine/base/Debug.h"
#include "engine/scene/ComponentClass.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/PooledUIObject.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/guide/GuideControllers.h"
#include "ui/hud/tips/DirectionTipsController.h"

namespace Quillory {

/// The arrows that point to the tutorial's targets. Each arrow has one entry in each list, at the same index.
class GuideDirTips final : public Component {
public:
    /// Row IDs (ActorInfos) of the target actors. Repeat an ID to point to several actors of the same kind.
    std::vector<int32_t> ActorsID;
    std::vector<Ref<Transform>> directionObject;
    std::vector<Ref<Image>> directionIcon;

    FIELDS(GuideDirTips, ActorsID, directionObject, directionIcon)
};
REGISTER_COMPONENT(GuideDirTips)

namespace {

/// Shows an arrow for each target of the tutorial that is off the screen.
class Guide_DirTipsController final : public GuideControllerBase {
    void SetUp() override {
        if (!GetFightGame()) return Debug::LogError("DirectionTipsController fightGame == null");
        const SceneInfoComponent* scene = GetSceneInfo();
        const bool hasView = GetSceneComponent<SceneComponent>() != nullptr;
        if (!scene && !hasView) return Debug::LogError("DirectionTipsController scene == null");
        if (!scene) return Debug::LogError("DirectionTipsController sceneInfoComponent == null");
        if (!hasView) return Debug::LogError("DirectionTipsController sceneComponent == null");
        const PbProtocol::GameModeInfosData* mode = scene->gameModeInfosData;
        if (!mode) return Debug::LogError("DirectionTipsController sceneInfoComponent.gameModeInfosData == null");
        if (!m_View->TipsRoot || mode->direction_tips_path.empty()) return;
        tipsObject = PooledUIObject(mode->direction_tips_path, m_View->TipsRoot.Get());
    }

    void OnDestroy() override {
        tipsObject = {};
        GuideControllerBase::OnDestroy();
    }

    void PlaceMarkers() override {
        const auto* tips = tipsObject.GetComponent<GuideDirTips>();
        if (!tips) return;
        BattleCondition(tips->ActorsID);
        for (int slot = 0; slot < std::ssize(positions); ++slot) {
            Transform* pointer = HudUtil::At(tips->directionObject, slot).Get();
            if (pointer && positions[slot]) {
                DirectionTips::PointAt(*pointer, HudUtil::At(tips->directionIcon, slot).Get(),
                                       *positions[slot] + Vector3::Up());
            } else {
                HudUtil::ShowAtOrigin(pointer, false);
            }
        }
    }

    /// Finds the actor that each arrow must point to. `rows` contains the row ID (ActorInfos) of each target.
    void BattleCondition(const std::vector<int32_t>& rows) {
        positions.assign(rows.size(), std::nullopt);
        for (const GameEntity& entity : GetFightGame()->world().GetEntities()) {
            const ActorDataComponent* actor = entity.actorDataComponent();
            const TransformComponent* transform = entity.transformComponent();
            if (!actor || !transform || !transform->GetRoot() || !entity.HasComponent<StateComponent>()) continue;
            if (entity.isLocalPlayer() || IsDead(entity)) continue;
            for (size_t slot = 0; slot < rows.size(); ++slot) {
                if (positions[slot] || rows[slot] != actor->actorTblId) continue;
                positions[slot] = transform->GetPosition();
                break;
            }
        }
    }

    PooledUIObject tipsObject;
    std::vector<std::optional<Vector3>> positions;
};

}  // namespace

std::unique_ptr<GuideControllerBase> MakeGuideDirTipsController() {
    return std::make_unique<Guide_DirTipsController>();
}

}  // namespace Quillory
