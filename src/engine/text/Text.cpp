/*
 * Turns the generator's vertices into the quads of the label's mesh.
 */
#include "engine/text/Text.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

const TextGenerator& Text::Generator() const {
    mGenerator.Populate(Layout());
    return mGenerator;
}

void Text::OnPopulateMesh(VertexStream& mesh) {
    const std::span<const UIVertex> vertices = Generator().Vertices();
    // Leaves out the last four vertices, which only mark the end: 12 vertices give two quads.
    for (size_t i = 0; i + 4 < vertices.size(); i += 4) {
        mesh.AddQuad({vertices[i], vertices[i + 1], vertices[i + 2], vertices[i + 3]});
    }
}

REGISTER_COMPONENT(Text)

}  // namespace Quillory
