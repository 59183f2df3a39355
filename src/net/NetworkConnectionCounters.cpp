#include "net/NetworkConnectionCounters.h"

namespace Quillory {

namespace {

constexpr int kPhysicsMoveRequest = 65555;
constexpr int kMoveCommandRequest = 65812;

}  // namespace

void NetworkConnectionCounters::CountIn(const MsgHead& head) {
    ++packagesIn;
    bytesIn += head.mMsgLen;
}

void NetworkConnectionCounters::CountOut(const MsgHead& head) {
    ++packagesOut;
    bytesOut += head.mMsgLen;
    const bool moves = head.mMsgId == kPhysicsMoveRequest || (isNewSyncMode && head.mMsgId == kMoveCommandRequest);
    if (moves) moveCmdBytesOut += head.mMsgLen;
}

void NetworkConnectionCounters::UpdateAverages() {
    avgBytesIn.Update(bytesIn);
    avgBytesOut.Update(bytesOut);
    avgPackagesIn.Update(packagesIn);
    avgPackagesOut.Update(packagesOut);
    avgMovCmdOut.Update(moveCmdOut);
    avgMovCmdPacketSizeOut.Update(moveCmdBytesOut);
    avgdrCmdOut.Update(drCmdOut);
    avgdrCmdPacketSizeOut.Update(drCmdBytesOut);
}

}  // namespace Quillory
