#include "assets/pools/PoolHandle.h"
#include "core/events/EventDefine.h"
#include "core/events/Subscriptions.h"
#include "engine/animation/Animator.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "engine/math/Random.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

/// Makes the player's model in the lobby walk to its bed and back from time to time, unless the bag is open.
class LobbyPlayerControl final : public Component {
public:
    /// Path to the bed, which is the last point.
    std::vector<Ref<Transform>> waypoint;
    /// Minimum and maximum time between walks, in seconds.
    int32_t MinRandTime = 10, MaxRandTime = 20;
    float speed = 1.5f;

    FIELDS(LobbyPlayerControl, waypoint, MinRandTime, MaxRandTime, speed)

protected:
    void Start() override {
        startPosition = GetTransform().Position();
        startDir = GetTransform().Forward();
        SetUpModel();
        if (!HasWaypoints()) Debug::LogError("LobbyPlayerControl waypoint == null");
        // A whole number of seconds. `Range` never returns its upper limit, so add 1.
        m_UpdateInternal = Random::Range(MinRandTime, ToInt(MaxRandTime + 1.0));
        mEvents.Listen(Quillory_ECS_UI_Bag_Open, Bind<&LobbyPlayerControl::OnBagOpen>(this));
        mEvents.Listen(Quillory_ECS_UI_Bag_Close, Bind<&LobbyPlayerControl::OnBagClose>(this));
    }

    void FixedUpdate() override {
        if (!animator) SetUpModel();
        if (!animator || isPause || !HasWaypoints()) return;
        switch (step) {
            case Step::Idle: return Idle();
            case Step::ToBed: return WalkToBed();
            case Step::InBed: return Rest();
            case Step::Back: return WalkBack();
        }
    }

    void OnDestroy() override {
        mEvents.Clear();
        mLobbyAnimator = {};
    }

private:
    enum class Step { Idle, ToBed, InBed, Back };

    bool HasWaypoints() const {
        return !waypoint.empty() &&
               std::ranges::all_of(waypoint, [](const auto& point) { return point.Get() != nullptr; });
    }

    /// Finds the model's animator, and hides the dust at its feet. Unless the bag is open, replaces the animator's
    /// controller with one that can walk to the bed. `animator` is null if there is no model yet.
    void SetUpModel() {
        const Transform* model = GetTransform().Find("Node/character/ModelNode");
        animator = model ? model->Object().GetComponent<Animator>() : nullptr;
        if (!animator) return;
        ShadowPlane = GetTransform().Find("Node/character/ShadowPlane");
        if (const Transform* FootDust = GetTransform().Find("Node/character/FootDust"))
            FootDust->Object().SetActive(false);
        if (!mLobbyAnimator) mLobbyAnimator = PooledObject("Prefab/Avatars/AnimatorController/AC_Player1_Lobby");
        const auto* lobby = mLobbyAnimator.Get() ? mLobbyAnimator->GetComponent<Animator>() : nullptr;
        if (!lobby) return;
        lobbyRuntimeAnimatorController = lobby->Controller();
        // Keep the model's own controller, which is needed while the bag is open.
        if (animator->Controller() != lobbyRuntimeAnimatorController)
            lastRuntimeAnimatorController = animator->Controller();
        const bool isBagOpen = isPause;
        if (!isBagOpen) animator->SetController(lobbyRuntimeAnimatorController);
    }

    void Idle() {
        if (!HasWaited(m_UpdateInternal)) return;
        SetWalking(true);
        waymark = 0;
        step = Step::ToBed;
    }

    void WalkToBed() {
        if (waymark + 1 < waypoint.size()) return WalkTo(waymark + 1);
        SetInBed(true);
        GetTransform().SetForward(waypoint.back()->Forward());
        step = Step::InBed;
    }

    void Rest() {
        constexpr double kSecondsInBed = 8.5;
        if (!HasWaited(kSecondsInBed)) return;
        SetInBed(false);
        step = Step::Back;
    }

    void WalkBack() {
        if (waymark > 0) return WalkTo(waymark - 1);
        SetWalking(false);
        GetTransform().SetForward(waypoint.front()->Forward());
        step = Step::Idle;
    }

    /// Returns whether the given time has passed since the first call. The next call then starts a new wait.
    bool HasWaited(double seconds) {
        const double now = Time::RealtimeSinceStartup();
        if (!m_LastUpdate) m_LastUpdate = now;
        if (now - *m_LastUpdate <= seconds) return false;
        m_LastUpdate.reset();
        return true;
    }

    /// Moves the model by one fixed step, from the last waypoint to a neighbouring one.
    void WalkTo(size_t next) {
        const Vector3 from = waypoint[waymark]->Position(), to = waypoint[next]->Position();
        // `lerpcount` is the number of steps between the two waypoints, and `lerpmark` the number of steps already
        // made.
        const bool isFirstStep = lerpmark == 0;
        if (isFirstStep) lerpcount = Distance(from, to) / speed / Time::FixedDeltaTime();
        ++lerpmark;
        GetTransform().SetForward(to - from);
        GetTransform().SetPosition(Lerp(from, to, lerpmark / lerpcount));
        if (lerpmark < lerpcount) return;

        // The model has reached the waypoint.
        lerpmark = 0;
        waymark = next;
    }

    void SetWalking(bool walking) {
        animator->SetBool("Walk", walking);
        animator->SetBool("Idle", !walking);
    }

    void SetInBed(bool inBed) {
        animator->SetBool("ToBed", inBed);
        ShowShadow(!inBed);
    }

    void ShowShadow(bool show) {
        if (ShadowPlane) ShadowPlane->Object().SetActive(show);
    }

    /// Stops the walk. While the bag is open, the model stands at its start position and uses its own animations.
    void OnBagOpen(const Event&) {
        if (!animator) SetUpModel();
        if (!animator) return Debug::LogError("this.animator == null");

        SetWalking(false);
        SetInBed(false);
        ShowShadow(false);

        // Restart with a full wait when the bag is closed.
        step = Step::Idle;
        waymark = 0;
        lerpmark = 0;
        m_LastUpdate.reset();

        GetTransform().SetPositionAndRotation(startPosition, {});
        isPause = true;
        if (lastRuntimeAnimatorController) animator->SetController(lastRuntimeAnimatorController);
    }

    void OnBagClose(const Event&) {
        isPause = false;
        SetUpModel();
        ShowShadow(true);
        GetTransform().SetForward(startDir);
    }

    Subscriptions mEvents;
    PooledObject mLobbyAnimator;
    Ref<Animator> animator;
    Ref<Transform> ShadowPlane;
    /// `lastRuntimeAnimatorController`: the model's own controller. `lobbyRuntimeAnimatorController`: the one for
    /// walking to the bed.
    std::shared_ptr<const AnimatorController> lastRuntimeAnimatorController, lobbyRuntimeAnimatorController;
    Vector3 startPosition, startDir;
    Step step = Step::Idle;
    bool isPause = false;
    /// `waymark`: index of the last waypoint reached. `lerpcount`: number of fixed steps for the walk to the next
    /// waypoint. `lerpmark`: number of those steps already taken.
    size_t waymark = 0;
    float lerpmark = 0, lerpcount = 30;
    /// Real time in seconds at which the current wait started.
    std::optional<double> m_LastUpdate;
    /// Seconds for which the character stands still before it walks to the bed.
    double m_UpdateInternal = 0;
};

REGISTER_COMPONENT(LobbyPlayerControl)

}  // namespace Quillory
