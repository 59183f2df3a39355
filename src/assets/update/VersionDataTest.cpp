/*
 * These tests pin down how resource versions are compared, how a version file survives a round
 * trip through `Read` and `Print`, how a checksum is found in the server's list and how sizes are
 * rounded. Tests with malformed input also count the entries from `TakeErrors`, so a change that
 * logs more or less than one error fails here.
 */
#include "assets/update/VersionData.h"

#include "assets/update/HttpDownLoad.h"
#include "assets/update/VersionCheckState.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class VersionDataTest : public GameTest {};

TEST_F(VersionDataTest, ComparesResourceVersionsPartByPart) {
    constexpr int kNotNewer = 0, kOnlyLastNumberIsHigher = 1, kNewer = 2;
    struct Case {
        const char* own;
        const char* server;
        int result;
    };
    // Three-part versions are malformed: on the device that means 2, on the server 0. In "1.a.0.1"
    // the second part is skipped, so the last one decides. "07" equals "7", because parts are
    // compared as numbers.
    for (const Case& entry : {Case{"1.0.0.9", "1.0.0.10", kOnlyLastNumberIsHigher},
                              {"1.0.0.9", "1.1.0.0", kNewer},
                              {"1.2.0.0", "1.1.9.9", kNotNewer},
                              {"1.0.0", "1.0.0.1", kNewer},
                              {"1.0.0.1", "1.0.1", kNotNewer},
                              {"1.a.0.1", "1.b.0.2", kOnlyLastNumberIsHigher},
                              {"1.0.0.7", "1.0.0.07", kNotNewer},
                              {"", "1.0.0.1", kNewer}}) {
        VersionData own, server;
        own.SourceVersion = entry.own;
        server.SourceVersion = entry.server;
        EXPECT_EQ(own.ComparSourceVersion(server), entry.result) << entry.own << " " << entry.server;
    }
}

TEST_F(VersionDataTest, ReadsWhatItPrints) {
    VersionData data;
    // The "live" list and its server are nested in other elements to test the search at any depth.
    // The last `Info` is outside all lists and is ignored.
    ASSERT_TRUE(
        data.Read(R"(<VersionData AppVersion="2.1.0" SourceVersion="1.0.0.6" TAUpload="5"><ServerList type="dev">
        <Info NameKey="a &amp; b" ServerUrl="127.0.0.1:9000"/></ServerList><Extra>
        <ServerList type="dev"><Info/></ServerList>
        <ServerList type="live"><Zone><Info NameKey="c"/></Zone></ServerList></Extra><Info/></VersionData>)"));
    EXPECT_EQ(data.ServerTypeMap.at("dev").ServerInfoList.at(0).NameKey, "a & b");
    EXPECT_EQ(data.ServerTypeMap.at("dev").ServerInfoList.size(), 1u) << "should only use the first list of each type";
    EXPECT_EQ(data.ServerTypeMap.at("live").ServerInfoList.at(0).NameKey, "c");
    VersionData again;
    ASSERT_TRUE(again.Read(data.Print()));
    EXPECT_EQ(again, data);
    EXPECT_FALSE(again.Read("<VersionData"));
    // `Read` clears the object before parsing, so nothing of the earlier content may remain.
    EXPECT_EQ(again, VersionData());
    EXPECT_EQ(TakeErrors().size(), 1u) << "should log the malformed file";
}

TEST_F(VersionDataTest, FindsChecksumInList) {
    EXPECT_EQ(FindChecksum("a.zip:11\r\nb.zip:22:x\nb.zip:33\n", "b.zip"), "22");
    EXPECT_EQ(FindChecksum("a.zip:11\n\nb.zip:22\n", "b.zip"), std::nullopt) << "should stop at an empty line";
    EXPECT_EQ(FindChecksum("nonsense\nb.zip:22\n", "b.zip"), std::nullopt);
    EXPECT_EQ(TakeErrors().size(), 1u) << "should log the malformed line";
}

TEST_F(VersionDataTest, ConvertsSizesForDisplay) {
    EXPECT_EQ(ByteToMb(int64_t(80.9 * 1048576)), 80);
    EXPECT_EQ(ByteToMb(81 << 20), 81);
    // 599,999 / 1,048,576 is about 0.572. Ten bytes would round to 0.00, but the result must be
    // 0.01.
    EXPECT_FLOAT_EQ(ByteToMb(599'999), 0.57f);
    EXPECT_FLOAT_EQ(ByteToMb(10), 0.01f);
}

}  // namespace Quillory
