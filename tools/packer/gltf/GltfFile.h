#pragma once

#include <tiny_gltf.h>

#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

class Borrower;

/// A parsed `.gltf` or `.glb`. The library checks next to no index or range, so its data is reached through here.
/// Whatever is broken throws `Error`.
class GltfFile {
public:
    /// `path` is the file's own in the content; the files that it names are looked for beside it.
    GltfFile(const std::string& bytes, const std::string& path, Borrower& content);

    const tinygltf::Model* operator->() const { return &mModel; }

    template <class T>
    static const T& At(const std::vector<T>& list, int index, const char* what) {
        if (index < 0 || size_t(index) >= list.size()) throw Error(Format("there is no {0} {1}", what, index));
        return list[index];
    }

    /// The elements of an accessor, each of `width` finite numbers.
    std::vector<float> Numbers(int accessor, int width) const;
    /// The same for indices, which have to lie below `end`.
    std::vector<uint32_t> Indices(int accessor, int width, size_t end, const char* what) const;
    int WidthOf(int accessor) const;
    /// As it is stored: PNG or JPEG.
    std::string_view Picture(int image) const;

private:
    std::string_view View(int view) const;
    template <class T>
    std::vector<T> Elements(int accessor, int width) const;
    template <class T>
    std::vector<T> Read(int view, size_t offset, size_t count, int width, int type, bool normalized) const;

    tinygltf::Model mModel;
    /// Of all numbers read, since many meshes may name the same accessor.
    mutable size_t mNumbersRead = 0;
};

}  // namespace Quillory
