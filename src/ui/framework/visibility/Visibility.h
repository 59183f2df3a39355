#pragma once

#include <cstdint>

namespace Quillory {

class SceneObject;
class Transform;
struct Vector3;

/// Hides an object by moving it by (-5000, -5000, 0), once, and shows it by moving it back. It stays active, so it must
/// not be placed by a layout group.
void SetActiveByLocal(SceneObject& object, bool active);
bool GetActiveByLocal(SceneObject& object);
/// Sets the local position that the object has while it is shown; one that is moved out stays out.
void SetShownPosition(SceneObject& object, const Vector3& position);
/// Forgets which objects are moved out; they stay where they are.
void ClearDisableObj();

/// These two take no object as an inactive one.
void SetActiveExt(SceneObject* object, bool active);
bool GetActive(const SceneObject* object);
/// Switches an object together with the related objects of its group component.
void GroupSetActive(SceneObject& object, bool value);
void ActiveAllChidren(Transform* trans, bool isBool);

/// Whether the tips of the team are shown, and their timer: `Runtime::State<TeamTips>()`.
struct TeamTips {
    bool bShowTeamTips = false;
    /// Server seconds at which the timer last began.
    int32_t lastTeamTipsTime = 0;
};
void SetShowTeamTips(bool bShow, bool bReset);

}  // namespace Quillory
