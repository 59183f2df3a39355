#include "assets/update/ZipCoroutine.h"

#include <filesystem>

#include "engine/base/Debug.h"
#include "engine/base/Error.h"
#include "engine/jobs/Jobs.h"
#include "platform/archive/Archive.h"

namespace Quillory {

struct ZipCoroutine::Work {
    UnpackProgress progress;
    std::string archive;
    std::string folder;
    std::string bytes;
    std::string error;

    void Run() { error = bytes.empty() ? UnpackFile(archive, folder, &progress) : UnpackBytes(bytes, folder, &progress); }
};

ZipCoroutine::ZipCoroutine() = default;

ZipCoroutine::~ZipCoroutine() {
    if (mWork) mWork->progress.cancelled = true;
}

void ZipCoroutine::Begin(std::string archive, std::string folder) {
    error.clear();
    zipFile = std::move(archive);
    outDir = std::move(folder);
    isDone = false;
    processedSize = 0;
    std::error_code failure;
    const auto size = std::filesystem::file_size(zipFile, failure);
    totalSize = failure ? 0 : static_cast<int64_t>(size);
}

void ZipCoroutine::SetProgress(float value) {
    progress = value;
    if (onProgress.Alive()) onProgress(value);
}

JobHandle ZipCoroutine::Unpack(std::string bytes) {
    mWork = std::make_shared<Work>();
    mWork->archive = zipFile;
    mWork->folder = outDir;
    mWork->bytes = std::move(bytes);
    return Jobs::Schedule([work = mWork] { work->Run(); });
}

Routine ZipCoroutine::StartDecompress(std::string archive, std::string folder) {
    Begin(std::move(archive), std::move(folder));
    const JobHandle job = Unpack({});
    while (!job.IsCompleted()) {
        processedSize = static_cast<int64_t>(mWork->progress.bytesRead);
        if (totalSize > 0) SetProgress(std::min(1.0f, static_cast<float>(processedSize) / static_cast<float>(totalSize)));
        co_await NextFrame{};
    }
    error = mWork->error;
    isDone = true;
}

Routine ZipCoroutine::Start(std::string archive, std::string folder) {
    Begin(std::move(archive), std::move(folder));
    try {
        ExtractAll();
    } catch (const Error&) {
        if (ExceptionHandler.Alive()) ExceptionHandler();
        error = "Zip Fail";
    }
    co_await NextFrame{};
}

Routine ZipCoroutine::StartBytes(std::string archive, std::string folder) {
    Begin({}, std::move(folder));
    const std::optional<ArchiveSize> size = MeasureBytes(archive);
    totalSize = size ? size->entries : 0;
    const JobHandle job = Unpack(std::move(archive));
    while (!job.IsCompleted()) {
        processedSize = mWork->progress.entries;
        if (totalSize > 0) progress = static_cast<float>(processedSize) / static_cast<float>(totalSize);
        co_await NextFrame{};
    }
    error = mWork->error;
    if (!error.empty() && ExceptionHandler.Alive()) ExceptionHandler();
    SetProgress(error.empty() ? 1 : progress);
    isDone = true;
}

void ZipCoroutine::ExtractAll() {
    const std::string failure = UnpackFile(zipFile, outDir);
    if (!failure.empty()) throw Error(failure);
    SetProgress(1);
    isDone = true;
}

}  // namespace Quillory
