#include "engine/render/CommandList.h"

namespace Quillory {

void CommandList::SetRenderTarget(std::shared_ptr<RenderTexture> target) {
    commands.emplace_back(Commands::SetTarget{std::move(target)});
}

void CommandList::ClearRenderTarget(const Color& background) {
    commands.emplace_back(Commands::Clear{background});
}

void CommandList::DrawMesh(AssetRef<Mesh> mesh, const Matrix4x4& matrix, AssetRef<Material> material, int subMesh,
                           int pass, const MaterialPropertyBlock& properties) {
    commands.emplace_back(Commands::DrawMesh{std::move(mesh), matrix, std::move(material), subMesh, pass, properties});
}

void CommandList::DrawRenderer(Renderer& renderer, AssetRef<Material> material, int subMesh) {
    commands.emplace_back(Commands::DrawRenderer{&renderer, std::move(material), subMesh});
}

void CommandList::Blit(AssetRef<Texture> source, std::shared_ptr<RenderTexture> target, AssetRef<Material> material,
                       int pass) {
    commands.emplace_back(Commands::Blit{std::move(source), std::move(target), std::move(material), pass});
}

void CommandList::SetGlobal(PropertyId id, ShaderValue value) {
    commands.emplace_back(Commands::SetGlobal{id, std::move(value)});
}

void CommandList::Dispatch(AssetRef<Shader> shader, const ShaderValues& values, int groupsX, int groupsY, int groupsZ) {
    commands.emplace_back(Commands::Dispatch{std::move(shader), values, groupsX, groupsY, groupsZ});
}

}  // namespace Quillory
