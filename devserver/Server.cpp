/*
 * Runs an HTTP server on this machine around one Endpoint and its World. A call takes its planned
 * fault, is answered under the mutex, is saved to disk and only then delivered, perhaps late, cut
 * or garbled as the fault demands. Forms go the same way, files are read straight from the content
 * folder, and addresses below /control/ let tools plan faults, move the clock or change the world.
 * Requests have a thread each and share the World, so whatever touches it holds the mutex, while
 * the slow writing happens outside of it. The constructor returns once the server is running; the
 * destructor ends delays, waits for requests and saves.
 */
#include "devserver/Server.h"

#include <httplib.h>

#include <algorithm>
#include <condition_variable>
#include <future>
#include <iostream>
#include <mutex>
#include <sstream>
#include <thread>

#include "devserver/Endpoint.h"
#include "devserver/Folders.h"
#include "devserver/events/MiniEvents.h"
#include "engine/data/DateTime.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"
#include "engine/data/Text.h"

namespace fs = std::filesystem;

using Engine::DateTime;

namespace DevServer {

namespace {

// 16 MiB, or 16777216 bytes.
constexpr size_t MaxRequestSize = 16 << 20;

// "a=1; PHPSESSID=x9" gives "x9" for PHPSESSID. The equals sign belongs to the comparison, or a
// longer name with the same beginning would match. Empty when there is no such cookie.
std::string FindCookie(const std::string& cookies, const std::string& name) {
    std::istringstream parts(cookies);
    for (std::string part; std::getline(parts, part, ';');) {
        part.erase(0, part.find_first_not_of(' '));
        if (part.starts_with(name + "=")) return part.substr(name.size() + 1);
    }
    return "";
}

// Begins an answer of the full size and ends the connection after `sent` bytes of it.
void BreakOff(httplib::Response& response, const std::string& body, size_t sent) {
    // At least one byte is promised, because an answer of length 0 would be complete and nothing
    // would look broken. The body is captured by value, as the library asks for it after the
    // handler has returned.
    response.set_content_provider(std::max<size_t>(body.size(), 1), "application/octet-stream",
                                  [body, sent](size_t offset, size_t, httplib::DataSink& sink) {
                                      // With a body of 10 bytes and 5 to send, the client is told
                                      // 10 and receives 5; the false that follows makes the
                                      // library give up the connection.
                                      if (offset < sent) return sink.write(body.data() + offset, sent - offset);
                                      return false;
                                  });
}

const char* ContentType(const fs::path& file) {
    static const std::map<std::string, const char*> types = {
        {".xml", "text/xml"},  {".txt", "text/plain"}, {".png", "image/png"},  {".jpg", "image/jpeg"},
        {".ogg", "audio/ogg"}, {".wav", "audio/wav"},  {".html", "text/html"}, {".json", "application/json"}};
    // The extension must match exactly, capitals included; anything else is sent as plain bytes.
    const auto found = types.find(file.extension().string());
    return found == types.end() ? "application/octet-stream" : found->second;
}

// A thread for each request, so that slow ones hold up nobody.
class Threads : public httplib::TaskQueue {
public:
    void enqueue(std::function<void()> request) override {
        // Clears away finished requests, so that the list does not grow for as long as the server
        // runs. Those still running must stay: the destructor of a future from std::async waits
        // for its thread and would hold up the newcomer.
        std::erase_if(running, [](const std::future<void>& each) {
            return each.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        });
        try {
            running.push_back(std::async(std::launch::async, request));
        } catch (const std::system_error&) {
            // Runs on the thread that hands out the requests, so others wait until it is done, but
            // none is lost.
            request();  // There are too many threads already.
        }
    }
    void shutdown() override { running.clear(); }  // Waits for them.

private:
    std::vector<std::future<void>> running;
};

// The library lets five wait at the door, and whoever finds no room comes again after a second.
struct Door : httplib::Server {
    // The socket exists only after binding, so Listen calls this once it has a port.
    void LetManyWait() { ::listen(svr_sock_, SOMAXCONN); }
};

// The clock stays where it is moved to, so a slip must not move it out of all calendars.
int64_t ReadSeconds(const std::string& text) {
    constexpr int64_t Century = 100 * 365 * Engine::SecondsOfDay;
    const std::optional<int64_t> seconds = Engine::ParseWhole(text);
    if (!seconds || *seconds < -Century || *seconds > Century) {
        // Being a logic_error, this reaches whoever sent the order as status 400 by way of
        // Control.
        throw std::invalid_argument("seconds is a whole number, and a century the most");
    }
    return *seconds;
}

// A parameter given several times keeps a single value.
std::map<std::string, std::string> Fields(const httplib::Request& request) {
    return {request.params.begin(), request.params.end()};
}

}  // namespace

// Holds the two locks of the server. Where both are needed, saving is taken before mutex; the
// other order could leave two threads waiting for each other. So Save must not be called by anyone
// who holds mutex.
struct Server::Implementation {
    explicit Implementation(const ServerOptions& options)
        : endpoint({options.State, options.Content, DataFolder(), TextsFolder()}), content(options.Content) {
        // A misspelt park fails here at the start, not when the first player needs it.
        if (!options.Park.empty() && !fs::exists(DataFolder() / "parks" / (options.Park + ".json"))) {
            throw std::invalid_argument("devserver: there is no park \"" + options.Park + "\"");
        }
        endpoint.World.Park = options.Park;
        endpoint.World.Tutorial = options.Tutorial;
        endpoint.World.TimeOffset = Whole(endpoint.World.GetShared("world").Read(), "time_offset");
        // The option names the whole offset, while AdvanceTime adds to the present one: with 3600
        // stored and 7200 wanted it moves by 3600. An option of 0 keeps what is stored.
        if (options.TimeOffset != 0) AdvanceTime(options.TimeOffset - endpoint.World.TimeOffset);
        endpoint.World.HasCalendar = options.HasCalendar;
        Answers::AddAll(endpoint.Calls);
        AddAddresses();
        // Comes last, because from here on requests arrive on other threads and need a finished
        // World and all addresses.
        Listen(options);
    }
    // The order counts. Setting ending first releases the requests that sit in Wait, since the
    // listener finishes only after the running requests have. Saving comes after the join, when no
    // request can change anything any more.
    ~Implementation() {
        {
            const std::lock_guard lock(mutex);
            ending = true;
        }
        endingSoon.notify_all();
        http.stop();
        listener.join();
        Save();
    }
    // The listener and the handlers keep this pointer, so the object must stay where it is.
    Implementation(const Implementation&) = delete;
    Implementation& operator=(const Implementation&) = delete;

