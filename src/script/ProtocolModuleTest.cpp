/*
 * Checks the script functions `pb.encode` and `pb.decode` against the C++ codec, which plays the
 * other side of the connection. Script code produces or takes the bytes, and the result is
 * compared with a message built in C++. Script variables without `local` outlive a call, so a test
 * can decode in one step and look at `m` in the next. Errors are compared like results, because
 * `Eval` returns a script error as text.
 */
#include "core/lua/ScriptTest.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/Lobby.h"

namespace Quillory {

using namespace PbProtocol;
using ProtocolModuleTest = ScriptTest;

TEST_F(ProtocolModuleTest, ScriptsWriteWhatPeersRead) {
    Start(
        "function Body() return require('pb').encode('C2LobbyLoginReq', {playerId = 1234567890123, session = 'abc', "
        "loginType = -2, clientInfo = {osName = 'Linux'}}) end");
    C2LobbyLoginReq expected;
    // This ID needs 41 bits, so the test fails if the number is cut to 32 bits on its way out of
    // the script.
    expected.playerId = 1234567890123;
    expected.session = "abc";
    expected.loginType = -2;
    expected.clientInfo.Make().osName = "Linux";
    // Compares whole messages, so a field that the script left out must decode to the value it has
    // in a new `C2LobbyLoginReq`.
    EXPECT_EQ(Decode<C2LobbyLoginReq>(lua->InvokeLuaFunction<std::string>("Body")), expected);
}

TEST_F(ProtocolModuleTest, ScriptsReadWhatPeersWrite) {
    Lobby2CLoginRes message;
    message.result = 7;
    // 2^62 lies far above 2^53, the limit up to which a double can hold every integer.
    message.playerId = int64_t(1) << 62;
    message.teamInfo.Make().teamerDatas.Add().playerId = 5;
    Start("function Take(bytes) m = pb.decode('Lobby2CLoginRes', bytes) end");
    lua->CallFunction("Take", Encode(message));
    // Scripts receive a 64-bit integer as a string of 8 bytes, which `Util` can print.
    ExpectValues({{"m.result", "7"},
                  {"Util.Fixed64StringToString(m.playerId)", "4611686018427387904"},
                  {"#m.teamInfo.teamerDatas", "1"},
                  {"Util.Fixed64StringToString(m.teamInfo.teamerDatas[1].playerId)", "5"}});
    // Missing fields are 0, an empty text or, for a nested message, nil.
    ExpectValues({{"m.serverId", "0"}, {"m.accountId", ""}, {"m.unionInfo", "nil"}});

    // Encoding, decoding and encoding again returns the same bytes.
    Eval("bytes = pb.encode('Lobby2CLoginRes', m)");
    // `m.playerId` goes in as a string of 8 bytes here, while the first test passes a number.
    // `pb.encode` has to accept both.
    EXPECT_EQ(Eval("return bytes == pb.encode('Lobby2CLoginRes', pb.decode('Lobby2CLoginRes', bytes))"), "true");
}

TEST_F(ProtocolModuleTest, EncodesClientInfoObject) {
    Start(
        "info = ClientInfo.New() info.deviceVersion = '7' info.isBreak = true info.app_id = 3 info.age = 20 "
        "info.o7_udid = 'u' function Body() return pb.encode('C2LobbyLoginReq', {clientInfo = info}) end");
    const ClientInfo expected{.deviceVersion = "7", .isBreak = true, .app_id = 3, .age = 20, .o7_udid = "u"};
    EXPECT_EQ(*Decode<C2LobbyLoginReq>(lua->InvokeLuaFunction<std::string>("Body")).clientInfo, expected);
    EXPECT_EQ(Eval("return info:ToString()"), ToText(expected));
    // The object can replace the nested table above, but not the table of an `AddItemData`. The
    // error names its class.
    EXPECT_EQ(Eval("pb.encode('AddItemData', info)"), "Eval:1: pb.encode: table expected, got ClientInfo");
}

TEST_F(ProtocolModuleTest, InvalidInputRaisesScriptError) {
    const std::pair<const char*, const char*> cases[] = {
        {"local b = pb.encode('NoSuchMessage', {})", "pb.encode: there is no message NoSuchMessage"},
        {"local b = pb.encode('AddItemData', 5)", "pb.encode: table expected, got number"},
        {"local b = pb.encode('AddItemData', {item = 5})", "pb.encode: AddItemData has no field \"item\""},
        {"local b = pb.encode('C2LobbyLoginReq', {clientInfo = {osName = {}}})",
         "pb.encode: C2LobbyLoginReq.clientInfo: ClientInfo.osName: string expected, got table"},
        {"local m = pb.decode('AddItemData', '\\8')", "pb.decode: "}};
    // An error in a nested message is preceded by the outer field, as in
    // `C2LobbyLoginReq.clientInfo: ClientInfo.osName`. Only the start is compared, since the last
    // case leaves the rest of the text open.
    for (const auto& [code, message] : cases) {
        EXPECT_THAT(Eval(code), ::testing::StartsWith("Eval:1: " + std::string(message)));
    }
}

}  // namespace Quillory
