#include "net/MessageHandlers.h"

#include "engine/base/Debug.h"

namespace Quillory {

void MessageHandlers::Add(int tMsgId, const MsgCallBack& tCallBack, const MessageType& tType) {
    if (mCallBackList.try_emplace(tMsgId, MsgCallBackInfo{tCallBack, &tType}).second) return;
    Debug::LogError("Register msgId error! id:{0}, has aready be registered!", tMsgId);
}

const MessageType* MessageHandlers::TypeOf(int tMsgId) const {
    const auto found = mCallBackList.find(tMsgId);
    return found == mCallBackList.end() ? nullptr : found->second.mMsgType;
}

bool MessageHandlers::Call(int tMsgId, PbProtocol::EServiceType service, const AnyMessage& message) const {
    const auto found = mCallBackList.find(tMsgId);
    if (found == mCallBackList.end()) return false;
    // A copy: the handler may take itself out.
    const MsgCallBack callBack = found->second.mCallBack;
    if (!callBack.Alive()) return false;
    try {
        callBack(service, message);
    } catch (const std::exception& error) {
        Debug::LogException(error, Format("message {0}", tMsgId));
    }
    return true;
}

}  // namespace Quillory
