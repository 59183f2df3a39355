#pragma once

#include <deque>

#include "engine/content/FieldList.h"
#include "engine/scene/Methods.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// Plays queued animation clips one after another. A looping clip plays until another one is queued.
class AnimationHelper final : public Component {
public:
    void PlayAnimation(std::string name);

private:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void PlayFirstInQueue();

    /// Names of the clips. The first one is playing.
    std::deque<std::string> m_AnimationQueue;
    bool m_IsPlaying = false;
    bool m_IsLoopAnim = false;
};

/// Plays an animation and changes the label's text. The clip must have an event that calls `OnStartChangeText`;
/// otherwise, an error is logged.
class AnimationText final : public Component {
public:
    void Play(const std::string& text) { PlayByName(text, {}); }
    void PlayByName(const std::string& text, const std::string& name);
    void OnStartChangeText();

    METHODS(AnimationText, OnStartChangeText)

private:
    void Awake() override;
    void Start() override { OnStartChangeText(); }
    void OnEnable() override { OnStartChangeText(); }

    std::string m_TextStr;
};

/// Passes a button's state to the parameters of its animator: "IsPressed" and "Pressed" for presses, "IsSelected" for
/// the selection.
class ButtonAnimation final : public Component, public IPointerDownHandler, public IPointerUpHandler {
public:
    void OnPointerDown(PointerEventData&) override;
    void OnPointerUp(PointerEventData&) override { OnMove(); }
    void OnMove();
    /// Makes the animator jump to the end of the state "Selected" or "Normal".
    void RefreshState(bool isSelect) { m_SelectStateName = isSelect ? "Selected" : "Normal"; }
    /// Plays the transition to the selected or normal state. The animator first jumps to the opposite state, so that
    /// the transition is always visible.
    void Selected(bool selected);

private:
    void Update() override;

    /// The state to whose end the animator must jump; empty if there is none.
    std::string_view m_SelectStateName;
    /// The selection, until it has been passed to the animator.
    std::optional<bool> mPendingSelection;
};

/// Scales this object's children by a common factor, which animation clips can change. Skips children named "Black".
class AnimationController final : public Component {
public:
    int Count() const { return static_cast<int>(mChildren.size()); }
    float Scale() const { return scale; }
    void SetScale(float value);
    /// Restores the original scales, then records the current children and their scales.
    void Reset();

    FIELDS(AnimationController, scale)

private:
    void Awake() override { RecordChildren(); }
    void LateUpdate() override;
    void RecordChildren();
    void Apply(float factor) const;

    float scale = 1, lastScale = 1;
    /// The children with their original scales.
    std::vector<std::pair<Ref<Transform>, Vector3>> mChildren;
};

}  // namespace Quillory
