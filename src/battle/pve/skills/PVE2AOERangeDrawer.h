#pragma once

#include "engine/base/Ref.h"
#include "engine/math/Color.h"

namespace Quillory {

class Transform;
class VectorGraphOperation;

/// Shows the range of an aura: a disc on the ground that moves with its owner. Distances are in metres.
class PVE2AOERangeDrawer {
public:
    /// Shows the disc, `yOffset` metres above the owner's position. Its colour is a gradient.
    void InitSolidRing(float radius, float yOffset, const Color& rangeColorStart, const Color& rangeColorEnd,
                       Transform* owner);
    // The next two functions do nothing if `InitSolidRing` hasn't created a disc.
    void UpdateRadius(float radius);
    void UnInit();

private:
    Ref<VectorGraphOperation> aoeRangeDrawer;
};

}  // namespace Quillory
