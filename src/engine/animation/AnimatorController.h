#pragma once

#include "engine/animation/AnimationClip.h"

namespace Quillory {

/// Identifies an animator's state or parameter, by name or by the hash that `Animator::StringToHash` returns.
struct AnimatorId {
    constexpr AnimatorId(int32_t number = 0) : hash(number) {}
    constexpr AnimatorId(std::string_view name) {
        uint32_t mixed = 2166136261u;
        for (const char letter : name) mixed = (mixed ^ static_cast<uint8_t>(letter)) * 16777619u;
        hash = static_cast<int32_t>(mixed);
    }
    constexpr AnimatorId(const char* name) : AnimatorId(std::string_view(name)) {}
    AnimatorId(const std::string& name) : AnimatorId(std::string_view(name)) {}

    bool operator==(const AnimatorId&) const = default;

    int32_t hash = 0;
};

enum class AnimatorParameterType { Float, Int, Bool, Trigger };

struct AnimatorParameter {
    std::string name;
    AnimatorId id;
    AnimatorParameterType type = AnimatorParameterType::Float;
    /// Initial value. A double can represent every float and every int.
    double initial = 0;
};

/// State machine for animations: parameters, and layers of states with transitions. Shared by all animators that use
/// it.
class AnimatorController {
public:
    static constexpr std::string_view kAssetKind = "controller";
    static constexpr size_t kMaxBlendClips = 32;

    struct Condition {
        enum class Test { Equal, NotEqual, Less, LessOrEqual, Greater, GreaterOrEqual };

        size_t parameter = 0;
        Test test = Test::NotEqual;
        double value = 0;

        bool Holds(double now) const;
    };

    struct Transition {
        /// Indices of the states that the transition starts from. Empty means any state.
        std::vector<size_t> from;
        size_t to = 0;
        std::vector<Condition> conditions;
        /// Exit time, as a multiple of the state's length: the transition waits until this much has been played. In a
        /// looping state, the transition can only start in a frame in which playback passes this point of the loop.
        std::optional<float> exit;
        /// Duration of the cross-fade in seconds.
        float fade = 0;
        /// Whether one of the conditions is a trigger. If `from` is empty, only a transition with a trigger can lead
        /// from a state to itself, which restarts the state.
        bool triggered = false;
    };

    struct Motion {
        ClipRef clip;
        /// Values of the blend parameters at which only this clip is played.
        Vector2 blendPosition;
    };

    struct State {
        std::string name;
        AnimatorId id;
        /// The state's clips, blended according to `blend`. If empty, the lower layers remain visible.
        std::vector<Motion> motions;
        /// Indices of the one or two parameters that control the blend; empty for a single clip.
        std::vector<size_t> blend;
        /// Seconds that the blend needs when a parameter changes from 0 to 1. If 0, the blend changes immediately.
        /// Otherwise, it changes gradually, and no longer changes while the state fades out.
        float blendTime = 0;
        float speed = 1;
        std::optional<size_t> speedParameter;
    };

    struct Layer {
        std::string name;
        float weight = 1;
        /// Paths of the objects that the layer animates, including their descendants. If empty, the layer animates all
        /// objects.
        std::vector<std::string> mask;
        /// Never empty. The layer starts in the first state.
        std::vector<State> states;
        /// In order of priority: the first transition whose conditions are met is taken.
        std::vector<Transition> transitions;

        std::optional<size_t> FindState(AnimatorId id) const;
    };

    /// Throws `Error` if the source is malformed.
    explicit AnimatorController(const AssetSource& source);

    std::optional<size_t> FindParameter(AnimatorId id) const;
    bool HasClip(std::string_view clipName) const;

    std::string name;
    std::vector<AnimatorParameter> parameters;
    std::vector<Layer> layers;
};

}  // namespace Quillory
