#include "platform/device/DeviceServices.h"

#include "engine/base/Runtime.h"

namespace Quillory {

DeviceServices& DeviceServices::Get() {
    return Runtime::State<DeviceServices>();
}

}  // namespace Quillory
