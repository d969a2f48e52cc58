#include "services/crosspromotion/BrowserWebView.h"

#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Hash.h"
#include "engine/data/JsonRecord.h"
#include "engine/device/Links.h"

namespace Tessaly {

using namespace Engine;
using Verantis::Core::WebServer;

static const Verantis::Core::Offer<WebView, BrowserWebView> offerBrowserWebView;

namespace {

constexpr size_t TokenSize = 16;

// "https://example.org:8080" of any address there.
std::string OriginOf(const std::string& address) {
    const size_t host = address.find("://");
    return host == address.npos ? "" : address.substr(0, address.find_first_of("/?#", host + 3));
}

}  // namespace

BrowserWebView::BrowserWebView() {
    LookForBrowser();
    Application::Current().Updating.Connect(this, &BrowserWebView::HandOn);
}
BrowserWebView::~BrowserWebView() = default;

// Every page gets an address of its own, so an earlier one is no longer heard.
void BrowserWebView::Load(const std::string& address) {
    Hide();
    if (!server || origin != OriginOf(address)) {
        origin = OriginOf(address);
        server = std::make_unique<WebServer>(
            std::vector<std::string>{"/"}, [this](const auto& request) { return Answer(request); }, origin);
        server->Run();
    }
    const std::string token = Hex(SecureBytes(TokenSize));
    {
        const std::lock_guard lock(mutex);
        path = "/" + token;
    }
    const std::string port = server->Address().substr(server->Address().rfind(':') + 1);
    OpenLink(address + "#game=" + port + "/" + token);
}

void BrowserWebView::Hide() {
    const std::lock_guard lock(mutex);
    path.clear();
    said.clear();
    calls.clear();
}

void BrowserWebView::Call(const std::string& function, const std::string& argument) {
    const std::lock_guard lock(mutex);
    if (!path.empty()) calls.emplace_back(function, argument);
}

std::string BrowserWebView::Answer(const WebServer::Request& request) {
    const std::lock_guard lock(mutex);
    if (path.empty() || request.RawUrl != path) return "null";
    if (!request.Body.empty()) said.push_back(request.Body);
    Json answer = Json::List();
    for (const auto& [function, argument] : std::exchange(calls, {})) answer.Append(Json::List({function, argument}));
    return answer.Compact();
}

void BrowserWebView::HandOn() {
    std::unique_lock lock(mutex);
    const std::vector<std::string> messages = std::exchange(said, {});
    lock.unlock();
    for (const std::string& message : messages) Received(message);
}

}  // namespace Tessaly
