#include "testserver/testing/BattleView.h"

#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/match/football/FootBallComponent.h"
#include "battle/movement/testing/TestJoystick.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "engine/base/Format.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

namespace {

using Facts = BattleView::Facts;

/// Objects to the left of `kMinX` or below `kMinHeight` are ignored: windows and pools keep their unused objects there.
constexpr float kMinX = -3000, kMinHeight = -1000;

std::string FormatPosition(const Vector3& point) {
    const auto halves = [](float metres) { return static_cast<float>(std::lround(metres * 2)) / 2 + 0.0f; };
    return Format("{0} {1} {2}", halves(point.x), halves(point.y), halves(point.z));
}

void CaptureWindow(const Transform& transform, const std::string& path, Facts& facts) {
    const SceneObject& object = transform.Object();
    const auto* group = object.GetComponent<CanvasGroup>();
    if (!object.ActiveSelf() || transform.LocalPosition().x < kMinX || (group && group->Alpha() < 0.05f)) return;
    std::string seen = group ? Format("alpha {0}/5", std::lround(group->Alpha() * 5)) : "visible";
    if (const auto* label = object.GetComponent<Label>()) seen += " \"" + label->GetText() + "\"";
    if (const auto* image = object.GetComponent<Image>()) {
        const Color& color = image->GetColor();
        seen += Format(" filled {0}/10 color {1} {2} {3} {4}", std::lround(image->FillAmount() * 10),
                       std::lround(color.r * 5), std::lround(color.g * 5), std::lround(color.b * 5),
                       std::lround(color.a * 5));
    }
    facts["screen " + path] = std::move(seen);
    std::map<std::string, int> names;
    for (const Transform* child : transform.Children()) {
        const std::string& name = child->Object().Name();
        const int before = names[name]++;
        CaptureWindow(*child, path + "/" + name + (before ? Format("#{0}", before) : ""), facts);
    }
}

void CountThings(const Transform& transform, const std::string& path, std::map<std::string, int>& things) {
    const SceneObject& object = transform.Object();
    if (!object.ActiveInHierarchy() || transform.Position().y < kMinHeight || transform.Position().x < kMinX) return;
    // Boards are larger if they are farther from the camera, so ignore their size.
    const auto size = object.Name() == "Board" ? 100 : std::lround(transform.LocalScale().x * 100);
    const std::string own = path + "/" + object.Name() + (size == 100 ? "" : Format(" at {0}%", size));
    ++things[own];
    for (const Transform* child : transform.Children()) CountThings(*child, own, things);
}

std::string Listed(const auto& entries) {
    std::string all;
    for (const auto& entry : entries) all += Format(" {0}", entry);
    return all;
}

std::set<std::string> BuffsOf(const GameEntity& actor) {
    std::set<std::string> buffs;
    if (const auto* own = actor.buffComponent()) {
        for (const BuffData& buff : own->GetBuffList()) buffs.insert(Format("{0}/{1}", buff.buffId, buff.level));
    }
    return buffs;
}

void CaptureActor(const GameEntity& actor, Facts& facts) {
    const std::string name = Format("actor {0} ", actor.Index());
    facts[name + "position"] = FormatPosition(PositionOf(actor));
    facts[name + "actions"] = Listed(BattleView::ActionsOf(actor));
    facts[name + "buffs"] = Listed(BuffsOf(actor));
    facts[name + "state"] = HasState(actor, State::Dead) ? "dead" : "alive";
    if (const auto* data = actor.actorDataComponent()) {
        facts[name + "name"] = Format("{0}, item {1} of camp {2}", data->actorName, data->actorItemId, data->Camp);
        facts[name + "health"] = Format("{0}/{1}", data->curHp, data->maxHp);
        facts[name + "score"] = Format("{0}", data->score);
    }
    if (const auto* weapon = actor.initialWeaponComponent())
        facts[name + "weapon"] = Format("{0}, visible {1}", weapon->GetSkinId(), weapon->GetAppearModel());
    if (const auto* shown = actor.renderTransformComponent(); shown && shown->root) {
        const auto parts = std::ranges::count_if(shown->actorRendererList, [](const auto& part) {
            return part && part->Enabled() && part->Object().ActiveInHierarchy();
        });
        facts[name + "body"] = Format("{0}, {1} visible renderers", shown->actorModelPath, parts);
        facts[name + "body position"] = FormatPosition(shown->GetPosition());
    }
    if (const auto* ball = actor.footballComponent())
        facts[name + "ball"] = Format("holder {0}, can be caught {1}", ball->curPlayerIndex, ball->canCatch);
}

}  // namespace

Facts BattleView::Capture() {
    Facts facts;
    std::map<std::string, int> things;
    for (const SceneObject* root : SceneObject::Roots()) {
        if (root->GetComponentInChildren<Canvas>(true)) CaptureWindow(root->GetTransform(), root->Name(), facts);
        else CountThings(root->GetTransform(), "", things);
    }
    for (const auto& [path, count] : things) facts["thing " + path] = Format("{0}", count);
    const FightGame& battle = need(GetFightGame(), "battle");
    for (const GameEntity& actor : battle.world().GetEntities()) CaptureActor(actor, facts);
    const Camera& camera = need(Camera::Main(), "camera");
    facts["camera"] = Format("{0} degrees, layers {1}, at {2}", std::lround(camera.fieldOfView), camera.cullingMask,
                             FormatPosition(camera.GetTransform().Position()));
    facts["battle"] = Format("paused {0}, player can move {1}", battle.Pause(), battle.UnlockMove);
    return facts;
}

