#pragma once

#include "../ContentLoader.h"
#include "../Converter.h"
#include "../Packer.h"
#include "assets/testing/AssetTest.h"
#include "engine/animation/Animation.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/MeshRenderer.h"

namespace Quillory {

/// Base class for tests that pack source files and check what the game loads.
class PackTest : public AssetTest {
protected:
    PackTest() { Put("Version.xml", "<VersionData/>"); }

    void Put(const std::string& path, const std::string& bytes) { Files::Write(mContent + path, bytes); }
    /// Packs the content, and returns the number of bundles that have changed.
    int PackAll() { return Pack({{mContent}, Folders::PersistentData() + "/installed"}).changed; }
    static SceneObject& Make(const std::string& path) { return AssetRef<ObjectTemplate>(path)->Instantiate(); }

    /// Converts a file that contains `bytes`. Returns the error message, or an empty string if there was none.
    std::string PackError(const std::string& path, const std::string& bytes) {
        if (mSources.empty()) mSources = CollectSources({mContent});
        const size_t dot = path.rfind('.');
        const Source source{.path = path, .relativePath = path.substr(0, dot), .extension = path.substr(dot)};
        ContentLoader loader(mSources);
        BundleDraft draft{.loader = &loader};
        try {
            Converter::Of(source.extension)->convert(source, bytes, draft);
            return {};
        } catch (const Error& error) {
            return error.what();
        }
    }

    /// Returns the position of a vertex after skinning.
    static Vector3 SkinnedVertex(const SkinnedMeshRenderer& renderer, size_t index) {
        std::vector<Matrix4x4> matrices;
        renderer.AppendSkinMatrices(matrices);
        const MeshData& mesh = renderer.mesh->Data();
        const BoneWeight& vertex = mesh.boneWeights[index];
        Vector3 sum;
        for (int i = 0; i < 4; ++i)
            sum += matrices[vertex.bones[i]].MultiplyPoint(mesh.vertices[index]) * vertex.weights[i];
        return sum;
    }

    const std::string mContent = Folders::PersistentData() + "/content/";

private:
    std::map<std::string, Source> mSources;
};

}  // namespace Quillory
