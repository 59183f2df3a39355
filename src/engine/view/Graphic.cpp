#include "engine/view/Graphic.h"

#include "engine/math/Numbers.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void Image::SetFillAmount(float amount) {
    mFillAmount = Clamp01(amount);
}

REGISTER_COMPONENT(Text)
REGISTER_COMPONENT(Image)

}  // namespace Quillory
