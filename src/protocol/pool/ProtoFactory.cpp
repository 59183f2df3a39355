/*
 * Keeps one pool per message type and lends messages from it, or creates and destroys them
 * directly if the type has no pool. `Take` and `Recycle` each look up the pool anew, so a message
 * may outlive its pool: with or without one, it is created by `CreateMessage` and can be destroyed
 * by `DestroyMessage`. `AddProtoPool` fills the table, and the other functions check that the
 * table exists before they read it.
 */
#include "protocol/pool/ProtoFactory.h"

#include "engine/base/Runtime.h"
#include "protocol/pool/ProtoPool.h"
#include "protocol/types/MessageLibrary.h"

namespace Quillory {

namespace {

struct ProtoPools {
    /// The pool of each message type, indexed by the type's key. Null for types without a pool.
    std::vector<std::unique_ptr<ProtoPool>> byKey;
};

template <class Function>
void ForEachPool(Function&& function) {
    if (!Runtime::Has<ProtoPools>()) return;
    for (const auto& pool : Runtime::State<ProtoPools>().byKey) {
        if (pool) function(*pool);
    }
}

}  // namespace

AnyMessage ProtoFactory::Get(const MessageType& type) {
    return AnyMessage(type, Take(type));
}

void* ProtoFactory::Take(const MessageType& type) {
    ProtoPool* pool = FindProtoPool(type);
    return pool ? pool->Get() : CreateMessage(type);
}

void ProtoFactory::Recycle(const MessageType& type, void* message) {
    if (ProtoPool* pool = FindProtoPool(type)) {
        pool->Recycle(message);
    } else {
        DestroyMessage(type, message);
    }
}

ProtoPool* ProtoFactory::AddProtoPool(const MessageType& type) {
    if (!type.pooled) return nullptr;
    auto& pools = Runtime::State<ProtoPools>().byKey;
    const size_t key = type.key;
    // Keys may arrive in any order. With 3 entries and key 5, the table grows to 6, and entries 3
    // and 4 stay null until their types get a pool.
    if (key >= pools.size()) pools.resize(key + 1);
    if (!pools[key]) pools[key] = std::make_unique<ProtoPool>(type);
    return pools[key].get();
}

ProtoPool* ProtoFactory::FindProtoPool(const MessageType& type) {
    if (!Runtime::Has<ProtoPools>()) return nullptr;
    const auto& pools = Runtime::State<ProtoPools>().byKey;
    return static_cast<size_t>(type.key) < pools.size() ? pools[type.key].get() : nullptr;
}

void ProtoFactory::Dispose() {
    ForEachPool([](ProtoPool& pool) { pool.Dispose(); });
}

void ProtoFactory::ClearProtoPool() {
    // Lent messages aren't in the pools and survive this. `Recycle` destroys them later if it
    // finds no pool then.
    if (Runtime::Has<ProtoPools>()) Runtime::State<ProtoPools>().byKey.clear();
}

void ProtoFactory::LogPoolInfo() {
    ForEachPool([](ProtoPool& pool) { pool.Log(); });
}

void PbProtocolPool::InitPbProtocolPool() {
    for (const MessageType* type : MessageLibrary::Messages()) ProtoFactory::AddProtoPool(*type);
}

void PbProtocolPool::DestroyPbProtocolPool() {
    ProtoFactory::ClearProtoPool();
}

}  // namespace Quillory
