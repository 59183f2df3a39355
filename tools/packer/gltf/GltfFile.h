#pragma once

#include <tiny_gltf.h>

#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

class ContentLoader;

/// A parsed `.gltf` or `.glb` file. Read its data only through these functions, because the glTF library doesn't check
/// most indices and ranges. The functions throw `Error` if one is invalid.
class GltfFile {
public:
    /// `path` is the file's path, relative to the content folder. The file can refer to other files, whose paths are
    /// relative to its own folder.
    GltfFile(const std::string& bytes, const std::string& path, ContentLoader& content);

    const tinygltf::Model* operator->() const { return &mModel; }

    template <class T>
    static const T& At(const std::vector<T>& list, int index, const char* what) {
        if (index < 0 || size_t(index) >= list.size()) throw Error(Format("there is no {0} {1}", what, index));
        return list[index];
    }

    /// Returns all numbers of an accessor whose elements have `width` numbers each. All of them must be finite.
    std::vector<float> Numbers(int accessor, int width) const;
    /// Returns all numbers of an accessor that contains indices. All of them must be less than `end`.
    std::vector<uint32_t> Indices(int accessor, int width, size_t end, const char* what) const;
    int WidthOf(int accessor) const;
    /// Returns the PNG or JPEG data of an image.
    std::string_view Picture(int image) const;

private:
    std::string_view View(int view) const;
    template <class T>
    std::vector<T> Elements(int accessor, int width) const;
    template <class T>
    std::vector<T> Read(int view, size_t offset, size_t count, int width, int type, bool normalized) const;

    tinygltf::Model mModel;
    /// Number of values read so far. It is limited, because many meshes may refer to the same large accessor.
    mutable size_t mNumbersRead = 0;
};

}  // namespace Quillory
