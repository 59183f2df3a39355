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

/// Creates a formation, or returns null if the shape is unknown. `columnsOrDegrees` is the number of columns of a
/// rectangle, or the angle of a circle in degrees. The other shapes ignore it.
static std::unique_ptr<IFormation> MakeFormation(int32_t shape, int32_t columnsOrDegrees, float spacing) {
    // The numbers of the shapes in the table PVE2MonsterWave.
    enum Shape : int32_t { kRectangle = 1, kTriangle = 2, kLine = 3, kCircle = 4, kCone = 5 };
    // An incomplete last row is centred. The pivot is the point of the formation that is placed in front of the player.
    constexpr bool kCenterLastRow = true, kPivotInFirstRow = false, kPivotInMiddle = true;
    switch (shape) {
        case kRectangle:
            return std::make_unique<RectangleFormation>(columnsOrDegrees, spacing, kCenterLastRow, kPivotInFirstRow);
        case kTriangle: return std::make_unique<TriangleFormation>(spacing, kCenterLastRow, kPivotInFirstRow);
        case kLine: return std::make_unique<LineFormation>(spacing);
        case kCircle: return std::make_unique<CircleFormation>(spacing, static_cast<float>(columnsOrDegrees));
        case kCone: return std::make_unique<ConeFormation>(spacing, kPivotInMiddle);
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

/// Creates a group of monsters that march towards the player in formation. All waves define their spawn points in the
/// same column of their table. For a formation, it contains six settings instead: shape, columns, spacing, noise,
/// direction from the player, distance. For example, 1, 5, 2, 0.5, 0, 20 is a block of five columns, 20 metres in front
/// of the player. `docs/monsters.md` explains each setting.
void BoidsFormationComponent::_createGroup(GroupCreationDataParams params) {
    constexpr size_t kSettingsPerFormation = 6;
    const std::span<const float> settings = params.spawnPointList;
    if (settings.size() != kSettingsPerFormation) {
        const int32_t loggedShape = settings.empty() ? 0 : RoundToInt(settings[0]);
        Debug::LogError("BoidsFormationComponent spawnRuleConfig param error {0}", loggedShape);
        return;
    }
    const int32_t shape = RoundToInt(settings[0]);
    const int32_t columnsOrDegrees = RoundToInt(settings[1]);
    const float spacing = settings[2];

    FormationGroup& group = formationGroups.emplace_back();
    group.unitsEntityIndex = std::move(params.groupIdList);
    group.formation = MakeFormation(shape, columnsOrDegrees, spacing);
    group.FormationNoise = settings[3];
    group.ForwardAngleDegreee = settings[4];
    group.ForwardDistance = settings[5];
    // All formations break up at the same distance from the player.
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
        bGamePause.ListenForPauses();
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
