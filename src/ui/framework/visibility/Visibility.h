#pragma once

#include <cstdint>

namespace Quillory {

class SceneObject;
class Transform;
struct Vector3;

/// Hides an object by moving it by (-5000, -5000, 0), and shows it by moving it back. The object stays active. Don't
/// use this for objects positioned by a layout group.
void SetActiveByLocal(SceneObject& object, bool active);
bool GetActiveByLocal(SceneObject& object);
/// Sets the position at which the object is shown. A hidden object stays hidden.
void SetShownPosition(SceneObject& object, const Vector3& position);
/// Clears the list of objects hidden by `SetActiveByLocal`. They stay out of view, but now count as shown.
void ClearDisableObj();

// `SetActiveExt` and `GetActive` treat null as an inactive object.
void SetActiveExt(SceneObject* object, bool active);
bool GetActive(const SceneObject* object);
/// Activates or deactivates an object, and all objects that are listed in its `GroupGameObject` component.
void GroupSetActive(SceneObject& object, bool value);
void ActiveAllChidren(Transform* trans, bool isBool);

/// Tells scripts whether to show the tips for teams. Accessed through `Runtime::State<TeamTips>()`.
struct TeamTips {
    bool bShowTeamTips = false;
    /// Server time, in seconds, of the last call to `SetShowTeamTips` whose argument `bReset` was true.
    int32_t lastTeamTipsTime = 0;
};
void SetShowTeamTips(bool bShow, bool bReset);

}  // namespace Quillory
