#pragma once

#include <map>
#include <optional>

#include "core/collections/OrderedMap.h"
#include "core/managers/IManager.h"
#include "engine/scene/Component.h"
#include "platform/notice/NoticeData.h"

namespace Quillory {

class WebRequest;

/// Fetches the announcements outside of battles: type 1 until it has an answer, ever more rarely while the service
/// fails, then type 2 every five minutes.
class NoticeManager final : public Component, public IManager {
public:
    static constexpr const char* mLocalEnvName = "cehua";
    /// The longest answer that is taken, in bytes.
    static constexpr size_t kLongestReply = 1 << 20;

    static NoticeManager* Instance();

    bool Init() override;
    void Terminate() override { mNoticeInfos.clear(); }

    void RequestNotice(int32_t type);
    /// Asks for announcements. "{0}" in the address becomes the type. Without one the setting "notice-url" counts.
    void DoRequestNotice(const std::string& envName, const std::string& urlPattern, int32_t type);
    /// The announcements as JSON texts, the weightiest first; none while nothing is known.
    std::optional<std::vector<std::string>> GetNotices(const std::string& envName, int32_t type) const;

    /// The fields of a request, with their signature.
    OrderedMap<std::string> SetFormData(int32_t appId, int32_t type, int32_t platformId, int32_t serverId) const;
    /// The HMAC-SHA1 of the data, in Base64.
    static std::string ToBase64hmac(std::string_view data, std::string_view key);

    /// The number that the game has in the service.
    int32_t mAppId = 74;

protected:
    void Update() override;

private:
    /// Announcements by their type.
    using NoticeInfoMap = std::map<int32_t, std::vector<NoticeData>>;

    Routine Fetch(std::shared_ptr<WebRequest> request, std::string envName, int32_t type);
    void Store(const std::string& reply, const std::string& envName, int32_t type);

    std::map<std::string, NoticeInfoMap> mNoticeInfos;
    /// The request that was sent last, until any has ended.
    std::shared_ptr<WebRequest> mRequest;
    double mLaseFreshTime = 0;
    /// Before the first answer: when the service failed last, and for how many seconds it is left alone then.
    double mFailTime = 0, mPause = 0;
    std::string mStage;
    bool mUploadOnce = false;
    bool mToldOfScheme = false;
};

}  // namespace Quillory