    void AddAddresses() {
        using httplib::Request, httplib::Response;
        http.Post("/jsonrpc.php",
                  [this](const Request& request, Response& response) { AnswerCall(request, response); });
        http.Get("/assets/(.+)", [this](const Request& request, Response& response) { ServeFile(request, response); });
        // One handler serves two patterns; which form is meant is found out later from the path.
        const auto answerForm = [this](const Request& request, Response& response) { AnswerForm(request, response); };
        http.Post("/(?:pay|attribution)/.+", answerForm);
        http.Get("/(?:(?:(?:api/)?crosspromo|attribution)/.*|pictures)", answerForm);
        // Orders come from people and tools, never from a page that happens to be open in the browser.
        http.set_pre_routing_handler([](const Request& request, Response& response) {
            // Browsers add Origin to what a page posts to another site, and all orders are posts.
            // Handled ends the request with 403 before any handler sees it.
            const bool isForeign = request.path.starts_with("/control/") && request.has_header("Origin");
            if (isForeign) response.status = 403;
            return isForeign ? httplib::Server::HandlerResponse::Handled : httplib::Server::HandlerResponse::Unhandled;
        });
        http.Post("/control/fault", [this](const Request& request, Response& response) {
            Control(response, [&] { faults.Add(Fault::Read(Fields(request))); });
        });
        http.Post("/control/clear",
                  [this](const Request&, Response& response) { Control(response, [&] { faults.Clear(); }); });
        http.Post("/control/time", [this](const Request& request, Response& response) {
            // The seconds are added to the present offset, and negative ones turn the clock back.
            Control(response, [&] { AdvanceTime(ReadSeconds(request.get_param_value("seconds"))); });
        });
        http.Post("/control/developer",
                  [this](const Request&, Response& response) { Control(response, [&] { Visit(MakeDevelopers); }); });
        http.Post("/control/event", [this](const Request& request, Response& response) {
            Control(response,
                    [&] { Visit([&](World& world) { StartMiniEvent(world, request.get_param_value("name")); }); });
        });
    }

    // The visitor runs while the mutex is held, so requests wait for it. Save is not called here;
    // the next answer that is saved, or the end of the server, takes care of that.
    void Visit(const std::function<void(World&)>& visitor) {
        const std::lock_guard lock(mutex);
        visitor(endpoint.World);
        endpoint.World.Keep();
    }

