#pragma once

#include "engine/animation/AnimatorLayer.h"

namespace Quillory {

/// Animates its object and the object's descendants with an `AnimatorController`. Clip events call methods of the
/// object's components. A property that no current state animates returns to its original value. Functions ignore
/// unknown parameters and layers, or return 0 for them. Deactivating the object resets each layer to its first state
/// and clears the triggers; other parameters keep their values.
class Animator final : public Component {
public:
    static constexpr int kEveryLayer = -1;

    static int32_t StringToHash(std::string_view name) { return AnimatorId(name).hash; }

    /// Playback speed; 0 pauses.
    float speed = 1;

    std::shared_ptr<const AnimatorController> Controller() const { return mController.Share(); }
    /// Replaces the controller, and starts the new one in its first states with initial parameter values. Does nothing
    /// if the animator already uses this controller.
    void SetController(std::shared_ptr<const AnimatorController> controller);
    /// Restarts the controller, resets its parameters, and looks up the animated objects again.
    void Rebind();
    /// Plays `clip` instead of the controller's clip called `name`, in this animator only. Null restores the original.
    /// Returns false if the controller has no such clip.
    bool OverrideClip(std::string_view name, std::shared_ptr<const AnimationClip> clip);
    /// Returns whether the animator has a controller and its object is active.
    bool IsInitialized();

    std::span<const AnimatorParameter> Parameters();
    float GetFloat(AnimatorId id) { return static_cast<float>(Get(id)); }
    int32_t GetInteger(AnimatorId id) { return ToInt(Get(id)); }
    bool GetBool(AnimatorId id) { return Get(id) != 0; }
    void SetFloat(AnimatorId id, float value) { Set(id, value); }
    void SetInteger(AnimatorId id, int32_t value) { Set(id, value); }
    void SetBool(AnimatorId id, bool value) { Set(id, value); }
    /// Sets a trigger, which stays set until a transition uses it.
    void SetTrigger(AnimatorId id) { Set(id, 1); }
    void ResetTrigger(AnimatorId id) { Set(id, 0); }

    int LayerCount();
    bool HasState(int layer, AnimatorId state);
    AnimatorStateInfo GetCurrentAnimatorStateInfo(int layer);
    bool IsInTransition(int layer);

    /// Switches to a state immediately. The pose changes in the next animation step.
    void Play(AnimatorId state, int layer = kEveryLayer, float normalizedTime = 0);
    /// Switches to a state with a cross-fade of `fade` seconds. The state starts to play at `start` seconds.
    void CrossFade(AnimatorId state, float fade, int layer = kEveryLayer, float start = 0);
    /// Advances the animation by the given time, in addition to the automatic step in each frame. 0 only updates the
    /// pose.
    void Advance(float seconds);
    /// Call this when a timeline moves the objects in this frame. The animator's states still advance, but don't change
    /// the pose.
    void YieldThisFrame();

    FIELDS(Animator, mController, speed)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Step();
    /// Creates the parameters and layers if necessary. Returns false if there is no controller.
    bool Prepare();
    /// Calls `Prepare`, and binds the clips to the objects if necessary. Returns false if there is no controller.
    bool Bind();
    /// Resets the objects to their original values. Otherwise, the next `Bind` would mistake the current pose for the
    /// original one.
    void Unbind();
    double Get(AnimatorId id);
    void Set(AnimatorId id, double value);
    bool HasLayer(int layer) { return layer >= 0 && layer < LayerCount(); }

    AssetRef<AnimatorController> mController;
    /// The controller that `mValues` and `mLayers` belong to.
    std::shared_ptr<const AnimatorController> mRunning;
    std::vector<double> mValues;
    std::vector<AnimatorLayer> mLayers;
    /// Transitions taken by the layers in this step.
    std::vector<const AnimatorController::Transition*> mTransitions;
    std::map<std::string, std::shared_ptr<const AnimationClip>> mOverrides;
    Pose mPose;
    EventQueue mEvents;
    /// Number of the last frame in which `YieldThisFrame` was called.
    std::optional<uint64_t> mYieldedFrame;
    bool mBound = false;
};

}  // namespace Quillory
