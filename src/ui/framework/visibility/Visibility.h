#pragma once

#include <cstdint>

namespace Quillory {

class SceneObject;
class Transform;
struct Vector3;

/// Hides an object by moving it by (-5000, -5000, 0), and shows it by moving it back. The object stays active. Not for
/// objects that are positioned by a layout group.
void SetActiveByLocal(SceneObject& object, bool active);
bool GetActiveByLocal(SceneObject& object);
/// Sets the position that the object has while it is shown. If it is hidden, it stays hidden.
void SetShownPosition(SceneObject& object, const Vector3& position);
/// Forgets which objects `SetActiveByLocal` has hidden. They stay where they are.
void ClearDisableObj();

// Both functions also accept null, which they treat as an inactive object.
void SetActiveExt(SceneObject* object, bool active);
bool GetActive(const SceneObject* object);
/// Activates or deactivates an object together with those in its `GroupGameObject`.
void GroupSetActive(SceneObject& object, bool value);
void ActiveAllChidren(Transform* trans, bool isBool);

/// Whether the team's tips are shown, and when their timer was started. Accessed through `Runtime::State<TeamTips>()`.
struct TeamTips {
    bool bShowTeamTips = false;
    /// When the timer was last started, in seconds of the server's time.
    int32_t lastTeamTipsTime = 0;
};
void SetShowTeamTips(bool bShow, bool bReset);

}  // namespace Quillory