    // But for those who are deleted or banned.
    static void MakeDevelopers(World& world) {
        constexpr int DeveloperRole = 2;
        for (const int64_t player : world.Players()) {
            JsonObject& account = Object(world.GetPlayer(player).Change(), "account");
            // Only lower roles are raised: 0 becomes 2, while DeletedRole, which is 3, stays and
            // no deleted account comes back.
            if (Whole(account, "role") < DeveloperRole) account["role"] = DeveloperRole;
        }
    }

    // Turns a mistake in an order, such as an invalid_argument, into status 400 with its message.
    // Other exceptions pass through to the library.
    static void Control(httplib::Response& response, const std::function<void()>& command) {
        try {
            command();
            response.set_content("done\n", "text/plain");
        } catch (const std::logic_error& error) {
            response.status = 400;
            response.set_content(std::string(error.what()) + "\n", "text/plain");
        }
    }

    // Bound to the loopback address, so other machines cannot reach it.
    bool Bind(int port) { return http.bind_to_port("127.0.0.1", port); }

    // That of the last time, because clients know the content that they have kept by its address; or any free one.
    int BindToUsualPort(int first) {
        const fs::path& state = endpoint.World.GetFolders().State;
        // A missing file or one without a number gives 0, which means that there is no last port.
        const int last =
            static_cast<int>(Engine::ParseWhole(Engine::ReadFile(state / "port").value_or("")).value_or(0));
        if (last > 0 && Bind(last)) return last;
        const int port = first > 0 && Bind(first) ? first : http.bind_to_any_port("127.0.0.1");
        // Written only when it differs, and only if there is a folder for the state.
        if (!state.empty() && port != last) KeepPort(port);
        return port;
    }

    // A failure is merely reported: the server runs without the file, and just the next start may
    // end up at another address.
    void KeepPort(int port) const try {
        Engine::WriteFile(endpoint.World.GetFolders().State / "port", std::to_string(port));
    } catch (const std::exception& error) {
        std::cerr << std::string("devserver: ") + error.what() + "\n";
    }

