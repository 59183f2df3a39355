#pragma once

#include "assets/update/VersionData.h"
#include "engine/base/Ref.h"
#include "engine/scene/Routine.h"

namespace Quillory {

class ResUpdateManager;
class WebRequest;

/// What the update knows of versions, and where their files lie.
struct VersionUpdateUtil {
    static constexpr const char* VersionFilename = "Version.xml";
    static constexpr const char* GameInfoFilename = "OSS_GameInfo.xml";
    static constexpr const char* DlcZipMd5Files = "DlcZipsMd5.txt";
    static constexpr const char* CDNServiceinfoType = "CDN";

    static VersionUpdateUtil& Get();

    Ref<ResUpdateManager> resUpdateManager;
    /// The version that was installed with the program.
    VersionData StreamingVersionData;
    /// The version of what lies on the device.
    VersionData PersistentData;
    VersionData ServerVersionData;
    /// The lists of servers from the game-info file, by their type.
    std::map<std::string, ServerListData> TotalServerTypeMap;
    /// The archive that leads from the device's resources to the server's, and its check sum.
    std::string DlcFileName;
    std::string DlcMd5;
    /// What went wrong, for logs, and the key of what the player reads.
    std::string Error;
    std::string ErrorTips;
    /// Whether the downloads were dropped in this run; false again once the device has begun anew.
    bool droppedDownloads = false;

    /// The folder of the version file: "Version/Android".
    static std::string VersionFolder();
    static std::string VersionFilePersistentPath();
    static std::string VersionFileStreamingPath();
    static std::string VersionFileDebugPath();
    /// Where the wanted archive is kept until it is unpacked.
    std::string ArchivePath() const;
    /// Where the update of these data comes from: the setting "update-server", else the version file's address.
    static std::string SourceUrl(const VersionData& data);
    /// The address of the file that tells programs of this version what is new.
    static std::string VersionFileUrl(const VersionData& data);
    /// The address of a file that belongs to the data's resources.
    static std::string ResourceUrl(const VersionData& data, const std::string& file);
    /// Why an answer of the update server is no text, in the words of the log; empty when it is one.
    static std::string Complaint(const WebRequest& request, std::string_view state, std::string_view name);

    /// Reads the version file on the device; false when it is missing or broken.
    bool ReadPersistentData();
    static bool WriteVersionData(const VersionData& data, const std::string& path);
    /// Reads the installed version file.
    static Routine ReadStreamingVersion();
    /// The installed version, read at once if it was not read yet.
    static const VersionData& InstalledVersion();
    /// A field as the server says it, else the device's file, else the installed one.
    static std::string InForce(std::string VersionData::*field);
    /// Copies a file that was installed; `copied` tells whether it worked.
    static Routine CopyStreamFile2Persist(std::string source, std::string target, std::shared_ptr<bool> copied);

    /// Whether this is the first start of this installation, of new installed resources too.
    bool CheckFirstLoad() const;
    /// Notes that the downloads belong to this installation from now on, and to no other one.
    bool CompleteFirstLoad();
    /// Notes that the downloads belong to no installation.
    static bool ForgetFirstLoads();
    /// Removes the archives that are not wanted any more.
    void RemoveOldArchives(bool keepWanted) const;
    /// Removes every folder on the device; files directly in the device's folder stay. False when something is left.
    static bool CleanDevice();

private:
    std::string FirstLoadMarker() const;

    bool mInstalledAsked = false;
};

}  // namespace Quillory
