#pragma once

#include "engine/math/Curve.h"
#include "engine/navigation/NavMeshAgent.h"

namespace Quillory {

class AgentComponent;

enum class OffMeshLinkMoveMethod { Teleport, NormalSpeed, Parabola, Curve };

/// Beside a bot's navigation agent: takes him over the links of the mesh.
class AgentLinkMover final : public Component {
public:
    OffMeshLinkMoveMethod m_Method = OffMeshLinkMoveMethod::Parabola;
    /// The height of the jump in metres above the straight way, over the time 0 to 1.
    Curve m_Curve;
    Ref<AgentComponent> agentComponent;

protected:
    void Start() override;
    void Update() override;

private:
    /// Goes on with the crossing for one frame; true at its end.
    bool Cross(const Vector3& end);
    bool Fly(const Vector3& end, float height, float duration);
    void Land();

    Ref<NavMeshAgent> mAgent;
    /// Where the crossing that is under way began, and the part of its time that has passed.
    std::optional<Vector3> mStart;
    float mPart = 0;
};

}  // namespace Quillory