    void Listen(const ServerOptions& options) {
        // The library takes ownership of the queue.
        http.new_task_queue = [] { return new Threads; };
        http.set_payload_max_length(MaxRequestSize);
        http.set_keep_alive_max_count(1);  // An idle connection would hold up the end of the server.
        http.set_tcp_nodelay(true);
        // Without this, two servers could share one port.
        http.set_socket_options([](socket_t socket) {
            const int on = 1;
            // Lets a new server take its port again while connections of the last one are still
            // winding down. The option applies to the socket as it is created, so it has to be set
            // before binding.
            setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on));
        });
        // A port that was asked for by number is taken or refused, without falling back on
        // another, as whoever names it expects the server there. 0 leaves the choice to
        // BindToUsualPort.
        const int port = options.Port == 0    ? BindToUsualPort(options.FirstPort)
                         : Bind(options.Port) ? options.Port
                                              : -1;
        if (port < 0) throw std::runtime_error("the server cannot listen: is the port in use?");
        http.LetManyWait();
        address = "http://127.0.0.1:" + std::to_string(port);
        // Set before the thread starts, so that the first request already finds it.
        endpoint.World.Address = address;
        // The loop after this waits until the library is accepting, so that the address works as
        // soon as the constructor returns and stop() meets a running server.
        listener = std::thread([this] { http.listen_after_bind(); });
        while (!http.is_running()) std::this_thread::yield();
    }

    void AnswerCall(const httplib::Request& request, httplib::Response& response) {
        const std::string call = Endpoint::CallName(request.body);
        // Asking for the fault takes it, so this happens once for each request, and the same fault
        // is handed on to all later steps.
        const Fault fault = faults.Take(call);
        // Nothing is carried out then, but the call still appears among those received.
        if (BreaksTransfer(fault, response)) return Note(call);
        Envelope envelope{request.get_param_value("PHPSESSID"), request.get_header_value("X-TOKEN"), request.body};
        // The parameter has precedence over the cookie.
        if (envelope.SessionId.empty()) {
            envelope.SessionId = FindCookie(request.get_header_value("Cookie"), "PHPSESSID");
        }
        EndpointAnswer answer = Answer(envelope, call, fault);
        // Comes before delivery and after the mutex has been released by Answer. If the disk
        // refuses, the client must not hear of a success that the next start would not know of, so
        // the body is replaced.
        if (!Save()) {  // Whoever kills the server takes nothing back that players have heard.
            const std::lock_guard lock(mutex);
            answer.Body = endpoint.RefuseUnkept(envelope, answer);
        }
        response.set_header("X-TOKEN", answer.Token);
        // A cookie is sent only when the answer brings a new session; otherwise the client keeps
        // its own.
        if (!answer.NewSession.empty()) {
            response.set_header("Set-Cookie", "PHPSESSID=" + answer.NewSession + "; path=/; HttpOnly");
        }
        Deliver(response, answer.Body, "application/json", fault);
    }

    EndpointAnswer Answer(const Envelope& envelope, const std::string& call, const Fault& fault) {
        const std::lock_guard lock(mutex);
        // Noted under the same lock that covers the answering, so the list has the order in which
        // calls were carried out.
        received.push_back(call);
        return endpoint.Answer(envelope, fault);
    }

    void Note(const std::string& call) {
        const std::lock_guard lock(mutex);
        received.push_back(call);
    }

    void AnswerForm(const httplib::Request& request, httplib::Response& response) {
        // Without the leading slash, so faults and the list of received requests name a form
        // alike: "/pay/x" is "pay/x".
        const Fault fault = faults.Take(request.path.substr(1));
        if (BreaksTransfer(fault, response)) return Note(request.path.substr(1));
        const std::optional<std::string> answer = Answer(request);
        // Without a handler there is nothing to save, and the answer is 404; 500 means that the
        // handler did its work but the disk did not take it.
        if (!answer || !Save()) {
            response.status = answer ? 500 : 404;
            return;
        }
        // Handlers return bare text, so the type is read from its beginning. SVG has to be tested
        // before the general "<", or pictures would go out as HTML. FF D8 opens every JPEG.
        const char* type = answer->starts_with("<svg")       ? "image/svg+xml"
                           : answer->starts_with("\xFF\xD8") ? "image/jpeg"
                           : answer->starts_with("<")        ? "text/html; charset=utf-8"
                                                             : "application/json";
        Deliver(response, *answer, type, fault);
    }

    std::optional<std::string> Answer(const httplib::Request& request) {
        const std::lock_guard lock(mutex);
        received.push_back(request.path.substr(1));
        const Calls::FormHandler* handler = endpoint.Calls.FindForm(request.path);
        if (!handler) return {};
        // A form counts as a whole or not at all: Keep accepts its changes when the handler
        // returns, and Revert takes back what it had begun when it throws. The exception then goes
        // on to the library.
        try {
            std::string answer = (*handler)(endpoint.World, Fields(request));
            endpoint.World.Keep();
            return answer;
        } catch (...) {
            endpoint.World.Revert();
            throw;
        }
    }

    // Works without the mutex, since the content folder is fixed at construction and the World is
    // not involved. Files are not listed among the received requests.
    void ServeFile(const httplib::Request& request, httplib::Response& response) {
        const Fault fault = faults.Take("assets/" + request.matches[1].str());
        if (BreaksTransfer(fault, response)) return;
        const auto path = Engine::ResolveBelow(content, request.matches[1].str());
        const auto bytes = path && !content.empty() ? Engine::ReadFile(*path) : std::nullopt;
        if (!bytes) {
            response.status = 404;
            return;
        }
        // Made from the bytes alone, so an unchanged file keeps its tag over restarts and changed
        // content gets a new one. The quotes are part of the form that HTTP prescribes.
        const std::string tag = '"' + Engine::Hex(Engine::Sha256(*bytes)) + '"';
        response.set_header("ETag", tag);
        if (request.get_header_value("If-None-Match") == tag) {
            response.status = 304;  // Whoever asks has it.
        } else {
            Deliver(response, *bytes, ContentType(*path), fault);
        }
    }

    // Faults that come before anything is done.
    static bool BreaksTransfer(const Fault& fault, httplib::Response& response) {
        // Drop promises one byte and sends none; Status gives the bare code. True tells the caller
        // to stop.
        if (fault.Kind == FaultKind::Drop) BreakOff(response, "", 0);
        if (fault.Kind == FaultKind::Status) response.status = fault.Code;
        return fault.Kind == FaultKind::Drop || fault.Kind == FaultKind::Status;
    }

    // These faults strike after the call has been carried out and saved, so a client that repeats
    // a lost call meets a server that has already done it.
    void Deliver(httplib::Response& response, const std::string& body, const char* type, const Fault& fault) {
        // A delay does not end the method: the whole answer follows.
        if (fault.Kind == FaultKind::Delay) Wait(fault.Seconds);
        if (fault.Kind == FaultKind::Lose) return BreakOff(response, body, 0);
        // Half is rounded down: of 101 bytes 50 arrive.
        if (fault.Kind == FaultKind::Cut) return BreakOff(response, body, body.size() / 2);
        // Keeps the expected type and a normal status, so that the client notices only when it
        // reads the body.
        if (fault.Kind == FaultKind::Garbage) return response.set_content("<html>\x01\x02 no answer", type);
        // Twice is one answer with a doubled body, not two answers.
        response.set_content(fault.Kind == FaultKind::Twice ? body + body : body, type);
    }

    void Wait(double seconds) {
        const DateTime end = DateTime::Universal().AddSeconds(seconds);
        std::unique_lock lock(mutex);
        delays.push_back(end);
        while (!ending && DateTime::Universal() < end) endingSoon.wait_for(lock, std::chrono::milliseconds(1));
    }

    // For good: what was planned would otherwise lie far ahead after the next start.
    void AdvanceTime(int64_t seconds) {
        Visit([seconds](World& world) {
            // Changed in both places: the World reckons with its member, and the constructor reads
            // the document at the next start. Moves add up, so 3600 and then -600 make 3000.
            world.TimeOffset += seconds;
            world.GetShared("world").Change()["time_offset"] = world.TimeOffset;
        });
    }

    // All that has changed until now is on the disk when it returns; false: it is not. Who waits for another's saving
    // finds that most is done then: many players at once take the disk hardly longer than one.
    bool Save() {
        // Held to the end, so that an older text cannot overwrite a newer one on the disk. Whoever
        // waits here for a saving that fails finds its texts among the changes again and tries
        // them anew.
        const std::lock_guard one(saving);
        std::unique_lock lock(mutex);
        endpoint.World.ForgetAbsent(std::chrono::steady_clock::now());
        const World::Texts texts = endpoint.World.TakeChanges();
        // From here on calls go on being answered while the disk works; texts is a separate
        // collection that they do not touch.
        lock.unlock();
        try {
            endpoint.World.Write(texts);
            return true;
        } catch (const std::exception& error) {
            std::cerr << std::string("devserver: ") + error.what() + "\n";
            lock.lock();
            // Hands the texts back under the mutex, so that the next Save includes them. Without
            // this, a full disk would cost players their changes even after there is room again.
            endpoint.World.WriteAgain(texts);
            return false;
        }
    }

    Door http;
    Faults faults;
    std::string address;
    std::thread listener;

    std::mutex saving;
    std::mutex mutex;  // Guards all that follows.
    std::condition_variable endingSoon;
    bool ending = false;
    std::vector<DateTime> delays;  // Their ends.
    Endpoint endpoint;
    // Names of calls and paths of forms, including those that a fault broke off.
    std::vector<std::string> received;
    const fs::path content;
};

