#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"
#include "engine/render/materials/RenderTexture.h"

namespace Quillory {

/// The steps of a command list. A target of none is that of the camera, or the screen; a pass below zero is all.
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
/// Fills the target with the source as "_MainTex"; without a material it is a copy.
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
    /// Its numbers, textures and buffers.
    ShaderValues values;
    int groupsX, groupsY, groupsZ;
};

}  // namespace Commands

using Command = std::variant<Commands::SetTarget, Commands::Clear, Commands::DrawMesh, Commands::DrawRenderer,
                             Commands::Blit, Commands::SetGlobal, Commands::Dispatch>;

/// Drawing, written down to be done later: at an event of a camera, or by `Graphics::Execute`.
class CommandList {
public:
    explicit CommandList(std::string ownName = {}) : name(std::move(ownName)) {}

    std::string name;
    std::vector<Command> commands;

    void Clear() { commands.clear(); }

    void SetRenderTarget(std::shared_ptr<RenderTexture> target);
    /// Its depths too.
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
