#pragma once

#include "engine/math/Curve.h"
#include "engine/navigation/NavMeshAgent.h"

namespace Quillory {

class AgentComponent;

enum class OffMeshLinkMoveMethod { Teleport, NormalSpeed, Parabola, Curve };

/// Moves a bot along off-mesh links, which lead across gaps in the navigation mesh. Attached to the same object as the
/// bot's navigation agent.
class AgentLinkMover final : public Component {
public:
    OffMeshLinkMoveMethod m_Method = OffMeshLinkMoveMethod::Parabola;
    /// Only used for `OffMeshLinkMoveMethod::Curve`. Maps the progress of the jump (0 to 1) to the height above the
    /// straight line, in metres.
    Curve m_Curve;
    Ref<AgentComponent> agentComponent;

protected:
    void Start() override;
    void Update() override;

private:
    /// Called in each frame while the bot is on a link. Moves the bot towards `end`, and returns whether it has
    /// arrived.
    bool MoveTo(const Vector3& end);
    /// Moves the bot along a curve to `end`, and returns whether it has arrived. `height` is the bot's current height
    /// above the straight line, and `duration` the duration of the whole jump in seconds.
    bool Fly(const Vector3& end, float height, float duration);
    /// Called when the bot has arrived at the end of the link.
    void Land();

    Ref<NavMeshAgent> mAgent;
    /// Position at which the bot started to cross the current link. Empty if the bot isn't on a link.
    std::optional<Vector3> mStart;
    /// How much of the link the bot has already crossed, from 0 to 1.
    float mProgress = 0;
};

}  // namespace Quillory
