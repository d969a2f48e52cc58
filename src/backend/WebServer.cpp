/*
 * Runs a small HTTP server on the loopback address and passes matching requests to a responder.
 * The constructor checks its arguments, sets up the handlers and takes a port, so the address is
 * known before Run() starts the thread that listens. Stop() ends that thread, and the destructor
 * calls it.
 */
#include "backend/WebServer.h"

#include <httplib.h>

#include <algorithm>
#include <stdexcept>
#include <thread>

#include "core/Logger.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

namespace {

std::string EscapeHtml(std::string text) {
    // The ampersand has to come first: after the others it would turn "&lt;" into "&amp;lt;".
    for (const auto& [letter, escaped] : {std::pair{"&", "&amp;"}, {"<", "&lt;"}, {">", "&gt;"}, {"\"", "&quot;"}}) {
        text = Replace(text, letter, escaped);
    }
    return text;
}

}  // namespace

// Keeps the HTTP library out of the header.
struct WebServer::Listener {
    httplib::Server http;
    std::string address;
    std::thread thread;
};

WebServer::WebServer(std::vector<std::string> prefixes, Responder method, const std::string& origin)
    : listener(std::make_unique<Listener>()) {
    if (prefixes.empty()) throw std::invalid_argument("prefixes");
    if (!method) throw std::invalid_argument("method");
    // The handler owns its prefixes, responder and origin, because it runs long after the
    // constructor has returned. The responder may run on several threads at once, so what it
    // shares needs a lock.
    const auto answer = [prefixes = std::move(prefixes), method = std::move(method), origin](
                            const httplib::Request& request, httplib::Response& response) {
        const auto begins = [&](const std::string& prefix) { return request.path.starts_with(prefix); };
        // A request without the header gives an empty text here, so it is refused too once an
        // origin is set.
        if (!origin.empty() && request.get_header_value("Origin") != origin) {
            response.status = 403;
            return;
        }
        // Set before the prefixes are tested, so that a page of that origin can read the 404 as
        // well.
        if (!origin.empty()) response.set_header("Access-Control-Allow-Origin", origin);
        if (std::ranges::none_of(prefixes, begins)) {
            response.status = 404;
            return;
        }
        // The target still has its query, unlike the path that the prefixes are compared with.
        const std::string page = method({request.target, {request.params.begin(), request.params.end()}, request.body});
        // The first character decides: a page that begins with a space would go out as JSON.
        response.set_content(page, page.starts_with("<") ? "text/html" : "application/json");
    };
    listener->http.Get(".*", answer);
    listener->http.Post(".*", answer);
    listener->http.set_keep_alive_max_count(1);
    listener->http.set_keep_alive_timeout(1);  // Browsers open connections ahead, which would hold up the end.
    const int port = listener->http.bind_to_any_port("127.0.0.1");
    if (port < 0) throw std::runtime_error("there is no free port");
    listener->address = "http://127.0.0.1:" + std::to_string(port);
}

WebServer::~WebServer() { Stop(); }

const std::string& WebServer::Address() const { return listener->address; }

// Returns once the server listens, so a request may follow at once. A second call does nothing
// while the thread is there.
void WebServer::Run() {
    if (listener->thread.joinable()) return;
    listener->thread = std::thread([this] { listener->http.listen_after_bind(); });
    while (!listener->http.is_running()) std::this_thread::yield();
    Logger::Log("Webserver running at " + listener->address);
}

void WebServer::Stop() {
    // First the stop, then the join, which would otherwise wait forever. Don't call this from a
    // responder: the server waits for its running handlers, so it would wait for itself.
    listener->http.stop();
    if (listener->thread.joinable()) listener->thread.join();
}

std::string WebServer::SendResponse(const Request& request) {
    std::string text = request.RawUrl;
    // Names and values come from the request, so the text is escaped as a whole after it is put
    // together.
    for (const auto& [name, value] : request.Query) text += name + ": " + value;
    return "<HTML><BODY>My web page.<br>" + EscapeHtml(text) + "</BODY></HTML>";
}

}  // namespace Verantis::Core
