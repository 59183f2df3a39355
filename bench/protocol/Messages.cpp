#include <benchmark/benchmark.h>

#include <ctime>

#include "MessageFiller.h"
#include "engine/testing/Allocations.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/TablesQToW.h"
#include "twin/Battle.pb.h"
#include "twin/TablesQToW.pb.h"

namespace Quillory {

namespace {

/// The same message in our library and in protobuf, with reusable objects and buffers.
template <MessageClass Ours, class Theirs>
class MessageComparison {
public:
    /// Fills the message's first field, a list, with the given number of elements. If `elements` is 0, fills all fields
    /// instead.
    explicit MessageComparison(int elements) {
        MessageFiller filler;
        if (elements == 0) filler.Fill(Ours::Schema, &mOurs);
        const Field& list = Ours::Schema.fields[0];
        for (int i = 0; i < elements; ++i) filler.Fill(*list.record, AddRecord(list, &mOurs));

        // Copy the message into protobuf's object, by writing it with our library and reading it with protobuf.
        mBytes = Encode(mOurs);
        ReadTheirs();
        mTheirBuffer.resize(mBytes.size());
        WriteTheirs();
        if (mTheirBuffer != mBytes) throw Error("the libraries write different bytes");
    }

    void WriteOurs() {
        mBuffer.Clear();
        Encode(mOurs, mBuffer);
    }
    void WriteTheirs() {
        benchmark::DoNotOptimize(mTheirs.ByteSizeLong());
        mTheirs.SerializeWithCachedSizesToArray(reinterpret_cast<uint8_t*>(mTheirBuffer.data()));
    }
    void ReadOurs() {
        Reset(mOurs);
        Decode(mBytes, mOurs);
    }
    void ReadTheirs() {
        if (!mTheirs.ParseFromString(mBytes)) throw Error("protobuf cannot parse the message");
    }

private:
    Ours mOurs;
    Theirs mTheirs;
    ByteBuffer mBuffer;
    std::string mBytes, mTheirBuffer;
};

/// Returns the CPU time that this thread spends on the work, in seconds. Other programs hardly affect it.
template <class Work>
double CpuSeconds(int times, Work&& work) {
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return time.tv_sec + time.tv_nsec * 1e-9;
    };
    const double start = now();
    for (int i = 0; i < times; ++i) work();
    return now() - start;
}

/// Returns the time that protobuf takes, divided by the time that our library takes. Uses the median of many short
/// rounds.
template <class Ours, class Theirs>
double Ratio(int times, Ours&& ours, Theirs&& theirs) {
    std::vector<double> ratios;
    for (int round = 0; round < 61; ++round) ratios.push_back(CpuSeconds(times, theirs) / CpuSeconds(times, ours));
    std::ranges::sort(ratios);
    return ratios[ratios.size() / 2];
}

}  // namespace

/// Measures how much faster our library is than protobuf. Targets: on average, 1.7 times as fast for writing and 2
/// times for reading; for each message, at least 1.4 times. Only lists of strings in tables may allocate memory.
template <class Ours, class Theirs>
static void Messages(benchmark::State& state) {
    const int elements = state.range(0), times = state.range(1);
    MessageComparison<Ours, Theirs> pair(elements);
    const auto writeOurs = [&] { pair.WriteOurs(); };
    const auto readOurs = [&] { pair.ReadOurs(); };
    for (auto _ : state) {
        state.counters["writing"] = Ratio(times, writeOurs, [&] { pair.WriteTheirs(); });
        state.counters["reading"] = Ratio(times, readOurs, [&] { pair.ReadTheirs(); });
        const size_t before = Allocations();
        writeOurs();
        readOurs();
        state.counters["allocations"] = static_cast<double>(Allocations() - before);
    }
}
#define COMPARE(Type, elements, times) \
    BENCHMARK_TEMPLATE(Messages, PbProtocol::Type, Twin::Type)->Name(#Type)->Args({elements, times})->Iterations(1)

COMPARE(C2BattleMoveCmdReq, 3, 2000);
COMPARE(C2BDamageInfoReq, 1, 2000);
COMPARE(Battle2CMoveStateNotify, 0, 2000);
COMPARE(C2BattlePhysicsMoveReqBitCompress, 0, 2000);
COMPARE(C2BattleConsumeBulletReq, 0, 2000);
COMPARE(Battle2CActorInfoNotify, 20, 50);
COMPARE(WeaponSkin, 5000, 1);

}  // namespace Quillory
