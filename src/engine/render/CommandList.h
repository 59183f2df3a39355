#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"
#include "engine/render/materials/RenderTexture.h"

namespace Quillory {

/// The commands of a `CommandList`. A null target means the camera's target, or the screen if there is none. A negative
/// pass means all passes.
namespace Commands {

struct SetTarget {
    std::shared_ptr<RenderTexture> target;
};
struct Clear {
    Color background;
};
struct DrawMesh {
    AssetRef<Mesh> mesh;
    Matrix4x4 matrix;
    AssetRef<Material> material;
    int subMesh, pass;
    MaterialPropertyBlock properties;
};
struct DrawRenderer {
    Ref<Renderer> renderer;
    AssetRef<Material> material;
    int subMesh;
};
/// Draws the source over the whole target. The shader of `material`, if any, reads the source from "_MainTex".
struct Blit {
    AssetRef<Texture> source;
    std::shared_ptr<RenderTexture> target;
    AssetRef<Material> material;
    int pass;
};
struct SetGlobal {
    PropertyId id;
    ShaderValue value;
};
struct Dispatch {
    AssetRef<Shader> shader;
    /// Values, textures and buffers for the shader.
    ShaderValues values;
    int groupsX, groupsY, groupsZ;
};

}  // namespace Commands

using Command = std::variant<Commands::SetTarget, Commands::Clear, Commands::DrawMesh, Commands::DrawRenderer,
                             Commands::Blit, Commands::SetGlobal, Commands::Dispatch>;

/// Records drawing commands. To run them at a certain point of each frame of a camera, call `Camera::AddCommandList`.
/// To run them immediately, call `Graphics::Execute`.
class CommandList {
public:
    explicit CommandList(std::string ownName = {}) : name(std::move(ownName)) {}

    std::string name;
    std::vector<Command> commands;

    void Clear() { commands.clear(); }

    void SetRenderTarget(std::shared_ptr<RenderTexture> target);
    /// Fills the render target with this colour, and clears the depth buffer.
    void ClearRenderTarget(const Color& background);
    void DrawMesh(AssetRef<Mesh> mesh, const Matrix4x4& matrix, AssetRef<Material> material, int subMesh = 0,
                  int pass = -1, const MaterialPropertyBlock& properties = {});
    void DrawRenderer(Renderer& renderer, AssetRef<Material> material, int subMesh = 0);
    void Blit(AssetRef<Texture> source, std::shared_ptr<RenderTexture> target, AssetRef<Material> material = nullptr,
              int pass = -1);
    void SetGlobal(PropertyId id, ShaderValue value);
    void Dispatch(AssetRef<Shader> shader, const ShaderValues& values, int groupsX, int groupsY = 1, int groupsZ = 1);
};

}  // namespace Quillory
