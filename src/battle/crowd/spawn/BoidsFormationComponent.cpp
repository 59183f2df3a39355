#include "battle/crowd/spawn/BoidsFormationComponent.h"

#include "battle/ActorHelpers.h"
#include "battle/PauseFlag.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/match/SceneGfxControlComponent.h"
#include "core/managers/Manager.h"
#include "core/profiling/ProfilerSample.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

/// Creates a formation, or returns null if the shape is unknown. `count` is the number of columns of a rectangle, or
/// the angle of a circle in degrees.
static std::unique_ptr<IFormation> MakeFormation(int32_t shape, int32_t count, float spacing) {
    switch (shape) {
        case 1: return std::make_unique<RectangleFormation>(count, spacing, true, false);
        case 2: return std::make_unique<TriangleFormation>(spacing, true, false);
        case 3: return std::make_unique<LineFormation>(spacing);
        case 4: return std::make_unique<CircleFormation>(spacing, static_cast<float>(count));
        case 5: return std::make_unique<ConeFormation>(spacing, true);
        default: return nullptr;
    }
}

void BoidsFormationComponent::Reactivate(Entity&) {
    auto* tables = Manager::Get<ProfileManager>();
    if (const auto* row = tables ? tables->GetGameConfigDataByName("pve_formation_dismiss_distance") : nullptr)
        FormationDismissDistance = static_cast<float>(row->valueInt);
}

void BoidsFormationComponent::CreateGroupFromQueue(std::span<MonsterCreationRequest> queue) {
    const ProfilerSample sample("Spawn.CreateGroupFromDict");
    for (auto& [id, wanted] : PVE2GamePlayUtils::Spawn_FetchGroupDataFromQueue(queue, false))
        _createGroup(std::move(wanted));
}

void BoidsFormationComponent::_createGroup(GroupCreationDataParams params) {
    const std::span<const float> numbers = params.spawnPointList;
    const int32_t shape = numbers.empty() ? 0 : RoundToInt(numbers[0]);
    if (numbers.size() != 6) return Debug::LogError("BoidsFormationComponent spawnRuleConfig param error {0}", shape);
    FormationGroup& group = formationGroups.emplace_back();
    group.unitsEntityIndex = std::move(params.groupIdList);
    group.formation = MakeFormation(shape, RoundToInt(numbers[1]), numbers[2]);
    group.FormationNoise = numbers[3];
    group.ForwardAngleDegreee = numbers[4];
    group.ForwardDistance = numbers[5];
    group.FormationDismissDistance = FormationDismissDistance;
}

void BoidsFormationComponent::OnGameEntityDestroy(const GameEntity& entity) {
    for (FormationGroup& group : formationGroups) group.OnEntityDestroy(entity);
}

void BoidsFormationComponent::CleanUpGroup() {
    std::erase_if(formationGroups, [](const FormationGroup& group) { return !group.IsGroupActive(); });
}

class FormationControlSystem final : public CommonSystem<GameEntity>,
                                     public ISetupSystem,
                                     public IFixedExecuteSystem,
                                     public ITearDownSystem {
public:
    FormationControlSystem() : CommonSystem(Matcher::AllOf<BoidsFormationComponent>()) {}

    void SetUp() override {
        bGamePause.Listen();
        mEvents.Subscribe(Quillory_ECS_GamePlay_OnGameEntityDestroy,
                          Bind<&FormationControlSystem::OnGameEntityDestroy>(this));
    }

    void FixedExecute() override {
        for (const GameEntity& scene : GetEntities()) {
            BoidsFormationComponent& formations = *scene.boidsFormationComponent();
            const GameEntity* player = Crowd::FindPlayer();
            if (bGamePause || formations.formationGroups.empty() || !player) return;
            for (FormationGroup& group : formations.formationGroups)
                group.Step(PositionOf(*player), Crowd::CameraForward(), scene.sceneGfxControlComponent());
            formations.CleanUpGroup();
        }
    }

    void TearDown() override {
        bGamePause.Clear();
        mEvents.Clear();
    }

private:
    void OnGameEntityDestroy(const Event& event) {
        if (!event.evtParam || !event.evtParam->eParam) return;
        for (const GameEntity& scene : GetEntities())
            scene.boidsFormationComponent()->OnGameEntityDestroy(*event.evtParam->eParam);
    }

    PauseFlag bGamePause;
    Subscriptions mEvents;
};

REGISTER_ENTITY_COMPONENT(BoidsFormationComponent)
REGISTER_SYSTEM(FormationControlSystem)

}  // namespace Quillory
