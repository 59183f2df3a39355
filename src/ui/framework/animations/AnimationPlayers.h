#pragma once

#include <deque>

#include "engine/content/FieldList.h"
#include "engine/scene/Methods.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// Plays the clips of its object's `Animation` one after another. One that loops stays until the next is queued.
class AnimationHelper final : public Component {
public:
    void PlayAnimation(std::string name);

private:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void PlayHead();

    std::deque<std::string> m_AnimationQueue;
    bool m_IsPlaying = false;
    bool m_IsLoopAnim = false;
};

/// Changes its label's text with an animation, whose clip calls `OnStartChangeText`.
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

/// Tells a button's animator of presses ("IsPressed", "Pressed") and of its selection ("IsSelected").
class ButtonAnimation final : public Component, public IPointerDownHandler, public IPointerUpHandler {
public:
    void OnPointerDown(PointerEventData&) override;
    void OnPointerUp(PointerEventData&) override { OnMove(); }
    void OnMove();
    /// Makes the animator jump to the end of "Selected" or "Normal".
    void RefreshState(bool isSelect) { m_SelectStateName = isSelect ? "Selected" : "Normal"; }
    /// Settles the animator in the other state first, so that its own transition shows the change.
    void Selected(bool selected);

private:
    void Update() override;

    std::string_view m_SelectStateName;
    std::optional<bool> mWanted;
};

/// Scales its children, but those named "Black", by one factor that a clip can drive.
class AnimationController final : public Component {
public:
    int Count() const { return static_cast<int>(mChildren.size()); }
    float Scale() const { return scale; }
    void SetScale(float value);
    /// Puts the recorded scales back and records the children anew.
    void Reset();

    FIELDS(AnimationController, scale)

private:
    void Awake() override { Record(); }
    void LateUpdate() override;
    void Record();
    void Apply(float factor) const;

    float scale = 1, lastScale = 1;
    std::vector<std::pair<Ref<Transform>, Vector3>> mChildren;
};

}  // namespace Quillory
