/*
 * Sums the bytes of a block and folds the total into one check byte. Initialize only stores the
 * block length; ResetChecksum must follow to make it the remaining count.
 */
#include "net/CheckSum.h"

#include "engine/base/Debug.h"
#include "engine/base/Error.h"

namespace Quillory {

int CheckSum::Initialize(int checkBlockLen) {
    if (checkBlockLen <= 0) {
        Debug::LogError("CheckSum checkBlocklen is invalid:{0}", checkBlockLen);
        return -1;
    }
    mCheckBlockLen = checkBlockLen;
    return 0;
}

void CheckSum::ResetChecksum() {
    mCheckSum = 0;
    mRemainCheckBlockLen = mCheckBlockLen;
}

void CheckSum::AddCheckSum(std::span<const uint8_t> rData, int tBeingIndex, int tDataLen) {
    const int size = static_cast<int>(rData.size());
    if (tDataLen < 1 || tBeingIndex >= size) return;
    if (tBeingIndex < 0) throw Error("CheckSum index out of range");
    // Subtracting the index from the size can't overflow, as index plus length could for a huge
    // `tDataLen`.
    for (const uint8_t byte : rData.subspan(tBeingIndex, std::min(tDataLen, size - tBeingIndex))) mCheckSum += byte;
}

// One pass may not be enough: 511 folds to 1 + 255 = 256, then to 1 + 0 = 1.
uint8_t CheckSum::GetChecksum() {
    while (mCheckSum > 0xFF) mCheckSum = (mCheckSum >> 8) + (mCheckSum & 0xFF);
    return static_cast<uint8_t>(mCheckSum);
}

}  // namespace Quillory
