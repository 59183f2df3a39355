#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"

namespace Quillory {

namespace {

/// Draws the particles and meshes below it just above a canvas.
class CustomRenderLayer final : public Component {
public:
    FIELDS(CustomRenderLayer, canvas, offset)

private:
    void Start() override { StartCoroutine(Apply()); }

    /// A frame later the window manager has given the canvas its order.
    Routine Apply() {
        co_await NextFrame{};
        for (Renderer* renderer : Object().GetComponentsInChildren<Renderer>()) {
            if (dynamic_cast<ParticleSystemRenderer*>(renderer) || typeid(*renderer) == typeid(MeshRenderer)) {
                renderer->sortingOrder = canvas->SortingOrder() + offset;
            }
        }
    }

    Ref<Canvas> canvas;
    int offset = 1;
};

/// Puts its mesh behind all others.
class InitSortingLayer final : public Component {
    void Start() override {
        if (auto* renderer = GetComponent<MeshRenderer>()) renderer->sortingLayer = "BackGround";
    }
};

/// Gives the renderer of an object that has a parent its place in the order of drawing.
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
