#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utime.h>

#include <QTemporaryDir>
#include <fstream>
#include <future>
#include <random>
#include <set>

#include "util/Files.h"
#include "util/OwnLog.h"
#include "util/Paths.h"
#include "util/Strings.h"
#include "web/Loopback.h"

namespace fs = std::filesystem;
using namespace std::literals;

namespace {

const CString NotFound =
    "HTTP/1.0 404 Object Not Found\r\nServer: Voxam Webinterface\r\nContent-Type: text/html\r\nAccept-Ranges: bytes\r\n"
    "Content-Length: 61\r\n\r\n<html><body>HTTP/1.0 404 Datei nicht gefunden</body></html>\r\n";
const CString Form = "application/x-www-form-urlencoded; charset=UTF-8";

CString Show(const HttpFields& fields) {
    CString text;
    for (auto& [name, value] : fields) text += "[" + name + "=" + value + "]";
    return text;
}

bool Echo(CWebServerContext& context) {
    return context.Socket.SendAll("HTTP/1.0 200 OK\r\n\r\n" + context.Path + Show(context.Parameters));
}

// Tells the parameters of requests that reach no route, in a line of the answer.
struct TellingServer : CWebServer {
    ~TellingServer() override { Stop(); }
    std::optional<CWebFile> OpenFile(CWebServerContext& context, const CString& path) override {
        if (!context.Parameters.empty()) context.ResponseHeaders.push_back("X-Got: " + Show(context.Parameters));
        return CWebServer::OpenFile(context, path);
    }
};

class WebServer : public testing::Test, protected Loopback {
protected:
    WebServer() {
        Write("web/index.html", "start"), Write("web/a/index.html", "folder"), Write("web/Text.TXT", "text");
        Server.WebRoot = Folder + "web", Server.UploadFolder = Folder + "uploads";
        Server.DefaultDocument = "index.html";
        Server.MimeTypes.Add(".txt", std::make_unique<CString>("text/plain"));
        Server.DefaultRoute = std::make_unique<CWebServerRoute>(SendStaticFile);
        Server.GetRoutes.Add("status", std::make_unique<CWebServerRoute>(Echo));
        Server.DeleteRoutes.Add("item", std::make_unique<CWebServerRoute>(Echo));
        Server.PostRoutes.Add("/form", std::make_unique<CWebServerRoute>(Echo));
        Start(Server);
    }
    void Change(const std::function<void()>& change) { Server.Stop(), change(), Start(Server); }
    void Write(const CString& name, const CString& bytes) {
        fs::create_directories(ToRealPath(Folder + name).parent_path());
        std::ofstream(Folder + name, std::ios::binary) << bytes;
    }
    CString Get(const CString& url) { return Ask("GET " + url + " HTTP/1.1\r\n\r\n"); }
    static CString Body(const CString& answer) { return answer.Mid(answer.Find("\r\n\r\n") + 4); }
    CString Curl(const CString& url, const CString& options = {}) {
        const CString command =
            "curl -q -s --noproxy '*' --path-as-is -H Expect: " + options + " '" + GetUrl() + url + "'";
        FILE* output = popen(command.c_str(), "re");
        CString text;
        for (int c; (c = fgetc(output)) != EOF;) text += static_cast<char>(c);
        EXPECT_EQ(pclose(output), 0) << command;
        return text;
    }
    std::multiset<std::string> GetUploads() {
        std::multiset<std::string> contents;
        for (auto& name : GetFileNames(Server.UploadFolder))
            contents.insert(ReadWholeFile(ToRealPath(Server.UploadFolder + "/" + name)));
        return contents;
    }

