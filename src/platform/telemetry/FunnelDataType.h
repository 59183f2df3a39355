#pragma once

#include <span>
#include <string>

namespace Quillory {

/// Telemetry events. Dividing an event's value by 10000 gives its group. The upload mask in the version file selects
/// the groups to send.
enum FunnelDataType : int {
    FDT_GAME_START = 1,
    FDT_GAME_INIT_FINISHED = 11,
    FDT_CONNECT_GAME_SERVER = 21,
    ERROR_REPORT = 43,
    FDT_ERROR_CODE = 44,
    FDT_CONNECTING_LOST = 45,

    FDT_UploadRange = 10000,
    FDT_DOWNLOAD_ASSET_PACKS = 10002,
    FDT_LAUNCHER_CDN_START = 10003,
    FDT_DOWNLOAD_INITIALIZATION = 10004,
    FDT_DOWNLOAD_HOT_FIX_LIST = 10005,
    FDT_DOWNLOAD_HOT_FIX_BUNDLE = 10006,
    FDT_LAUNCHER_CDN_TOTAL_TIME = 10007,
    FDT_INIT_BUNDLE = 10008,
    FDT_INIT_LUA_MANAGER_END = 10009,
    FDT_INIT_DB_MANAGER_END = 10010,
    FDT_ProgressStep_LoginLobby = 10012,
    FDT_PLAY_CG_START = 10013,
    FDT_PLAY_SKIP_CG = 10014,
    FDT_PLAY_CG_END = 10015,
    FDT_USERAGREEMENT = 10016,
    FDT_AGREE_USERAGREEMENT = 10017,
    FDT_DISAGREE_USERAGREEMENT = 10018,
    FDT_SDK_AUTHORIZED_TIME = 10019,
    FDT_CONNECT_LOGIN_SERVER = 10020,
    FDT_ENTER_MAIN_CITY = 10022,
    FDT_PLAY_TIMELINE = 10023,
    FDT_SKIP_TIMELINE = 10024,
    FDT_TIMELINE_END = 10025,
    FDT_OnInitGameManager = 10026,

    FDT_FPS = 20041,
    FDT_CUR_FPS = 20042,
    FDT_PING = 20046,
    FDT_INTERFACE_LATENCY = 20047,
    FDT_DNS_RESULT = 20048,

    INSERT_AD_LOAD = 30030,
    INSERT_AD_LOAD_SUCCESS = 30031,
    INSERT_AD_LOAD_FAIL = 30032,
    INSERT_AD_SHOW_SUCCESS = 30033,
    INSERT_AD_SHOW_FAIL = 30034,
    INSERT_AD_CLOSE = 30035,
    REWARD_AD_LOAD_SUCCESS = 30036,
    REWARD_AD_LOAD_FAIL = 30037,
    REWARD_AD_SHOW_SUCCESS = 30038,
    REWARD_AD_SHOW_FAIL = 30039,
    REWARD_AD_GETREWARD = 30040,
};

/// Returns the event's name or, if the value isn't in the enumeration, its number.
std::string Name(FunnelDataType type);
std::span<const FunnelDataType> AllFunnelDataTypes();

}  // namespace Quillory
