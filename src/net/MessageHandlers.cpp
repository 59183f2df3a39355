/*
 * Keeps one handler per message ID and calls it. Lookups go through Find, which treats a handler
 * with a destroyed owner as absent.
 */
#include "net/MessageHandlers.h"

#include "engine/base/Debug.h"

namespace Quillory {

void MessageHandlers::Add(int tMsgId, const MsgCallBackInfo& info) {
    // An expired entry doesn't count as registered, so the assignment below replaces it.
    if (Find(tMsgId)) return Debug::LogError("Register msgId error! id:{0}, has aready be registered!", tMsgId);
    mCallBackList[tMsgId] = info;
}

const MsgCallBackInfo* MessageHandlers::Find(int tMsgId) const {
    const auto found = mCallBackList.find(tMsgId);
    return found == mCallBackList.end() || found->second.IsExpired() ? nullptr : &found->second;
}

const MessageType* MessageHandlers::TypeOf(int tMsgId) const {
    const MsgCallBackInfo* info = Find(tMsgId);
    return info ? info->mMsgType : nullptr;
}

bool MessageHandlers::Call(int tMsgId, PbProtocol::EServiceType service, const AnyMessage& message) const {
    const MsgCallBackInfo* info = Find(tMsgId);
    if (!info) return false;
    // An empty callback isn't expired, so Find returns it and its ID stays taken, but it can't be
    // called.
    if (!info->mCallBack.Alive()) return false;
    try {
        info->mCallBack(service, message);
    } catch (const std::exception& error) {
        Debug::LogException(error, Format("message {0}", tMsgId));
    }
    // A handler that threw still counts as having handled the message.
    return true;
}

}  // namespace Quillory
