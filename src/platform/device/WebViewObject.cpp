#include "platform/device/WebViewObject.h"

#include "engine/scene/ComponentClass.h"
#include "platform/Service.h"

namespace Quillory {

void WebViewObject::Apply() const {
    Service<WebViews>().Apply(InstanceId(), mState);
}

REGISTER_COMPONENT(WebViewObject)

}  // namespace Quillory
