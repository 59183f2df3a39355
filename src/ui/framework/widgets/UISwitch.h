#pragma once

#include "engine/content/FieldList.h"
#include "engine/ui/UIEvent.h"

namespace Quillory {

/// A switch with a left and a right side, one of which is selected.
class UISwitch final : public Component {
public:
    /// Whether the switch reacts to clicks.
    bool Active() const { return m_Active; }
    void SetActive(bool active);
    /// Selects a side. Unless `isForce` is true, does nothing if that side is already selected.
    void SetSelect(bool isLeft, bool isForce);

    bool IsLeft() const { return m_CurrentSelectLeft; }

    /// Called when a side is selected. Receives true for the left side.
    UIEvent<bool> m_SelectChangeCallback;

    FIELDS(UISwitch, m_CurrentSelectLeft, m_LeftSelectTarget, m_RightSelectTarget, m_LeftActContent, m_LeftDeactContent,
           m_RightActContent, m_RightDeactContent, m_DisableContent, audioID)

private:
    void Awake() override;

    bool m_CurrentSelectLeft = true;
    /// The objects that the player clicks to select a side.
    Ref<SceneObject> m_LeftSelectTarget, m_RightSelectTarget;
    /// For each side, the object that is shown while the side is selected (`Act`), and the one that is shown while it
    /// isn't (`Deact`).
    Ref<SceneObject> m_LeftActContent, m_LeftDeactContent, m_RightActContent, m_RightDeactContent;
    /// Shown while the switch doesn't react to clicks.
    Ref<SceneObject> m_DisableContent;
    /// The sound of the switch, by its ID in the music table.
    int audioID = 12;
    bool m_Active = false;
};

}  // namespace Quillory
