#pragma once

#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "devserver/Json.h"
#include "devserver/World.h"

namespace DevServer {

class Sessions;
struct Session;

// Error codes that the client has texts for. Every error ends the running game.
enum class ErrorCode {
    Banned = -7,
    IdentityUnknown = -6,
    WrongPassword = -3,
    NotLoggedIn = -2,
    LoggedInElsewhere = -1,
    Maintenance = 28001,
    NoRequest = -32600,
    UnknownCall = -32601,
    WrongParameters = -32602,
    Failed = -32603,
};

// Throw it from a handler: the answer is this error. Nothing that the handler changed remains.
class Refusal : public std::runtime_error {
public:
    Refusal(ErrorCode code, const std::string& message) : runtime_error(message), Code(static_cast<int>(code)) {}
    Refusal(int code, const std::string& message) : runtime_error(message), Code(code) {}
    const int Code;
};

// Throw it from a handler: the answer is this result, but nothing that the handler changed remains.
class Decline : public std::runtime_error {
public:
    explicit Decline(Json result) : runtime_error("declined"), Result(std::move(result)) {}
    const Json Result;
};

// Throw it from a handler: the client shows the message and goes on, or restarts.
class ServerException : public Decline {
public:
    explicit ServerException(const std::string& message, bool forceRestart = false);
};

// One call of a client, as its handler sees it.
class Request {
public:
    Request(DevServer::World& world, Sessions& sessions, Session& session)
        : World(world), sessions(sessions), session(session) {}

    DevServer::World& World;
    JsonList Parameters;
    std::string RefusedAction;  // On command: nothing of that name is done in the park.

    int64_t Player() const;  // Refuses the call when nobody is logged in.
    // The player's own tree. What a handler changes in it is kept, unless the handler throws.
    JsonObject& State() { return World.GetPlayer(Player()).Change(); }
    void LogIn(int64_t player);

private:
    Sessions& sessions;
    Session& session;
};

// What the server can answer. Each feature has a file of its own, or several, which make themselves known:
//
//     static const Answers knownCardCalls([](Calls& calls) {
//         calls.Add("user", "changeAvatar", [](Request& request, int avatar) {
//             if (avatar < 1) throw ServerException("There is no such picture.");
//             Object(request.State(), "account")["avatar_id"] = avatar;
//             return true;
//         });
//     });
//
// The parameters after the request are those of the call, by position: whole numbers, double, bool, std::string, lists
// (std::vector), JsonObject, or Json for anything; std::optional for what may be null or missing. What does not fit is
// refused with a message that says which. The result is anything that JSON can hold; a handler without one answers
// null.
class Calls {
public:
    template <class Function>
    void Add(std::string_view source, std::string_view method, Function handler) {
        AddTyped(source, method, std::function(std::move(handler)));
    }

    // Runs a handler. Handlers may use it too, to put their answers together.
    Json Run(Request& request, std::string_view source, std::string_view method) const;

    // Other servers of the house take forms, each at an address of its own, and answer with a text or page. Who wants
    // something changed must prove it by what stands in the form. An answer is only given when all that it changed is
    // on the disk.
    using Form = std::map<std::string, std::string>;
    using FormHandler = std::function<std::string(World&, const Form&)>;
    void AddForm(const std::string& path, FormHandler handler) { forms[path] = std::move(handler); }
    const FormHandler* FindForm(const std::string& path) const;

private:
    using Handler = std::function<Json(Request&)>;

    template <class Result, class... Parameters>
    void AddTyped(std::string_view source, std::string_view method,
                  std::function<Result(Request&, Parameters...)> handler) {
        handlers[Name(source, method)] = [handler = std::move(handler)](Request& request) {
            return RunTyped(handler, request, std::index_sequence_for<Parameters...>());
        };
    }

    template <class Result, class... Parameters, size_t... Positions>
    static Json RunTyped(const std::function<Result(Request&, Parameters...)>& handler, Request& request,
                         std::index_sequence<Positions...>) {
        if constexpr (std::is_void_v<Result>) {
            handler(request, Parameter<std::decay_t<Parameters>>(request, Positions)...);
            return nullptr;
        } else {
            return boost::json::value_from(
                handler(request, Parameter<std::decay_t<Parameters>>(request, Positions)...));
        }
    }

    template <class T>
    static T Parameter(const Request& request, size_t position) {
        static const Json missing;
        const Json& value = position < request.Parameters.size() ? request.Parameters[position] : missing;
        if constexpr (IsOptional<T>) {
            return value.is_null() ? T() : T(Parameter<typename T::value_type>(request, position));
        } else {
            auto parameter = boost::json::try_value_to<T>(value);
            if (!parameter) throw WrongParameter(position, ExpectedText<T>(), value);
            return std::move(*parameter);
        }
    }
    template <class T>
    static constexpr bool IsOptional = false;
    template <class T>
    static constexpr bool IsOptional<std::optional<T>> = true;
    template <class T>
    static constexpr const char* ExpectedText() {
        if (std::is_same_v<T, bool>) return "true or false";
        if (std::is_integral_v<T>) return "a whole number";
        if (std::is_floating_point_v<T>) return "a number";
        if (std::is_same_v<T, std::string>) return "a text";
        return std::is_same_v<T, JsonObject> ? "an object" : "a list";
    }

    static std::string Name(std::string_view source, std::string_view method);
    static Refusal WrongParameter(size_t position, const char* expected, const Json& value);

    std::map<std::string, Handler, std::less<>> handlers;
    std::map<std::string, FormHandler> forms;
};
std::string Field(const Calls::Form& form, const std::string& name);  // Empty when missing.

// A part of a long list, as clients read it: {"data", "offset", "total"}.
JsonObject Page(const JsonList& items, int64_t count, int64_t offset);

struct Answers {
    explicit Answers(void (*add)(Calls&)) { All().push_back(add); }
    static void AddAll(Calls& calls) {
        for (const auto add : All()) add(calls);
    }

private:
    static std::vector<void (*)(Calls&)>& All() {
        static std::vector<void (*)(Calls&)> all;
        return all;
    }
};

}  // namespace DevServer
