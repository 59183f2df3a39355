#include <benchmark/benchmark.h>

#include <chrono>
#include <unistd.h>

#include "app/launch/PlayCG.h"
#include "app/launch/Wiring.h"
#include "assets/testing/TestContent.h"
#include "assets/update/VersionUpdateUtil.h"
#include "core/managers/Manager.h"
#include "engine/application/Application.h"
#include "engine/application/Background.h"
#include "engine/files/Folders.h"
#include "engine/scene/FrameLoop.h"
#include "engine/time/Clock.h"
#include "protocol/Filler.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/types/MessageLibrary.h"
#include "ui/framework/StageManager.h"

namespace Quillory {

namespace {

using PbProtocol::CommonLang;

constexpr int kRows = 5000;

std::string Texts() {
    CommonLang table;
    for (int i = 0; i < kRows; ++i) {
        const std::string text = "text number " + std::to_string(i);
        table.infos.Add() = {.tblId = i, .key = "Key_" + std::to_string(i), .English = text, .Chinese = text,
                             .Chinese_Simple = text, .VI = text, .KR = text};
    }
    return Encode(table);
}

std::string Rows(const MessageType& type) {
    Filler filler;
    const AnyMessage table = ProtoFactory::Get(type);
    const Field& list = type.fields[0];
    for (int i = 0; i < kRows; ++i) filler.Fill(*list.record, TakeRecord(list, table.Get()));
    ByteBuffer bytes;
    Encode(type, table.Get(), bytes);
    return std::string(bytes.View());
}

/// The sample game with full tables, installed for as long as the process runs.
struct Installation {
    Installation() {
        Choose();
        const std::string update = "assets/res/prefab/ui2/window/versionupdate/";
        TestContent content;
        const auto addScreen = [&](const std::string& name, const std::string& file) {
            content.Bundle(update + name + ".vessand")
                .AddHidden(update + name + ".prefab", "template", *Files::Read("content/Prefab/UI2/Window/VersionUpdate/" + file));
        };
        addScreen("versionupdate", "VersionUpdate.prefab");
        addScreen("entry", "Entry.prefab");
        content.Bundle("assets/res/tlua.vessand");
        for (const char* script : {"Script/Init", "Logic/LuaMain", "Logic/Network", "Logic/Notices", "Logic/Stages"}) {
            content.Text(std::string("TLua/") + script, *Files::Read(std::string("content/TLua/") + script + ".lua"));
        }
        content.Bundle("assets/res/profile.vessand");
        for (const char* list : {"LanguageConfig", "Window"}) {
            content.Text(std::string("Profile/") + list, *Files::Read(std::string("content/Profile/") + list + ".xml"));
        }
        for (const std::string& name : Files::List("content/Profile")) {
            if (!name.ends_with(".textproto")) continue;
            const std::string table = name.substr(0, name.find('.'));
            const MessageType& type = table.ends_with("Lang") ? CommonLang::Schema : *MessageLibrary::FindMessage(table);
            const std::string bytes = &type == &CommonLang::Schema ? Texts() : Rows(type);
            content.Text("Profile/" + table, bytes);
            tables.emplace_back(&type, folder + "/tables/" + table);
            Files::Write(tables.back().second, bytes);
        }
        content.Write();
        Files::Write(VersionUpdateUtil::VersionFileStreamingPath(), *Files::Read("content/Version.xml"));
    }
    ~Installation() { Files::Delete(folder); }

    /// Also after the state of the process was reset.
    void Choose() const {
        Folders::SetApplicationData(folder);
        Folders::SetPersistentData(folder + "/device");
    }

    const std::string folder = "/tmp/quillory-start-" + std::to_string(::getpid());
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
    if (!HasStarted()) throw Error("the game did not start");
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

/// From the first frame to the start-up stage, against reading the tables alone: 5,000 rows in each of 50. Aim: at most 3.
static void StartWithFullTables(benchmark::State& state) {
    const Installation installation;
    Debug::SetEnabled(false);
    for (auto _ : state) {
        double start = 1e9, read = 1e9;
        for (int round = 0; round < 7; ++round) {
            start = std::min(start, StartGame(installation));
            read = std::min(read, ReadTables(installation));
        }
        state.counters["start/reading"] = start / read;
        state.counters["ms_start"] = start * 1000;
    }
    Debug::SetEnabled(true);
    Runtime::Reset();
}
BENCHMARK(StartWithFullTables)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
