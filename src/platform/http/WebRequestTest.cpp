#include "platform/http/WebRequest.h"

#include <filesystem>

#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"
#include "platform/http/WWWRequest.h"
#include "platform/http/testing/TestWebServer.h"

namespace Quillory {

class Runner final : public Component {};

class WebRequestTest : public GameTest {
protected:
    std::shared_ptr<WebRequest> Finish(std::shared_ptr<WebRequest> request) {
        WebRequest::Send(request);
        EXPECT_TRUE(RunUntil([&] { return request->Done(); }));
        TakeWarnings();
        return request;
    }

    TestWebServer server;
};

TEST_F(WebRequestTest, ReportsHowRequestEnded) {
    server.Put("file", "hello");
    const auto whole = Finish(std::make_shared<WebRequest>(server.Url() + "file"));
    ASSERT_TRUE(whole->Succeeded());
    EXPECT_EQ(whole->Response()->body, "hello");
    EXPECT_EQ(whole->Response()->ContentLength(), 5);
    EXPECT_EQ(whole->Progress(), 1);

    // A response with an error status is still a response.
    const auto missing = Finish(std::make_shared<WebRequest>(server.Url() + "none"));
    EXPECT_EQ(missing->State(), WebRequestState::Finished);
    EXPECT_FALSE(missing->Succeeded());
    EXPECT_EQ(missing->Response()->statusCode, 404);
}

TEST_F(WebRequestTest, ReportsLostAndRefusedConnections) {
    server.Put("file", "hello");
    server.closeAfter = 2;
    EXPECT_EQ(Finish(std::make_shared<WebRequest>(server.Url() + "file"))->State(), WebRequestState::Error);

    const auto refused = Finish(std::make_shared<WebRequest>("http://127.0.0.1:1/"));
    EXPECT_EQ(refused->State(), WebRequestState::Error);
    EXPECT_EQ(refused->Response(), nullptr);
    EXPECT_FALSE(refused->Exception().empty());
}

TEST_F(WebRequestTest, RejectsUnsupportedProtocol) {
    EXPECT_EQ(Finish(std::make_shared<WebRequest>("file:///etc/hostname"))->State(), WebRequestState::Error);
}

TEST_F(WebRequestTest, TimesOutWithoutAnswer) {
    server.silent = true;
    const auto request = std::make_shared<WebRequest>(server.Url() + "file");
    request->timeout = 0.05;
    EXPECT_EQ(Finish(request)->State(), WebRequestState::TimedOut);
}

TEST_F(WebRequestTest, FailingListenerDoesNotBlockOtherRequests) {
    const std::string path = Folders::PersistentData() + "/file";
    Files::Write(path, "text");
    std::vector<std::shared_ptr<WebRequest>> requests;
    for (int i = 0; i < 3; ++i) {
        requests.push_back(WebRequest::Send(WebRequest::OfFile(path)));
        requests.back()->onDone = [](WebRequest&) { throw Error("broken listener"); };
    }
    RunFrames(3);
    for (const auto& request : requests) EXPECT_TRUE(request->Succeeded());
    EXPECT_EQ(TakeErrors().size(), 3u);
}

TEST_F(WebRequestTest, LongFrameCausesNoTimeout) {
    server.Put("file", "hello");
    const auto request = std::make_shared<WebRequest>(server.Url() + "file");
    request->timeout = 0.6;
    WebRequest::Send(request);
    RunFrames(1);
    // Really sleep, because request timeouts don't use the test's fake clock.
    ::usleep(650'000);
    EXPECT_TRUE(RunUntil([&] { return request->Done(); }));
    EXPECT_TRUE(request->Succeeded()) << request->Exception();
}

TEST_F(WebRequestTest, RejectsUnknownCertificate) {
    // Create a certificate that no authority has signed, in a file together with its key. `Files::Write` creates the
    // file's folder.
    const std::string pair = Folders::PersistentData() + "/pair.pem";
    Files::Write(pair, "");
    const std::string createCertificate =
        "openssl req -x509 -newkey rsa:2048 -nodes -subj /CN=127.0.0.1 -keyout " + pair + " -out " + pair + " 2>&1";
    // Start an HTTPS server with this certificate. It prints the port that it has chosen.
    const std::string startServer =
        "exec timeout 10 openssl s_server -www -naccept 1 -accept 127.0.0.1:0 -cert " + pair + " 2>&1";
    FILE* const service = ::popen((createCertificate + " && " + startServer).c_str(), "r");
    int port = 0;
    for (char line[200]; port == 0 && std::fgets(line, sizeof line, service);) {
        std::sscanf(line, "ACCEPT 127.0.0.1:%d", &port);
    }
    const auto request = Finish(std::make_shared<WebRequest>("https://127.0.0.1:" + std::to_string(port)));
    ::pclose(service);
    EXPECT_EQ(request->State(), WebRequestState::Error);
    EXPECT_THAT(request->Exception(), ::testing::HasSubstr("certificate"));
}

TEST_F(WebRequestTest, StreamsBodyInFragments) {
    std::string body(200'000, 'a');
    for (size_t i = 0; i < body.size(); ++i) body[i] = static_cast<char>(i * 31 >> 3);
    server.Put("large", body);

    // Request everything from the 1000th byte on. The status of such a response is 206.
    std::string received;
    const auto request = std::make_shared<WebRequest>(server.Url() + "large");
    request->headers["Range"] = "bytes=1000-";
    request->onFragment = [&](const WebResponse& response, std::string_view piece) {
        EXPECT_EQ(response.statusCode, 206);
        EXPECT_LE(piece.size(), WebRequest::kFragmentSize);
        received += piece;
        return true;
    };
    EXPECT_TRUE(Finish(request)->Succeeded());
    EXPECT_TRUE(received == body.substr(1000));
}

TEST_F(WebRequestTest, ListenerCanEndDownload) {
    server.Put("large", std::string(200'000, 'a'));
    const auto request = std::make_shared<WebRequest>(server.Url() + "large");
    request->onFragment = [](const WebResponse&, std::string_view) { return false; };
    EXPECT_EQ(Finish(request)->State(), WebRequestState::Aborted);
}

TEST_F(WebRequestTest, ReadsLocalFiles) {
    const std::string path = Folders::PersistentData() + "/a file%20.txt";
    Files::Write(path, "text");
    EXPECT_EQ(Finish(WebRequest::OfFile(path))->Response()->body, "text");
    EXPECT_EQ(Finish(WebRequest::OfFile(std::filesystem::relative(path)))->Response()->body, "text");
    EXPECT_FALSE(Finish(WebRequest::OfFile(path + "x"))->Succeeded());

    // Only `OfFile` reads files. Other requests need an address that starts with "http://" or "https://".
    server.Put("file", "hello");
    for (const std::string& address : {path, "file:" + path, server.Url().substr(7) + "file"}) {
        EXPECT_EQ(Finish(std::make_shared<WebRequest>(address))->State(), WebRequestState::Error) << address;
    }
}

TEST_F(WebRequestTest, WWWRequestReportsTextOrError) {
    server.Put("file", "hello");
    std::vector<std::string> texts, errors;
    auto& runner = SceneObject::Create("Runner").AddComponent<Runner>();
    for (const std::string& url :
         {server.Url() + "file", server.Url() + "none", std::string("http://127.0.0.1:1/"), std::string()}) {
        const RoutineHandle routine =
            runner.StartCoroutine(WWWRequest([&](const std::string& text) { texts.push_back(text); },
                                             [&](const std::string& text) { errors.push_back(text); }, url));
        EXPECT_TRUE(RunUntil([&] { return !routine.Running(); }));
    }
    EXPECT_THAT(texts, ::testing::ElementsAre("hello"));
    EXPECT_THAT(errors,
                ::testing::ElementsAre("request error !!,path:" + server.Url() + "none,  State:Finished",
                                       "request error !!,path:http://127.0.0.1:1/", "request error !!, path = "));
}

}  // namespace Quillory
