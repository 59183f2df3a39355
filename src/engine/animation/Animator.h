#pragma once

#include "engine/animation/AnimatorLayer.h"

namespace Quillory {

/// Runs a controller on the objects at and below its own; clip events go to the components beside it. What no current
/// state moves goes back to where it stood when the animator found it. Unknown names and layers are ignored, and read
/// as 0. Switching its object off puts every layer back into its first state; parameters other than triggers stay.
class Animator final : public Component {
public:
    static constexpr int kEveryLayer = -1;

    static int32_t StringToHash(std::string_view name) { return AnimatorId(name).hash; }

    /// 0 holds it still.
    float speed = 1;

    std::shared_ptr<const AnimatorController> Controller() const { return mController.Share(); }
    /// Another one than it has starts anew, with all parameters at their first values.
    void SetController(std::shared_ptr<const AnimatorController> controller);
    /// Starts anew as well, and looks again for the objects that the clips move.
    void Rebind();
    /// In this animator `clip` plays wherever the controller has a clip of that name; none takes it back. False when
    /// the controller has no such clip.
    bool OverrideClip(std::string_view name, std::shared_ptr<const AnimationClip> clip);
    /// It has a controller, and its object is active.
    bool IsInitialized();

    std::span<const AnimatorParameter> Parameters();
    float GetFloat(AnimatorId id) { return static_cast<float>(Get(id)); }
    int32_t GetInteger(AnimatorId id) { return ToInt(Get(id)); }
    bool GetBool(AnimatorId id) { return Get(id) != 0; }
    void SetFloat(AnimatorId id, float value) { Set(id, value); }
    void SetInteger(AnimatorId id, int32_t value) { Set(id, value); }
    void SetBool(AnimatorId id, bool value) { Set(id, value); }
    /// It stays set until a transition uses it up.
    void SetTrigger(AnimatorId id) { Set(id, 1); }
    void ResetTrigger(AnimatorId id) { Set(id, 0); }

    int LayerCount();
    bool HasState(int layer, AnimatorId state);
    AnimatorStateInfo GetCurrentAnimatorStateInfo(int layer);
    bool IsInTransition(int layer);

    /// The state is the current one at once; the objects follow with the next animation step.
    void Play(AnimatorId state, int layer = kEveryLayer, float normalizedTime = 0);
    /// `fade` and `start` are seconds.
    void CrossFade(AnimatorId state, float fade, int layer = kEveryLayer, float start = 0);
    /// What a frame does, for so many seconds; 0 shows the current pose.
    void Advance(float seconds);
    /// In this frame it runs on, but moves nothing: a timeline does.
    void YieldThisFrame();

    FIELDS(Animator, mController, speed)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Step();
    /// False without a controller.
    bool Prepare();
    /// Prepared, and the layers have their clips.
    bool Bind();
    /// Puts back what it has moved, so that no pose is taken for the objects' rest.
    void Unbind();
    double Get(AnimatorId id);
    void Set(AnimatorId id, double value);
    bool HasLayer(int layer) { return layer >= 0 && layer < LayerCount(); }

    AssetRef<AnimatorController> mController;
    /// The one that the values and layers were made for.
    std::shared_ptr<const AnimatorController> mRunning;
    std::vector<double> mValues;
    std::vector<AnimatorLayer> mLayers;
    /// Those that the layers have taken in this step.
    std::vector<const AnimatorController::Transition*> mTransitions;
    std::map<std::string, std::shared_ptr<const AnimationClip>> mOverrides;
    Pose mPose;
    EventQueue mEvents;
    std::optional<uint64_t> mYieldedFrame;
    bool mBound = false;
};

}  // namespace Quillory
