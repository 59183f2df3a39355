#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"

namespace Quillory {

namespace {

/// Draws the particles and meshes of this object and its descendants right in front of a canvas.
class CustomRenderLayer final : public Component {
public:
    FIELDS(CustomRenderLayer, canvas, offset)

private:
    void Start() override { StartCoroutine(SetSortingOrders()); }

    /// Waits one frame first, because the window manager hasn't set the canvas's order yet.
    Routine SetSortingOrders() {
        co_await NextFrame{};
        for (Renderer* renderer : Object().GetComponentsInChildren<Renderer>()) {
            const bool isParticles = dynamic_cast<ParticleSystemRenderer*>(renderer);
            const bool isMesh = dynamic_cast<MeshRenderer*>(renderer);
            if (isParticles || isMesh) renderer->sortingOrder = canvas->SortingOrder() + offset;
        }
    }

    Ref<Canvas> canvas;
    int offset = 1;
};

/// Draws the mesh on this object behind everything else.
class InitSortingLayer final : public Component {
    void Start() override {
        if (auto* renderer = GetComponent<MeshRenderer>()) renderer->sortingLayer = "BackGround";
    }
};

/// Sets the sorting layer and order of the renderer on this object. Has no effect if the object has no parent.
class ParticleSortingOrder final : public Component {
public:
    FIELDS(ParticleSortingOrder, sortingOrder, sortingLayerName)

private:
    void Start() override {
        auto* renderer = GetComponent<Renderer>();
        if (!renderer || !GetTransform().Parent()) return;
        renderer->sortingLayer = sortingLayerName;
        renderer->sortingOrder = sortingOrder;
    }

    int sortingOrder = 10;
    std::string sortingLayerName;
};

}  // namespace

REGISTER_COMPONENT(CustomRenderLayer)
REGISTER_COMPONENT(InitSortingLayer)
REGISTER_COMPONENT(ParticleSortingOrder)

}  // namespace Quillory
