#include "core/profiling/SnapshotMemory.h"

#include <cstdio>
#include <malloc.h>

#include "engine/base/Clock.h"
#include "engine/base/Debug.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

/// Returns the current time in units of 100 ns since 1601.
int64_t FileTime() {
    constexpr int64_t kFrom1601To1970 = 11'644'473'600'000;
    return (Clock::Current().Wall() + kFrom1601To1970) * 10'000;
}

std::string ObjectsByClass() {
    std::map<std::string, int> counts;
    for (const SceneObject* root : SceneObject::Roots()) {
        for (const Component* component : root->GetComponentsInChildren<Component>(true)) {
            ++counts[TypeName(typeid(*component))];
        }
    }
    std::string lines;
    for (const auto& [name, count] : counts) lines += Format("{0} {1}\n", name, count);
    return lines;
}

std::string StateOfHeap() {
    char* text = nullptr;
    size_t length = 0;
    std::FILE* stream = open_memstream(&text, &length);
    if (!stream) return {};
    malloc_info(0, stream);
    std::fclose(stream);
    std::string state(text, length);
    std::free(text);
    return state;
}

}  // namespace

Routine SnapshotMemory::TakeSnapshot() {
    co_await EndOfFrame{};
    const std::string path = Format("{0}/{1}.snap", Folders::PersistentData(), FileTime());
    SnapshotFinished(path, Files::Write(path, ObjectsByClass() + StateOfHeap()));
}

void SnapshotMemory::SnapshotFinished(const std::string& path, bool result) {
    if (!result) Debug::LogError("Snapshot Fail" + path);
}

}  // namespace Quillory
