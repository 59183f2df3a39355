#include "ui/hud/common/DynamicObjects.h"

#include "battle/events/HudEvents.h"
#include "core/events/EventRecord.h"
#include "engine/ui/RectTransform.h"
#include "ui/framework/states/AnimationOperation.h"

namespace Quillory {

void DynamicObjects::Listen(Subscriptions& events, const Ref<Transform>& holder, bool animates) {
    const auto showOrHide = [this, holder, animates](const Event& event) {
        const auto record = ReadEvent<LoadToDynamicEvent>(event);
        const bool animate = animates && record.animation == 1;
        if (record.isShown) Show(record.path, holder.Get(), animate);
        else Hide(record.path, animate);
    };
    events.Listen(Quillory_ECS_UI_LoadToDynamic, {this, showOrHide});
}

void DynamicObjects::Show(const std::string& path, Transform* root, bool animate) {
    SceneObject* object = Find(path);
    if (!object) object = SetGameObjectToDynamic(path, root);
    if (!object) return;
    object->SetActive(true);
    if (animate) _playDynamicUIAnimation(*object, true);
}

void DynamicObjects::Hide(const std::string& path, bool animate) {
    SceneObject* object = Find(path);
    if (!object) return;
    if (animate) _playDynamicUIAnimation(*object, false);
    else object->SetActive(false);
}

SceneObject* DynamicObjects::Find(const std::string& path) const {
    const auto found = std::ranges::find(keyValuePairs, path, &PooledUIObject::Path);
    return found == keyValuePairs.end() ? nullptr : found->Get();
}

SceneObject* DynamicObjects::SetGameObjectToDynamic(const std::string& path, Transform* root) {
    // Remove the objects that were destroyed in the meantime.
    std::erase_if(keyValuePairs, [](const PooledUIObject& object) { return !object; });

    PooledUIObject object(path, root);
    if (!object) return nullptr;
    auto* rect = object.GetComponent<RectTransform>();
    if (!rect) {
        // Otherwise, the unusable object would return to the pool.
        object->DestroyImmediate();
        return nullptr;
    }
    if (const RectTransform* holder = rect->Parent()) {
        rect->SetSize(Axis::Horizontal, holder->Size().x);
        rect->SetSize(Axis::Vertical, holder->Size().y);
    }
    return keyValuePairs.emplace_back(std::move(object)).Get();
}

void DynamicObjects::_playDynamicUIAnimation(SceneObject& object, bool active) {
    auto* animation = object.GetComponent<AnimationOperation>();
    if (!animation) return;
    if (active) animation->PlayOpenAnimation();
    else animation->PlayCloseAnimation(Bind<&DynamicObjects::HideAll>(this));
}

void DynamicObjects::HideAll() {
    for (const PooledUIObject& object : keyValuePairs) {
        if (object) object->SetActive(false);
    }
}

}  // namespace Quillory
