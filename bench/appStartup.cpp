#include <benchmark/benchmark.h>

#include <chrono>
#include <unistd.h>

#include "app/launch/PlayCG.h"
#include "app/launch/Wiring.h"
#include "app/testing/SampleGame.h"
#include "core/managers/Manager.h"
#include "engine/application/Application.h"
#include "engine/application/BackgroundWork.h"
#include "engine/base/Clock.h"
#include "engine/scene/FrameLoop.h"
#include "protocol/MessageFiller.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/pool/ProtoFactory.h"
#include "protocol/profile/ProfileManager.h"
#include "protocol/types/MessageLibrary.h"
#include "ui/framework/localization/LocalizationManager.h"
#include "ui/framework/stages/StageManager.h"

namespace Quillory {

namespace {

using PbProtocol::CommonLang;

constexpr int kRows = 5000;

/// Returns a table of texts, encoded as in a file.
std::string Texts() {
    CommonLang table;
    for (int i = 0; i < kRows; ++i) {
        const std::string text = "text number " + std::to_string(i);
        table.infos.Add() = {.tblId = i,
                             .key = "Key_" + std::to_string(i),
                             .English = text,
                             .Chinese = text,
                             .Chinese_Simple = text,
                             .VI = text,
                             .KR = text};
    }
    return Encode(table);
}

/// Returns a table of the given type with random rows, encoded as in a file.
std::string Rows(const MessageType& type) {
    MessageFiller filler;
    const AnyMessage table = ProtoFactory::Get(type);
    const Field& list = type.fields[0];
    for (int i = 0; i < kRows; ++i) filler.Fill(*list.record, AddRecord(list, table.Get()));
    ByteBuffer bytes;
    Encode(type, table.Get(), bytes);
    return std::string(bytes.View());
}

/// Installs the sample game, with thousands of generated rows in each table. The destructor deletes it.
struct Installation {
    Installation() {
        Choose();
        SampleGame game;
        for (auto& [path, bytes] : game.texts) {
            const std::string table = path.substr(path.rfind('/') + 1);
            const bool hasTexts = path.ends_with("Lang");
            const MessageType* type = hasTexts ? &CommonLang::Schema : MessageLibrary::FindMessage(table);
            const bool isTable = path.starts_with("Profile/") && type;
            if (!isTable) continue;
            bytes = hasTexts ? Texts() : Rows(*type);

            // Also write each table to a file of its own, for `ReadTables`.
            tables.emplace_back(type, folder + "/tables/" + table);
            Files::Write(tables.back().second, bytes);
        }
        game.Install();
    }
    ~Installation() { Files::Delete(folder); }

    /// Makes the game use this installation's folders. Must be called again after `Runtime::Reset`.
    void Choose() const {
        Folders::SetApplicationData(folder + "/installed");
        Folders::SetPersistentData(folder + "/device");
    }

    const std::string folder = "/tmp/quillory-start-" + std::to_string(::getpid());
    /// The type and the file of each table.
    std::vector<std::pair<const MessageType*, std::string>> tables;
};

template <class Work>
double Seconds(Work&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

bool HasStarted() {
    const auto* stages = Manager::Get<StageManager>();
    return stages && stages->IsExist("StartupStage");
}

/// Starts the game, and ends it again. Returns how many seconds the start took.
double StartGame(const Installation& installation) {
    FakeClock clock;
    Clock::Use(&clock);
    installation.Choose();
    Application::Current().headless = true;
    WireLayers();
    SceneObject::Create("PlayCG").AddComponent<PlayCG>();
    const double seconds = Seconds([&] {
        while (!HasStarted() && !Application::Current().quitRequested) {
            clock.Advance(1.0f / 30);
            FrameLoop::RunFrame(1.0f / 30);
            while (BackgroundWork::Any()) FrameLoop::Poll();
        }
    });

    // Check that the generated tables were loaded.
    const size_t rows = HasStarted() ? Manager::Get<ProfileManager>()->GetWeaponInfosInfos().size() : 0;
    const bool hasTexts = rows && Manager::Get<LocalizationManager>()->Get("Key_7", "Task") == "text number 7";
    if (rows != kRows || !hasTexts) throw Error("the game did not start");

    FrameLoop::Quit();
    FrameLoop::Shutdown();
    Runtime::Reset();
    Clock::Use(nullptr);
    return seconds;
}

double ReadTables(const Installation& installation) {
    std::vector<AnyMessage> kept;
    return Seconds([&] {
        for (const auto& [type, path] : installation.tables) {
            kept.push_back(ProtoFactory::Get(*type));
            Decode(*type, *Files::Read(path), kept.back().Get());
        }
    });
}

}  // namespace

/// Compares the duration of the game's startup, which ends when the stage "StartupStage" exists, to the time for
/// reading its 50 tables. Each table has 5,000 rows. Target: at most 3 times as long.
static void StartWithFullTables(benchmark::State& state) {
    const Installation installation;
    Debug::SetEnabled(false);
    for (auto _ : state) {
        double start = 1e9, read = 1e9;
        for (int round = 0; round < 7; ++round) {
            start = std::min(start, StartGame(installation));
            read = std::min(read, ReadTables(installation));
            Runtime::Reset();
        }
        state.counters["start/reading"] = start / read;
        state.counters["ms_start"] = start * 1000;
        state.counters["ms_reading"] = read * 1000;
    }
    Debug::SetEnabled(true);
}
BENCHMARK(StartWithFullTables)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
