/*
 * Checks how an Endpoint runs registered functions for calls in the manner of JSON-RPC. Each test
 * adds a lambda to Calls, sends it a body through Call and compares the whole answer as a string,
 * so even the order of its members matters. The id goes in as the number 1 and comes back as text.
 */
#include "devserver/Endpoint.h"

#include <gtest/gtest.h>

namespace DevServer {

namespace {

// A call of somebody who is not known yet.
std::string Call(Endpoint& endpoint, const std::string& method, const std::string& parameters) {
    const std::string body = R"({"source":"test","method":")" + method + R"(","params":)" + parameters + R"(,"id":1})";
    return endpoint.Answer({"", "", body}).Body;
}

TEST(Endpoint, AFailedCallChangesNothing) {
    Endpoint endpoint({});
    endpoint.Calls.Add("test", "count", [](Request& request, bool fails) {
        JsonObject& table = request.World.GetShared("test").Change();
        table["count"] = Whole(table, "count") + 1;
        if (fails) throw ServerException("no");
        return table["count"];
    });
    EXPECT_EQ(Call(endpoint, "count", "[false]"), R"({"result":1,"id":"1"})");
    EXPECT_EQ(Call(endpoint, "count", "[true]"),
              R"({"result":{"exception":{"message":"no","forceRestart":false}},"id":"1"})");
    // The failed call had already raised the count to 2 before it threw; a 2 here, not a 3, shows
    // that this was undone.
    EXPECT_EQ(Call(endpoint, "count", "[false]"), R"({"result":2,"id":"1"})");
}

TEST(Endpoint, HandsParametersOverByPosition) {
    Endpoint endpoint({});
    endpoint.Calls.Add("test", "join",
                       [](Request&, int64_t whole, double number, const std::vector<int>& list,
                          const std::optional<std::string>& text, const Json& any) {
                           return std::to_string(whole) + "|" + std::to_string(static_cast<int>(number)) + "|" +
                                  std::to_string(list.size()) + "|" + text.value_or("none") + "|" + Text(any);
                       });
    EXPECT_EQ(Call(endpoint, "join", R"([7, 2, [1, 2], "text", {"a": 1}, "spare"])"),
              R"({"result":"7|2|2|text|{\"a\":1}","id":"1"})");
    // 2.5 becomes 2 by the cast; the missing text arrives as nullopt, and the missing last
    // parameter gives an empty Text.
    EXPECT_EQ(Call(endpoint, "join", R"([7, 2.5, []])"), R"({"result":"7|2|0|none|","id":"1"})");
    EXPECT_EQ(
        Call(endpoint, "join", R"([7.5])"),
        R"({"error":{"code":-32602,"message":"Parameter 1 must be a whole number, but is a number.","data":[]},"id":"1"})");
}

}  // namespace

}  // namespace DevServer
