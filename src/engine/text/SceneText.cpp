/*
 * Draws a label's text as a mesh in the scene. Each finished UI mesh is copied into one that the
 * label keeps, then handed to a renderer on the same object, which is switched on and off along
 * with the label.
 */
#include "engine/text/SceneText.h"

#include "engine/render/MeshRenderer.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

MeshRenderer& SceneText::GetRenderer() {
    // A renderer that is already there keeps its own shadow settings.
    if (MeshRenderer* renderer = GetComponent<MeshRenderer>()) return *renderer;
    MeshRenderer& added = Object().AddComponent<MeshRenderer>();
    added.shadowCastingMode = ShadowCastingMode::Off;
    added.receiveShadows = false;
    return added;
}

void SceneText::OnEnable() {
    RichText::OnEnable();
    // A missing renderer isn't added here, but in `OnFinishMesh`.
    if (MeshRenderer* renderer = GetComponent<MeshRenderer>()) renderer->SetEnabled(true);
}

void SceneText::OnDisable() {
    RichText::OnDisable();
    if (MeshRenderer* renderer = GetComponent<MeshRenderer>()) renderer->SetEnabled(false);
}

// Called when the text has changed. Other labels are now drawn by their canvas, but this one has none: copy its
// triangles to the mesh of its renderer.
void SceneText::OnFinishMesh(VertexStream& mesh) {
    RichText::OnFinishMesh(mesh);
    if (!mSceneMesh) mSceneMesh = std::make_shared<Mesh>();
    mSceneMesh->Edit([&](MeshData& data) {
        data.Clear();
        data.indices = mesh.indices;
        for (const UIVertex& vertex : mesh.vertices) {
            // At 0.01 metres per unit, x = 250 becomes 2.5. The vertices must keep their order,
            // because the copied indices refer to it.
            data.vertices.push_back(vertex.position * mMetresPerUnit);
            data.colors.push_back(Color32::Of(vertex.color));
            data.uv[0].push_back(vertex.uv0);
            data.uv[1].push_back(vertex.uv1);
        }
    });
    MeshRenderer& renderer = GetRenderer();
    renderer.mesh = mSceneMesh;
    renderer.SetSharedMaterial(&GetMaterial());
    static const PropertyId kMainTexture("_MainTex");
    renderer.properties.SetTexture(kMainTexture, MainTexture());
}

REGISTER_COMPONENT(SceneText)

}  // namespace Quillory
