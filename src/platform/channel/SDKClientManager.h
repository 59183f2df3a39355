#pragma once

#include "engine/base/LifeHandle.h"
#include "engine/base/Runtime.h"

namespace Quillory {

/// Base class for clients of external services.
class IClient : public Tracked {
public:
    virtual ~IClient() = default;
    virtual void Init() = 0;
};

/// Creates the clients of external services: one object of each class, which exists until the game ends.
struct SDKClientManager {
    /// Returns the object of the class `Client`, creating it on first use. The caller must call `Init`.
    template <std::derived_from<IClient> Client>
    static Client& GetClient() {
        return Runtime::State<Client>();
    }
};

}  // namespace Quillory
