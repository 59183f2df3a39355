#pragma once

#include "engine/math/Curve.h"
#include "engine/navigation/NavMeshAgent.h"

namespace Quillory {

class AgentComponent;

enum class OffMeshLinkMoveMethod { Teleport, NormalSpeed, Parabola, Curve };

/// Moves a bot across the links of the navigation mesh. Attached to the same object as its navigation agent.
class AgentLinkMover final : public Component {
public:
    OffMeshLinkMoveMethod m_Method = OffMeshLinkMoveMethod::Parabola;
    /// For `OffMeshLinkMoveMethod::Curve`: the height above the straight line in metres, over the progress of the
    /// crossing from 0 to 1.
    Curve m_Curve;
    Ref<AgentComponent> agentComponent;

protected:
    void Start() override;
    void Update() override;

private:
    /// Moves the bot for one frame. Returns whether it has reached the end of the link.
    bool Cross(const Vector3& end);
    bool Fly(const Vector3& end, float height, float duration);
    void Land();

    Ref<NavMeshAgent> mAgent;
    /// Start position of the current crossing. Empty if the bot isn't crossing a link.
    std::optional<Vector3> mStart;
    /// Progress of the current crossing, from 0 to 1.
    float mProgress = 0;
};

}  // namespace Quillory
