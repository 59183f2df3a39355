#include "actions/nodes/testing/VisualNodeTest.h"

#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/AgentComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/movement/sync/PhysicSyncSendComponent.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/camera/CameraHelper.h"
#include "core/tasks/CoroutineManager.h"
#include "core/tasks/JobsManager.h"
#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "render/audio/AudioManager.h"

namespace Quillory {

using namespace PbProtocol;

VisualNodeTest::VisualNodeTest() {
    const AudioClip::Header minute{60};
    AddTable(MusicInfo{.infos = {{.tblId = 1, .hierarchy = 1, .name = "Hum", .other_hierarchy = 1}}});
    AddTable(SoundbusInfos{.infos = {{.tblId = 1, .bus_volume = 1, .bus_polyphony = 30}}});
    content.Bundle("seen.vessand")
        .Add("Audio/Hum", "audio", std::string(reinterpret_cast<const char*>(&minute), sizeof minute))
        .Add(kEffect, "template", R"({"name": "Spark", "EffectCtrl": {}})")
        .Add(kVariantModel, "template", R"({"name": "Variant", "Animator": {"controller": "Test/OtherMoves"}})")
        .Add("Test/OtherMoves", "controller",
             R"({"parameters": {"Grenade": "int", "Dead": "int"}, "layers": {"Base": {"states": {"idle": {}}}}})")
        .Add("Data/CameraAnimationCurve/Away", "data",
             R"({"posX": [[0, 0]], "posZ": [[0, 0], [1, 2]], "fieldOfView": [[0, 60], [1, 75]]})")
        .Add("Data/CameraAnimationCurve/Back", "data",
             R"({"posX": [[0, 0]], "posZ": [[0, 2], [1, 0]], "fieldOfView": [[0, 75], [1, 60]]})");
    ObserveActor();
    ObserveScene();
}

void VisualNodeTest::ObserveActor() {
    const auto note = [this](const char* name, auto read) {
        extraObservers[name] = [read](const GameEntity& actor) { return Format("{0}", +read(actor)); };
    };
    const auto look = [](const GameEntity& actor) { return actor.renderTransformComponent(); };
    const auto skin = [look](const GameEntity& actor) {
        return look(actor)->actorModel->GetComponentInChildren<Renderer>(true);
    };
    note("gravity scale", [](auto& actor) { return actor.rigibodyComponent()->gravityScale; });
    note("gravity lock", [](auto& actor) { return actor.rigibodyComponent()->noGravityLock; });
    note("jump factor", [](auto& actor) { return actor.actorDataComponent()->jumpForceMultiply; });
    note("held axes", [](auto& actor) { return static_cast<uint32_t>(actor.forwardComponent()->constaints); });
    note("size", [](auto& actor) { return actor.transformComponent()->GetRoot()->LocalScale().x; });
    note("seen size", [look](auto& actor) { return look(actor)->GetRoot()->LocalScale().x; });
    note("facing held", [look](auto& actor) { return look(actor)->isLock; });
    note("focus", [look](auto& actor) { return look(actor)->modelState == RenderModelState::Focus; });
    note("body shown",
         [skin](auto& actor) { return skin(actor)->Enabled() && skin(actor)->Object().ActiveInHierarchy(); });
    note("see-through", [skin](auto& actor) { return skin(actor)->SharedMaterial()->GetFloat("_Surface"); });
    note("unseen", [skin](auto& actor) {
        const Material& material = *skin(actor)->SharedMaterial();
        return material.HasProperty("_FadeAlpha") && material.GetFloat("_FadeAlpha") == 0;
    });
    note("rim", [skin](auto& actor) { return skin(actor)->properties.GetFloat("_FresnalIntensity"); });
    note("needs ground", [](auto& actor) { return actor.animatorComponent()->needGround; });
    note("Grenade", [](auto& actor) { return actor.animatorComponent()->actorAnimator->GetInteger("Grenade"); });
    note("parameters", [](auto& actor) { return actor.animatorComponent()->actorAnimator->Parameters().size(); });
    note("place error", [](auto& actor) {
        return actor.physicSyncSendComponent() ? actor.physicSyncSendComponent()->Cur_CMaxPosError : 0;
    });
    extraObservers["shader"] = [skin](auto& actor) { return skin(actor)->SharedMaterial()->ShaderName(); };
}

void VisualNodeTest::ObserveScene() {
    const auto note = [this](const char* name, auto read) {
        extraObservers[name] = [read](const GameEntity&) { return Format("{0}", +read()); };
    };
    note("effects", [] { return LiveEffects(); });
    note("sounds", [] { return Manager::Get<AudioManager>()->LiveCount(); });
    note("depth texture", [] { return Quality::Current().depthTexture; });
    note("least pitch", [] { return OperatorControllerNew::Instance().CameraMinAngle; });
    note("pivot", [this] { return cameraHelper->cameraOffset.y; });
    note("shake axis", [this] { return cameraHelper->axis; });
    note("view held", [this] { return cameraHelper->banRotation; });
    note("view", [this] { return camera->fieldOfView; });
    note("far", [this] { return camera->farPlane; });
    note("culls", [this] { return camera->useOcclusionCulling; });
}

int32_t VisualNodeTest::DefineNode(const std::string& node, const std::string& record, int32_t milliseconds) {
    return Define(R"({"class": ")" + node + R"(", "durationTime": )" + std::to_string(milliseconds) +
                  R"(, "attribute": {)" + record + "}}");
}

void VisualNodeTest::StartBattle(Sync sync, int32_t mode) {
    if (camera) return Open(sync, mode);
    SceneObject& eye = SceneObject::Create("Camera");
    eye.SetTag(Camera::kMainTag);
    camera = &eye.AddComponent<Camera>();
    cameraHelper = &eye.AddComponent<CameraHelper>();
    Open(sync, mode);
    Manager::RegisterManager<AudioManager>("seen");
    Manager::RegisterManager<CoroutineManager>("seen");
    Manager::RegisterManager<JobsManager>("seen");
    Manager::Init("seen");
    Step();
}

GameEntity& VisualNodeTest::NewActor(int32_t index, ActorKind who) {
    if (const EntityRef old = who == ActorKind::Local ? battle->localPlayer : EntityRef()) old->Destroy();
    GameEntity& actor =
        AddRole(index, who == ActorKind::Local ? kStart : Vector3{5, 0, 5}, who == ActorKind::Local ? kPlayerId : 0);
    if (who == ActorKind::Local) player = &actor;
    else actor.actorDataComponent()->SetCamp(1);
    if (who == ActorKind::Bot) {
        actor.AddComponent(IndexOf<LocalControlComponent>);
        actor.AddComponent<AgentComponent>()->ChangeToNavMesh(PositionOf(actor));
    }
    Step(4);
    return actor;
}

void VisualNodeTest::ExpectChangesUntilEnd(const std::vector<Case>& cases, Sync sync) {
    std::vector<int32_t> actions;
    for (const Case& test : cases) actions.push_back(DefineNode(test.node, test.record, 300));
    StartBattle(sync);
    const auto observeNewActor = [this](ActorKind who) {
        GameEntity& actor = NewActor(800, who);
        const ActorState state = Observe(actor);
        actor.Destroy();
        return state;
    };
    for (size_t i = 0; i < cases.size(); ++i) {
        const ActorState first = observeNewActor(cases[i].who);
        ExpectChangesUntilEnd(actions[i], cases[i].who, cases[i].changes, cases[i].lasting);
        EXPECT_THAT(Changes(first, observeNewActor(cases[i].who)), ::testing::IsEmpty()) << "after " << cases[i].node;
    }
}

ActionV2Context& VisualNodeTest::ContextOf(const GameEntity& actor, int32_t actionId) {
    const auto trees = actor.actionV2Component()->GetRuningActionBTsByActionId(actionId);
    return need(trees.empty() ? nullptr : trees.front().get(), "running action").actionContext;
}

size_t VisualNodeTest::LiveEffects() {
    return EffectLevelManager::sharedInstance()->LiveCount(kEffect);
}

std::vector<Transform*> VisualNodeTest::ActiveEffects() {
    std::vector<Transform*> active;
    for (const EffectCtrl* effect : SceneObject::FindObjectsOfType<EffectCtrl>()) {
        if (EffectLevelManager::sharedInstance()->UseNumberOf(kEffect, &effect->Object()) != 0)
            active.push_back(&effect->GetTransform());
    }
    return active;
}

}  // namespace Quillory
