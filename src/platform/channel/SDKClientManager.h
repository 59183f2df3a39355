#pragma once

#include "engine/base/Life.h"
#include "engine/base/Runtime.h"

namespace Quillory {

/// Base class for clients of external services.
class IClient : public Tracked {
public:
    virtual ~IClient() = default;
    virtual void Init() = 0;
};

/// Owns one client per class, for the whole run.
struct SDKClientManager {
    /// Returns the client of this class, creating it on first use. The caller must call `Init`.
    template <std::derived_from<IClient> Client>
    static Client& GetClient() {
        return Runtime::State<Client>();
    }
};

}  // namespace Quillory
