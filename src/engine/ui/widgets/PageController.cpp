/*
 * Finds a controller by name on an object and restyles a list of parts for the current page. A
 * page change stores the number, applies it and then notifies listeners, so they see the parts
 * already updated.
 */
#include "engine/ui/widgets/PageController.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"

namespace Quillory {

PageController* PageController::Find(const SceneObject& object, std::string_view name) {
    for (const auto& component : object.Components()) {
        auto* controller = dynamic_cast<PageController*>(component.get());
        if (controller && controller->Alive() && controller->name == name) return controller;
    }
    return nullptr;
}

void PageController::SetPage(int page) {
    // Setting the current page again neither reapplies the parts nor raises the event.
    if (std::exchange(mPage, page) == page) return;
    Apply();
    onChanged.Invoke(page);
}

// Gives all parts the appearance that they have on the current page.
void PageController::Apply() {
    for (const Part& part : parts) {
        if (!part.object) continue;
        SceneObject& object = *part.object;
        // A negative page becomes a huge index here, so it has no colour or alpha entry.
        const auto page = static_cast<size_t>(mPage);
        if (auto* graphic = object.GetComponent<Graphic>(); graphic && page < part.colors.size()) {
            graphic->SetColor(part.colors[page]);
        }
        if (page < part.alphas.size()) {
            auto* group = object.GetComponent<CanvasGroup>();
            if (!group) group = &object.AddComponent<CanvasGroup>();
            group->SetAlpha(part.alphas[page]);
        }
        // With pages 0 and 2 listed, page 1 deactivates the object.
        if (!part.shownOn.empty()) object.SetActive(std::ranges::count(part.shownOn, mPage) > 0);
    }
}

REGISTER_COMPONENT(PageController)

}  // namespace Quillory