Server::Server(const ServerOptions& options) : implementation(std::make_unique<Implementation>(options)) {}
// Stands here because unique_ptr needs the complete Implementation to delete it.
Server::~Server() = default;

const std::string& Server::Address() const { return implementation->address; }
void Server::AddFault(Fault fault) { implementation->faults.Add(std::move(fault)); }
void Server::ClearFaults() { implementation->faults.Clear(); }
void Server::AdvanceTime(int64_t seconds) { implementation->AdvanceTime(seconds); }

// The visitor must not call Visit, AdvanceTime, Received, DelayedAnswers or Problems of the same
// server: they lock the mutex that is already held, and a std::mutex cannot be locked twice by one
// thread.
void Server::Visit(const std::function<void(World&)>& visitor) { implementation->Visit(visitor); }

std::vector<std::string> Server::Received() const {
    const std::lock_guard lock(implementation->mutex);
    // A copy made under the lock, since requests go on adding to the list.
    return implementation->received;
}

int Server::DelayedAnswers() const {
    const std::lock_guard lock(implementation->mutex);
    // Wait leaves its entries behind, so those whose end has passed are removed here before
    // counting. What remains are answers still being held back.
    std::erase_if(implementation->delays, [](const DateTime& end) { return end <= DateTime::Universal(); });
    return static_cast<int>(implementation->delays.size());
}

std::vector<std::string> Server::Problems() const {
    const std::lock_guard lock(implementation->mutex);
    return implementation->endpoint.Problems;
}

}  // namespace DevServer
