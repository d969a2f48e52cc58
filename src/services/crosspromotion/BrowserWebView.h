#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "backend/WebServer.h"
#include "engine/base/Object.h"
#include "engine/device/WebView.h"

namespace Tessaly {

// The web view of desktops: the page opens in the player's browser and reaches the game at an address that nobody else
// knows, which stands behind the "#" of its own: "#game=40123/0f3a…". It posts what it says there, or nothing, and gets
// a list of the calls that have come up: [["function", "argument"], …], or null when the game no longer listens.
class BrowserWebView : public Engine::Object, public Engine::WebView {
public:
    BrowserWebView();
    ~BrowserWebView() override;

    void Load(const std::string& address) override;
    void Hide() override;
    bool CoversTheGame() const override { return false; }
    void Call(const std::string& function, const std::string& argument) override;

private:
    std::string Answer(const Verantis::Core::WebServer::Request& request);
    void HandOn();

    std::mutex mutex;  // Guards what stands above the server, which answers on threads of its own.
    std::string path;  // Empty: no page is heard.
    std::vector<std::string> said;
    std::vector<std::pair<std::string, std::string>> calls;
    std::string origin;
    std::unique_ptr<Verantis::Core::WebServer> server;
};

}  // namespace Tessaly
