#include "ui/framework/texts/TMPTextProxy.h"
#include "ui/framework/visibility/UIGameObjectExt.h"

namespace Quillory {

Component* UIGameObjectExt::GetTMPComponent(const Component& component) {
    auto* label = component.GetComponent<RichText>();
    if (!label) return component.GetComponent<TMPTextProxyBase>();
    return label->m_kProxyInstanceRef ? label->m_kProxyInstanceRef.Get() : label;
}

SceneObject& UIGameObjectExt::GetGameObject(SceneObject& object) {
    const auto* proxy = object.GetComponent<TMPTextProxy>();
    return proxy ? proxy->gameObject() : object;
}

SceneObject& UIGameObjectExt::GetGameObject(const Component& component) {
    return GetGameObject(component.Object());
}

}  // namespace Quillory