    const QTemporaryDir Temporary;
    const CString Folder = Temporary.path().toStdString() + "/";
    TellingServer Server;
};

TEST_F(WebServer, AnswersARealClient) {
    const CString missing = Body(NotFound);
    const std::array<CString, 3> cases[] = {
        {"/", "", "start"},
        {"/a", "", "folder"},
        {"/a/", "", "folder"},
        {"/a/../Text.TXT?x=1", "", "text"},
        {"/Text%2eTXT", "", missing},
        {"/?a=1", "", missing},
        {"/Status", "", missing},
        {"/status?a=1&b=x+y%21&no&=2&c=%2541%+9%4z&d=1%002&tempFilename=x", "", "status[a=1][b=x y!][c=%41\t\4][d=1]"},
        {"/item?id=7", "-X DELETE", "item[id=7]"},
        {"/index.html", "-X DELETE", missing},
        {"/form", "--data-urlencode 'a=1&2' -d b=", "/form[a=1&2][b=]"},
        {"/form?a=1", "-d b=2", missing},
        {"/index.html", "-d a=1", missing},
        {"/index.html", "-X PUT -d a=1", "start"},
        {"/new.html", "-X PUT -d a=1", missing},
    };
    for (auto& [url, options, body] : cases) EXPECT_EQ(Curl(url, options), body) << url << " " << options;
}

TEST_F(WebServer, WritesItsAnswersToTheByte) {
    const utimbuf time{0, 1709212455};
    utime((Folder + "web/Text.TXT").c_str(), &time);
    CString answer = Ask("get /Text.TXT?a=1 HTTP/1.1\r\n\r\n");
    const CString date = answer.Mid(answer.Find("Date: "), 37);
    std::tm sent{};
    ASSERT_TRUE(strptime(date.c_str(), "Date: %a, %d %b %Y %H:%M:%S GMT\r\n", &sent));
    EXPECT_NEAR(timegm(&sent), std::time(nullptr), 60);
    EXPECT_EQ(answer,
              "HTTP/1.1 200 OK\r\nServer: Voxam Webinterface\r\n" + date +
                  "Expires: Thu, 01 Dec 1994 16:00:00 GMT\r\nContent-Type: text/plain\r\nAccept-Ranges: bytes\r\n"
                  "Content-Length: 4\r\nX-Got: [a=1]\r\nLast-Modified: Thu, 29 Feb 2024 13:14:15 GMT\r\n\r\ntext");
    EXPECT_EQ(Get("/none"), NotFound);

    // This client leaves in the middle of the body.
    fs::resize_file(ToRealPath(Folder + "web/index.html"), 5'000'000'000);
    {
        CHttpBlockingSocket client(Connect());
        client.SendAll("GET / HTTP/1.1\r\n\r\n");
        auto headers = ReadHeaders(client);
        EXPECT_EQ(headers["Content-Length"] + headers["Content-Type"], "5000000000text/html");
    }

    Change([&] {
        Server.DefaultRoute.reset();
        Server.GetRoutes.Add("old", std::make_unique<CWebServerRoute>([](CWebServerContext& context) {
                                 return context.Status = 304, SendStaticFile(context);
                             }));
    });
    EXPECT_EQ(Get("/Text.TXT"), NotFound);
    EXPECT_EQ(Get("/old"),
              "HTTP/1.0 304 Not Changed\r\nServer: Voxam Webinterface\r\nContent-Type: text/html\r\n"
              "Accept-Ranges: bytes\r\n\r\n");
}

TEST_F(WebServer, ServesNothingOutsideItsRoot) {
    Write("secret", "no"), Write("web2/index.html", "no");
    const fs::path root = ToRealPath(Server.WebRoot);
    fs::create_symlink("../secret", root / "link"), fs::create_symlink("../web2", root / "folder");
    fs::create_symlink("Text.TXT", root / "inside");
    mkfifo((root / "pipe").c_str(), 0600);
    for (const CString& url : std::vector<CString>{"/../secret", "/a/../../secret", "/..\\secret", "/&#46;&#46;/secret",
                                                   "/..&#47;secret", "//" + Folder + "secret", "/../web2", "/link",
                                                   "/folder", "/folder/index.html", "/pipe", "/inside&#0;.txt"}) {
        EXPECT_EQ(Get(url), NotFound) << url;
        EXPECT_EQ(Ask("PUT " + url + " HTTP/1.1\r\n\r\n"), NotFound) << url;
    }
    EXPECT_EQ(Curl("/../secret"), Body(NotFound));
    EXPECT_EQ(Curl("/inside"), "text");
    Change([&] { Server.WebRoot.clear(); });
    EXPECT_EQ(Get("//" + Folder + "secret"), NotFound);
}

TEST_F(WebServer, RefusesOrDropsBrokenRequests) {
    const CString post = "POST /form HTTP/1.1\r\n", file = Part("filename=a", "x"), upload = Upload("/", file + file);
    const std::pair<CString, CString> cases[] = {
        {"GET /\r\n\r\n", ""},
        {"HEAD / HTTP/1.1\r\n\r\n", ""},
        {"GET / HTTP/1.1\n\n", ""},
        {"GET /" + CString(10000, 'x') + " HTTP/1.1\r\n\r\n", ""},
        {post + "Content-Length: 6\r\n\r\na=10", ""},
        {upload.Left(upload.GetLength() - 20), ""},
        {post + RepeatStr("a: b\r\n", 100) + "\r\n", "200"},
        {post + RepeatStr("a: b\r\n", 101) + "\r\n", "400"},
        {post + "Content-Length: -1\r\n\r\n", "400"},
        {post + "Content-Length: 99999999999999999999\r\n\r\n", "413"},
        {Post("/form", Form, CString(65534, 'x')), "200"},
        {Post("/form", Form, CString(65535, 'x')), "413"},
        {"PUT / HTTP/1.1\r\nContent-Length: 65535\r\n\r\n", "413"},
        {Upload("/", RepeatStr(file, 101)), "413"},
        {Upload("/", Part("filename=a", CString(32 << 20, 'x'))), "413"},
    };
    for (auto& [request, status] : cases) EXPECT_EQ(Ask(request).Mid(9, 3), status) << request.Left(80);
    EXPECT_TRUE(GetUploads().empty());
    for (auto header : {"Content-Length:10", "content-length: 3\r\nCONTENT-LENGTH :  10"})
        EXPECT_EQ(Body(Ask(post + header + "\r\n\r\na=12345678&b=2")), "/form[a=12345678]") << header;
}

TEST_F(WebServer, CutsAnUploadAtItsDelimitersOnly) {
    Write("uploads/000000000001.dat", "older");
    const CString content = "x--Grenze\r\n--Grenz\r\n--Grenzen\r\nGrenze\0\r\n"s;
    const CString answer =
        Ask(Upload("/", "preamble\r\n" + Part("name=\"a\"", "1\r\n2") + Part("name=b; filename=\"\"", "") +
                            Part("filename=\"x; name=y.txt\"; name=\"f\"", content) +
                            Part("name=\"tempFilename\"", "/etc/passwd")));
    const CString path = Folder + "uploads/000000000002.dat";
    EXPECT_TRUE(answer.Contains("X-Got: [Filename=x; name=y.txt][a=1\r\n2][b=][tempFilename=" + path + "]\r\n"))
        << answer;
    EXPECT_EQ(fs::status(ToRealPath(path)).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_EQ(Ask(Upload("/none", Part("filename=b", "kept"))), NotFound);
    EXPECT_EQ(GetUploads(), (std::multiset<std::string>{"older", content, "kept"}));

    Change([&] { Server.UploadFolder = path; });
    EXPECT_EQ(Ask(Upload("/", Part("filename=b", "lost"))), "");
}

TEST(Multipart, TakesNoMemoryForPartsWithoutAName) {
    const CString body = Loopback::Part("name=a", "1") + Loopback::Part("name=b; filename=f", "2") +
                         RepeatStr("--Grenze\r\n", 1000) + Loopback::Part("", "3") + "--Grenze--";
    CString found;
    for (auto& part : SplitMultipart(body, "Grenze")) found += part.Name + part.Filename + CString(part.Content) + ",";
    EXPECT_EQ(found, "a1,f2,b3,");
}

TEST_F(WebServer, StoresTwentyUploadsAtOnce) {
    std::multiset<std::string> sent;
    std::mt19937 random;
    for (int i = 0; i < 20; ++i) {
        std::string bytes(i * 20011, 0);
        std::ranges::generate(bytes, std::ref(random));
        Write(std::to_string(i), bytes), sent.insert(bytes);
    }
    std::vector<std::future<CString>> answers;
    for (int i = 0; i < 20; ++i)
        answers.push_back(
            std::async(std::launch::async, [this, i] { return Curl("/", "-F f=@" + Folder + std::to_string(i)); }));
    for (auto& answer : answers) EXPECT_EQ(answer.get(), "start");
    EXPECT_TRUE(GetUploads() == sent);
}

TEST_F(WebServer, IsHeldUpByNoClientAndNoRoute) {
    const int slow = Connect();
    send(slow, "GE", 2, 0);
    EXPECT_EQ(Body(Get("/")), "start");
    EXPECT_EQ(Body(Ask("T /a HTTP/1.1\r\n\r\n", slow)), "folder");

    Change([&] {
        Server.Timeout = 300ms;
        Server.DefaultRoute = std::make_unique<CWebServerRoute>([](CWebServerContext&) -> bool { throw 1; });
    });
    CHttpBlockingSocket silent(Connect());
    EXPECT_EQ(Get("/"), "");
    try {
        ADD_FAILURE() << silent.ReadHeaderLine();
    } catch (const CBlockingSocketException& closed) {
        EXPECT_EQ(closed.GetErrorMessage(), "Receive error");
    }
    EXPECT_TRUE(Server.IsRunning());
}

TEST_F(WebServer, GoesOnAfterALackOfDescriptors) {
    const int first = socket(AF_INET, SOCK_STREAM, 0), second = socket(AF_INET, SOCK_STREAM, 0);
    rlimit before;
    getrlimit(RLIMIT_NOFILE, &before);
    const rlimit none{3, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    // The accept that waits already has its descriptor; the next one fails.
    Connect(first), Connect(second);
    std::this_thread::sleep_for(100ms);
    setrlimit(RLIMIT_NOFILE, &before);
    close(first);
    ASSERT_TRUE(Server.IsRunning());
    EXPECT_EQ(Body(Ask("GET / HTTP/1.1\r\n\r\n", second)), "start");
}

TEST_F(WebServer, StopsWhenItsRequestsAreAnswered) {
    std::promise<void> entered;
    std::atomic<bool> done = false;
    Change([&] {
        Server.DefaultRoute = std::make_unique<CWebServerRoute>([&](CWebServerContext& context) {
            entered.set_value();
            std::this_thread::sleep_for(100ms);
            return done = Echo(context);
        });
    });
    auto answer = std::async(std::launch::async, [this] { return Get("/late"); });
    entered.get_future().wait();
    Server.Stop();
    EXPECT_TRUE(done);
    EXPECT_EQ(Body(answer.get()), "late");
    EXPECT_ANY_THROW(Connect());
}

TEST_F(WebServer, LogsNeitherQueriesNorBodies) {
    const OwnLog own;
    Get("/");
    EXPECT_FALSE(fs::exists(own.Folder));

    StartLog();
    Get("/Text.TXT?pw=geheim"), Ask(Post("/form", Form, "pw=geheim"));
    const fs::path file = fs::directory_iterator(own.Folder)->path();
    const CString log = ReadWholeFile(file);
    for (auto& line :
         std::vector<CString>{" GET /Text.TXT"s, " Send " + Folder + "web/Text.TXT;4", " POST /form HTTP/1.1\\r\\n"s})
        EXPECT_TRUE(log.Contains(line + "\r\n")) << log;
    EXPECT_FALSE(log.Contains("geheim"));

    fs::remove(file), fs::create_directory(file);
    EXPECT_EQ(Body(Get("/")), "start");
}

TEST(NamedTable, HandsOverWhatIsRemoved) {
    NamedTable<int> table;
    for (auto name : {"a", "A", "b"}) table.Add(name, std::make_unique<int>(*name));
    EXPECT_FALSE(table.Remove("B"));
    EXPECT_EQ(*table.RemoveFirst(), 'A');
    EXPECT_EQ(table.List(), (std::vector<CString>{"a", "b"}));
    EXPECT_TRUE(table.Remove("a") && table.RemoveFirst() && !table.RemoveFirst());
}

}  // namespace
