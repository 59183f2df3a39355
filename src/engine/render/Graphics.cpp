#include "engine/render/Graphics.h"

#include <deque>

#include "engine/base/Runtime.h"
#include "engine/render/RenderLoop.h"
#include "engine/render/materials/ShaderGlobals.h"

namespace Quillory {

namespace {

struct ActiveDevice {
    RenderDevice* device = nullptr;
};

struct ShadersToWarmUp {
    struct Entry {
        std::string shader;
        std::vector<std::string> keywords;
    };

    std::deque<Entry> entries;
};

}  // namespace

void ComputeBuffer::SetData(std::span<const std::byte> bytes) {
    std::ranges::copy(bytes.first(std::min(bytes.size(), mBytes.size())), mBytes.begin());
    ++mRevision;
}

void ComputeBuffer::GetData(std::span<std::byte> bytes) const {
    bytes = bytes.first(std::min(bytes.size(), mBytes.size()));
    std::ranges::fill(bytes, std::byte());
    if (RenderDevice* device = Graphics::Device()) device->ReadBack(*this, bytes);
}

void Graphics::SetDevice(RenderDevice* device) {
    if (device || Runtime::Has<ActiveDevice>()) Runtime::State<ActiveDevice>().device = device;
    // Create the `RenderLoop`, which calls the device in every frame. Otherwise, it wouldn't exist until a camera is
    // created.
    if (device) RenderLoop::Get();
}

RenderDevice* Graphics::Device() {
    return Runtime::State<ActiveDevice>().device;
}

void Graphics::Execute(const CommandList& list) {
    if (RenderDevice* device = Device()) return device->Execute(list);
    for (const Command& command : list.commands) {
        if (const auto* set = std::get_if<Commands::SetGlobal>(&command))
            ShaderGlobals::Values().Set(set->id, set->value);
    }
}

void Graphics::Blit(AssetRef<Texture> source, std::shared_ptr<RenderTexture> target, AssetRef<Material> material,
                    int pass) {
    CommandList list;
    list.Blit(std::move(source), std::move(target), std::move(material), pass);
    Execute(list);
}

void Graphics::Dispatch(AssetRef<Shader> shader, const ShaderValues& values, int groupsX, int groupsY, int groupsZ) {
    CommandList list;
    list.Dispatch(std::move(shader), values, groupsX, groupsY, groupsZ);
    Execute(list);
}

std::shared_ptr<Texture> Graphics::ReadPixels(const RenderTexture& source) {
    auto pixels = std::make_shared<Texture>(source.Width(), source.Height());
    if (RenderDevice* device = Device()) device->ReadBack(source, *pixels);
    return pixels;
}

void Graphics::WarmUp(const std::string& shader, const std::vector<std::string>& keywords) {
    if (!Device()) return;
    Material material(shader);
    for (const std::string& keyword : keywords) material.EnableKeyword(keyword);
    Device()->WarmUp(material);
}

void Graphics::WarmUpLater(const std::string& shader, const std::vector<std::string>& keywords) {
    Runtime::State<ShadersToWarmUp>().entries.push_back({shader, keywords});
}

bool Graphics::WarmUpNext() {
    auto& entries = Runtime::State<ShadersToWarmUp>().entries;
    if (entries.empty()) return false;
    const ShadersToWarmUp::Entry next = std::move(entries.front());
    entries.pop_front();
    WarmUp(next.shader, next.keywords);
    return true;
}

bool Graphics::CanRenderTo(GraphicsFormat format) {
    return !Device() || Device()->CanRenderTo(format);
}

}  // namespace Quillory
