/*
 * Turns the body of a request into the body of its answer. The public Answer finds or begins the
 * session, AnswerAll takes a list of calls apart, and the private Answer handles one call: it
 * refuses on command, repeats a stored answer, or has Execute run the handler. Execute keeps the
 * changes of a handler that returns and reverts those of one that fails. Failures travel as
 * Decline or Refusal to the private Answer, which makes answers of them.
 */
#include "devserver/Endpoint.h"

#include <algorithm>
#include <iostream>

#include "devserver/Distortion.h"
#include "devserver/Life.h"
#include "devserver/Players.h"

namespace DevServer {

namespace {

JsonObject Error(int code, const std::string& message) {
    return {{"error", {{"code", code}, {"message", message}, {"data", JsonList()}}}};
}

// What handlers object is for players to read: data/objections.json has it in German.
Json InLanguageOf(DevServer::World& world, int64_t player, Json objection) {
    if (player == 0 || !objection.is_object() || LanguageOf(world, player) != std::string_view("German")) {
        return objection;
    }
    const JsonObject& german = world.Data("objections").as_object();
    const auto translate = [&german](JsonObject& part, const char* key) {
        // A text that the table lacks stays as it is.
        if (const Json* text = german.if_contains(Text(part, key))) part[key] = *text;
    };
    translate(objection.get_object(), "detail");
    for (const char* part : {"exception", "error"}) {
        if (Json* inner = objection.get_object().if_contains(part)) translate(inner->as_object(), "message");
    }
    return objection;
}

// Kinds that aren't named here pass without effect, since they are dealt with elsewhere or later.
void RefuseOnCommand(const Fault& fault) {
    if (fault.Kind == FaultKind::Maintenance) throw Refusal(ErrorCode::Maintenance, fault.Message);
    if (fault.Kind == FaultKind::Refuse) throw Refusal(fault.Code, fault.Message);
    if (fault.Kind == FaultKind::Exception) throw ServerException(fault.Message);
    if (fault.Kind == FaultKind::Restart) throw ServerException(fault.Message, true);
}

// With the message {"b": 3}, the result {"a": 1, "b": 2} becomes {"a": 1, "b": 3}. If either of
// the two is no object, the message replaces the result as a whole.
Json ChangeOnCommand(Json result, const Fault& fault, int64_t call) {
    // The number of the call is part of the seed: with code 500, call 7 is distorted by seed 507
    // and call 8 by 508, so one fault damages them differently but repeatably.
    if (fault.Kind == FaultKind::Distort) return Distort(result, static_cast<unsigned>(call) + fault.Code);
    if (fault.Kind != FaultKind::Change) return result;
    boost::json::error_code broken;  // It is null then.
    Json change = boost::json::parse(fault.Message, broken);
    if (!change.is_object() || !result.is_object()) return change;
    for (const auto& [key, value] : change.get_object()) result.get_object()[key] = value;
    return result;
}

// Gives an empty object for broken JSON and for other kinds of values, which the private Answer
// then refuses as no request.
JsonObject ReadCall(const std::string& body) {
    boost::json::error_code error;
    const Json call = boost::json::parse(body, error);
    return !error && call.is_object() ? call.get_object() : JsonObject();
}

// A call that is alone in its list brings a number before its parameters: "msg_7", and "r_msg_7" when it is sent again.
std::string WithoutNumber(const std::string& body) {
    JsonObject call = ReadCall(body);
    Json* parameters = call.if_contains("params");
    JsonList* list = parameters ? parameters->if_array() : nullptr;
    const boost::json::string* number = list && !list->empty() ? list->front().if_string() : nullptr;
    if (!number || !(number->starts_with("msg_") || number->starts_with("r_msg_"))) return body;
    // Both ["msg_7", 5] and ["r_msg_7", 5] become [5], so a call that is sent again has the same
    // content when its stored answer is looked for.
    list->erase(list->begin());
    return boost::json::serialize(call);
}

std::string Name(const JsonObject& call) { return Text(call, "source") + "." + Text(call, "method"); }

}  // namespace

std::string Endpoint::CallName(const std::string& body) {
    boost::json::error_code error;
    const Json calls = boost::json::parse(body, error);
    const bool isList = !error && calls.is_array() && !calls.get_array().empty();
    const Json* first = isList ? &calls.get_array().front() : nullptr;
    // The calls in a list are texts that hold JSON themselves, so the first is parsed once more. A
    // body that is no such list is read as a single call.
    return Name(ReadCall(first && first->is_string() ? std::string(first->get_string()) : body));
}

EndpointAnswer Endpoint::Answer(const Envelope& envelope, const Fault& fault) {
    Session* known = sessions.Find(envelope.SessionId);
    if (known && !known->Accepts(envelope.Token)) known = nullptr;  // Its number alone opens no session.
    // An unknown number or a token that isn't accepted doesn't fail the call: it runs in a new
    // session, whose number goes back in NewSession.
    Session& session = known ? *known : sessions.Begin();
    EndpointAnswer answer;
    answer.Body = AnswerAll(session, envelope, fault);
    answer.Token = session.NewToken();
    if (!known) answer.NewSession = session.Id;
    return answer;
}

// Goes through the same calls once more under a Maintenance fault, which RefuseOnCommand throws
// before a handler can run. Each call thus gets its own refusal, with its own id and in the same
// shape as before. The envelope must be one that Answer has just handled: if that began a session,
// its number replaces the one that was sent, as the session has to be found here.
std::string Endpoint::RefuseUnkept(Envelope envelope, const EndpointAnswer& unkept) {
    if (!unkept.NewSession.empty()) envelope.SessionId = unkept.NewSession;
    const Fault closed{.Kind = FaultKind::Maintenance,
                       .Message =
                           "The zoo can't be saved at the moment: there is no room left for it. "
                           "Please try again later. Nothing that you have is lost."};
    return AnswerAll(*sessions.Find(envelope.SessionId), envelope, closed);
}

std::string Endpoint::AnswerAll(Session& session, const Envelope& envelope, const Fault& fault) {
    boost::json::error_code error;
    const Json calls = boost::json::parse(envelope.Body, error);
    if (error || !calls.is_array()) return Answer(session, envelope, fault);
    JsonList answers;
    for (const Json& call : calls.get_array()) {
        // An element that is no text becomes an empty body, so it is refused in its place and the
        // answers keep the order of the calls.
        std::string body = call.is_string() ? std::string(call.get_string()) : "";
        if (calls.get_array().size() == 1) body = WithoutNumber(body);
        answers.emplace_back(Answer(session, {envelope.SessionId, envelope.Token, body}, fault));
    }
    // The answers are texts within the list, as the calls were, and not nested objects.
    return boost::json::serialize(answers);
}

std::string Endpoint::Answer(Session& session, const Envelope& envelope, const Fault& fault) {
    const JsonObject call = ReadCall(envelope.Body);
    const int64_t id = Whole(call, "id");
    JsonObject answer;
    try {
        // This comes before the look at stored answers, so a repeated call is refused on command
        // as well.
        RefuseOnCommand(fault);
        if (call.empty()) throw Refusal(ErrorCode::NoRequest, "The request is no JSON object.");
        // For a call of user.getBalance with an empty list this is "user.getBalance[]". It goes
        // along with the id, both when an answer is looked for and when one is remembered.
        const std::string content = Name(call) + boost::json::serialize(Member(call, "params"));
        if (const std::string* stored = session.FindAnswer(id, content)) return *stored;
        answer = {{"result", ChangeOnCommand(Execute(session, call, fault), fault, id)}, {"id", std::to_string(id)}};
        std::string text = boost::json::serialize(answer);
        // The remembered text includes what a fault changed or distorted. Declined and refused
        // calls don't get this far, so sending them again executes them again.
        if (session.Player != 0) session.Remember({id, content, text});  // Without a login nothing changes.
        return text;
    } catch (const Decline& decline) {
        // A Decline still counts as a result to the client, while a Refusal puts an "error" in
        // place of it.
        answer["result"] = InLanguageOf(World, session.Player, decline.Result);
    } catch (const Refusal& refusal) {
        answer = InLanguageOf(World, session.Player, Error(refusal.Code, refusal.what())).as_object();
    }
    answer["id"] = std::to_string(id);
    return boost::json::serialize(answer);
}

// What a handler does counts as a whole or not at all.
Json Endpoint::Execute(Session& session, const JsonObject& call, const Fault& fault) {
    Request request(World, sessions, session);
    if (fault.Kind == FaultKind::Partly) request.RefusedAction = fault.Message;
    if (const Json& parameters = Member(call, "params"); parameters.is_array()) {
        request.Parameters = parameters.get_array();
    }
    LetTimePass(World, [this](const std::string& problem) { Note(problem); });
    try {
        Json result = Calls.Run(request, Text(call, "source"), Text(call, "method"));
        // Keep stands inside the try block: if it throws, the changes are reverted and the call
        // fails like its handler.
        World.Keep();
        return result;
    } catch (const Decline&) {
        World.Revert();
        throw;
    } catch (const Refusal& refusal) {
        World.Revert();
        // Refusals with higher codes are answered without being noted as problems.
        if (refusal.Code <= static_cast<int>(ErrorCode::NoRequest)) Note(Name(call) + ": " + refusal.what());
        throw;
    } catch (const std::exception& error) {
        World.Revert();
        Note(Name(call) + " failed: " + error.what());
        // The private Answer catches only Decline and Refusal, so other exceptions have to become
        // a Refusal to reach the client as an error.
        throw Refusal(ErrorCode::Failed, Name(call) + " failed: " + error.what());
    }
}

void Endpoint::Note(const std::string& problem) {
    Problems.push_back(problem);
    std::cerr << "devserver: " + problem + "\n";
}

}  // namespace DevServer
