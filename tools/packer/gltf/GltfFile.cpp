#include "GltfFile.h"

#include <cmath>
#include <cstring>
#include <filesystem>
#include <limits>

#include "../ContentLoader.h"
#include "../Converter.h"

namespace Quillory {

namespace {

/// Lets the glTF library read other files, but only inside the content folders.
struct GltfFileAccess {
    std::filesystem::path folder;
    ContentLoader& content;
    std::string failure;

    static bool Read(std::vector<unsigned char>* bytes, std::string*, const std::string& name, void* self) {
        auto& access = *static_cast<GltfFileAccess*>(self);
        try {
            const std::string read = access.content.Read((access.folder / name).lexically_normal().string());
            bytes->assign(read.begin(), read.end());
            return true;
        } catch (const Error& error) {
            access.failure = Format("{0} in the content", error.what());
            return false;
        }
    }

    /// Sets all functions that the library can call. If one is missing, newer versions use none of them, and read any
    /// file.
    template <class Callbacks>
    void SetCallbacks(Callbacks& callbacks) {
        callbacks.FileExists = [](const std::string&, void*) { return true; };
        callbacks.ExpandFilePath = [](const std::string& name, void*) { return name; };
        callbacks.ReadWholeFile = Read;
        callbacks.WriteWholeFile = [](std::string*, const std::string&, const std::vector<unsigned char>&, void*) {
            return false;
        };
        // Newer versions first ask for the size, to reject large files. Accept files of any size, like older versions.
        if constexpr (requires { callbacks.GetFileSizeInBytes; }) {
            callbacks.GetFileSizeInBytes = [](size_t* size, std::string*, const std::string&, void*) {
                *size = 0;
                return true;
            };
        }
        callbacks.user_data = this;
    }
};

/// Stores the bytes of an image that is a separate file. For an image inside a buffer, the library passes a range that
/// it hasn't checked, so `GltfFile::Picture` reads that image instead.
bool KeepGltfPicture(tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* bytes,
                     int size, void*) {
    if (image->bufferView < 0 && size > 0) image->image.assign(bytes, bytes + size);
    return true;
}

template <class T>
T StoredAt(const char* bytes) {
    T value;
    std::memcpy(&value, bytes, sizeof value);
    return value;
}

/// Returns the JSON text in a binary file. Throws `Error` if the chunk sizes don't match the file size.
std::string JsonOfGlb(const std::string& bytes) {
    constexpr size_t kHead = 12, kChunkHead = 8;
    if (bytes.size() < kHead + kChunkHead || StoredAt<uint32_t>(&bytes[8]) != bytes.size()) {
        throw Error("the size in the header differs from that of the file");
    }
    for (size_t at = kHead; at < bytes.size(); at += kChunkHead + StoredAt<uint32_t>(&bytes[at])) {
        if (bytes.size() - at < kChunkHead || StoredAt<uint32_t>(&bytes[at]) > bytes.size() - at - kChunkHead) {
            throw Error("a chunk is truncated");
        }
    }
    return bytes.substr(kHead + kChunkHead, StoredAt<uint32_t>(&bytes[kHead]));
}

/// Throws `Error` if the file needs an extension that isn't supported. Such a file may lack data that the library
/// expects, so call this before the library parses it.
void CheckExtensions(const Json& file) {
    const Json* needed = file.Find("extensionsRequired");
    const Json::List* names = needed ? needed->Array() : nullptr;
    if (!names) return;
    for (const Json& name : *names) {
        const std::string* extension = name.Text();
        if (extension && *extension != "KHR_mesh_quantization")
            throw Error("the glTF extension " + *extension + " is not supported");
    }
}

template <class Stored>
double ComponentAs(const char* bytes, bool normalized) {
    const double value = StoredAt<Stored>(bytes);
    return normalized ? std::max(value / std::numeric_limits<Stored>::max(), -1.0) : value;
}

double ComponentAt(const char* bytes, int type, bool normalized) {
    switch (type) {
        case TINYGLTF_COMPONENT_TYPE_BYTE: return ComponentAs<int8_t>(bytes, normalized);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return ComponentAs<uint8_t>(bytes, normalized);
        case TINYGLTF_COMPONENT_TYPE_SHORT: return ComponentAs<int16_t>(bytes, normalized);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return ComponentAs<uint16_t>(bytes, normalized);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: return ComponentAs<uint32_t>(bytes, normalized);
        case TINYGLTF_COMPONENT_TYPE_FLOAT: return ComponentAs<float>(bytes, false);
        default: throw Error("an accessor has numbers of an unknown type");
    }
}

}  // namespace

GltfFile::GltfFile(const std::string& bytes, const std::string& path, ContentLoader& content) {
    const bool binary = bytes.starts_with("glTF");
    // Parse the text here first: on deeply nested input, the library would overflow the stack.
    CheckExtensions(ParseJson(binary ? JsonOfGlb(bytes) : bytes));

    GltfFileAccess access{std::filesystem::path(path).parent_path(), content};
    tinygltf::TinyGLTF loader;
    loader.SetImageLoader(KeepGltfPicture, nullptr);
    tinygltf::FsCallbacks callbacks{};
    access.SetCallbacks(callbacks);
    loader.SetFsCallbacks(callbacks);
    std::string error, warning;
    const auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
    const bool loaded = binary ? loader.LoadBinaryFromMemory(&mModel, &error, &warning, data, bytes.size())
                               : loader.LoadASCIIFromString(&mModel, &error, &warning, bytes.data(), bytes.size(), "");
    if (!access.failure.empty()) throw Error(access.failure);
    if (!loaded) throw Error(error.substr(0, error.find('\n')));
    if (!mModel.asset.version.starts_with("2.")) throw Error("only glTF version 2 is supported");
}

std::string_view GltfFile::View(int index) const {
    const tinygltf::BufferView& view = At(mModel.bufferViews, index, "buffer view");
    const std::vector<unsigned char>& data = At(mModel.buffers, view.buffer, "buffer").data;
    if (view.byteOffset > data.size() || view.byteLength > data.size() - view.byteOffset) {
        throw Error(Format("buffer view {0} does not fit its buffer", index));
    }
    return {reinterpret_cast<const char*>(data.data()) + view.byteOffset, view.byteLength};
}

/// Reads `count` elements from a buffer view. Each of them consists of `width` numbers. `type` is the type of the
/// numbers in the file.
template <class T>
std::vector<T> GltfFile::Read(int view, size_t offset, size_t count, int width, int type, bool normalized) const {
    const std::string_view bytes = View(view);
    const int size = tinygltf::GetComponentSizeInBytes(type);
    if (size <= 0) throw Error("an accessor has numbers of an unknown type");
    const size_t element = size_t(size) * width, stride = std::max(mModel.bufferViews[view].byteStride, element);
    if (offset > bytes.size() || bytes.size() - offset < element ||
        count > (bytes.size() - offset - element) / stride + 1) {
        throw Error(Format("an accessor does not fit buffer view {0}", view));
    }
    std::vector<T> values(count * width);
    for (size_t i = 0; i < values.size(); ++i) {
        const double value = ComponentAt(&bytes[offset + i / width * stride + i % width * size], type, normalized);
        if (!(std::abs(value) < 1e9) || (std::is_integral_v<T> && value < 0)) throw Error("a number is out of range");
        values[i] = T(value);
    }
    return values;
}

/// Returns the numbers of all elements of an accessor. A sparse accessor contains other values for some of the
/// elements.
template <class T>
std::vector<T> GltfFile::Elements(int index, int width) const {
    constexpr size_t kMaxNumbers = 1 << 26;
    const tinygltf::Accessor& accessor = At(mModel.accessors, index, "accessor");
    if (WidthOf(index) != width) throw Error(Format("accessor {0} must have {1} numbers per element", index, width));
    if (accessor.count > kMaxNumbers || (mNumbersRead += accessor.count * width) > kMaxNumbers) {
        throw Error("the model is too large");
    }
    std::vector<T> values = accessor.bufferView < 0 ? std::vector<T>(accessor.count * width)
                                                    : Read<T>(accessor.bufferView, accessor.byteOffset, accessor.count,
                                                              width, accessor.componentType, accessor.normalized);
    if (!accessor.sparse.isSparse) return values;
    const auto& sparse = accessor.sparse;
    if (size_t(sparse.count) > accessor.count)
        throw Error(Format("accessor {0} has more sparse values than elements", index));
    const auto indices = Read<uint32_t>(sparse.indices.bufferView, sparse.indices.byteOffset, sparse.count, 1,
                                        sparse.indices.componentType, false);
    const auto others = Read<T>(sparse.values.bufferView, sparse.values.byteOffset, sparse.count, width,
                                accessor.componentType, accessor.normalized);
    for (size_t i = 0; i < indices.size(); ++i) {
        if (indices[i] >= accessor.count)
            throw Error(Format("accessor {0} has a sparse value for a missing element", index));
        std::copy_n(&others[i * width], width, &values[size_t(indices[i]) * width]);
    }
    return values;
}

int GltfFile::WidthOf(int accessor) const {
    return tinygltf::GetNumComponentsInType(At(mModel.accessors, accessor, "accessor").type);
}

std::vector<float> GltfFile::Numbers(int accessor, int width) const {
    return Elements<float>(accessor, width);
}

std::vector<uint32_t> GltfFile::Indices(int accessor, int width, size_t end, const char* what) const {
    std::vector<uint32_t> indices = Elements<uint32_t>(accessor, width);
    for (const uint32_t index : indices) {
        if (index >= end) throw Error(Format("there is no {0} {1}", what, index));
    }
    return indices;
}

std::string_view GltfFile::Picture(int index) const {
    const tinygltf::Image& image = At(mModel.images, index, "image");
    if (image.bufferView >= 0) return View(image.bufferView);
    return {reinterpret_cast<const char*>(image.image.data()), image.image.size()};
}

}  // namespace Quillory