Facts BattleView::TryControls() {
    Facts facts{{"control 1 stick", Walk()}};
    for (const auto& [control, seconds] :
         std::initializer_list<std::pair<const char*, float>>{{"FireButton", 0.6f},
                                                              {"ReloadBtn", 0.1f},
                                                              {"ZoomBtn", 0.1f},
                                                              {"ZoomBtn", 0.1f},
                                                              {"Skills/SkillBtn", 0.3f},
                                                              {"Skills/SecondSkillBtn", 0.6f},
                                                              {"JumpBtn", 0.1f}}) {
        facts[Format("control {0} {1}", facts.size() + 1, control)] = Try(control, seconds);
    }
    return facts;
}

std::string BattleView::Walk() {
    TestJoystick joystick(mRunFrame);
    const Quaternion facing = need(RootOf(need(LocalPlayer(), "local player")), "player's root").Rotation();
    std::string seen;
    for (const float direction : {1.f, -1.f}) {
        const Vector3 start = PositionOf(*LocalPlayer());
        joystick.Push({0, direction});
        for (int frame = 0; frame < 15; ++frame) mRunFrame();
        const Vector3 went = facing.Inverse() * (PositionOf(*LocalPlayer()) - start);
        seen += went.Length() > 1 ? "moves " + FormatPosition(went.Normalized()) + "; " : "stands still; ";
    }
    joystick.Release();
    return seen;
}

std::string BattleView::Try(const std::string& control, float seconds) {
    const GameEntity& player = need(LocalPlayer(), "local player");
    const auto& rounds = *player.weaponReloadComponent();
    const std::set<int32_t> before = ActionsOf(player);
    std::set<int32_t> ran;
    const int loaded = rounds.remainCount();
    const float height = PositionOf(player).y;
    bool fires = false, reloads = false, rises = false;
    const auto watch = [&](float time) {
        for (int left = static_cast<int>(std::lround(time * 30)); left > 0; --left) {
            mRunFrame();
            ran.merge(ActionsOf(player));
            fires |= rounds.remainCount() < loaded;
            reloads |= rounds.IsReloading();
            rises |= PositionOf(player).y > height + 0.5f;
        }
    };
    // Try both main windows, because the monster mode has its own. Some of the buttons are missing there.
    const bool pressed =
        mDriver.Press("IngameBaseWindow/DynamicRoot/" + control) || mDriver.Press("IngamePVEBaseWindow/" + control);
    watch(seconds);
    if (pressed) mDriver.Release();
    watch(2);
    std::string seen = pressed ? "starts actions" : "not pressed, starts actions";
    for (const int32_t action : ran) {
        if (!before.contains(action)) seen += Format(" {0}", action);
    }
    return seen + Format("; fires {0}, reloads {1}, jumps {2}, field of view {3} degrees", fires, reloads, rises,
                         std::lround(Camera::Main()->fieldOfView));
}

std::set<int32_t> BattleView::ActionsOf(const GameEntity& actor) {
    std::set<int32_t> running;
    if (const auto* actions = actor.actionV2Component()) {
        for (const auto& tree : actions->GetActionBTDict()) {
            if (!tree->isStop()) running.insert(tree->actionContext.actionID);
        }
    }
    return running;
}

std::string BattleView::LooksOf(const GameEntity& actor) {
    std::string seen;
    for (const auto& part : actor.renderTransformComponent()->actorRendererList) {
        if (part && part->SharedMaterial())
            seen += Format("alpha {0}/5, ", std::lround(part->SharedMaterial()->GetFloat("_FadeAlpha") * 5));
    }
    const AnimatorComponent& animators = *actor.animatorComponent();
    for (const auto& animator : {animators.actorAnimator, animators.weaponAnimator}) {
        for (int layer = 0; animator && layer < animator->LayerCount(); ++layer) {
            // Idle characters stretch now and then. Treat that pose as idle, too.
            const AnimatorId pose = animator->GetCurrentAnimatorStateInfo(layer).id;
            seen += Format("pose {0}, ", (pose == "rest" ? AnimatorId("idle") : pose).hash);
        }
    }
    return seen;
}

std::string BattleView::Differences(const Facts& expected, const Facts& seen) {
    const auto topIsMissing = [](const std::string& factName, const Facts& facts) {
        const size_t slash = factName.rfind('/');
        return slash == std::string::npos || facts.contains(factName.substr(0, slash)) ||
               factName.rfind('/', slash - 1) == std::string::npos;
    };
    std::string differences;
    for (const auto& [factName, fact] : expected) {
        const auto found = seen.find(factName);
        if (found == seen.end() ? topIsMissing(factName, seen) : found->second != fact)
            differences += Format("{0}: {1} -> {2}\n", factName, fact, found == seen.end() ? "nothing" : found->second);
    }
    for (const auto& [factName, fact] : seen) {
        if (!expected.contains(factName) && topIsMissing(factName, expected))
            differences += Format("{0}: nothing -> {1}\n", factName, fact);
    }
    return differences;
}

}  // namespace Quillory
