#include "battle/ai/AIUtilities.h"

#include "engine/navigation/Navigation.h"

namespace Quillory {

bool AIUtilities::SamplePostionInNavMesh(const Vector3& centre, float range, Vector3& position) {
    NavLocation found = Navigation::SamplePosition(centre, range * 0.5f);
    if (!found) found = Navigation::SamplePosition(centre, range);
    position = found ? found.position : centre;
    return static_cast<bool>(found);
}

}  // namespace Quillory
