/*
 * Checks how the command line becomes options: one full line is read into its fields, and lines
 * that make no sense must throw BadOption.
 */
#include "client/ClientOptions.h"

#include <gtest/gtest.h>

namespace Verantis::Core {
namespace {

TEST(ClientOptions, AreRead) {
    const ClientOptions options = ClientOptions::Read({"--server", "http://127.0.0.1:8080/", "--headless", "--size",
                                                       "1024x768", "--frames", "30", "--show", "BankWindow"});
    // The slash at the end is dropped.
    EXPECT_EQ(options.Server, "http://127.0.0.1:8080");
    EXPECT_TRUE(options.Headless);
    EXPECT_EQ(options.Width, 1024);
    EXPECT_EQ(options.Height, 768);
    EXPECT_EQ(options.Frames, 30);
    EXPECT_EQ(options.Show, "BankWindow");
    // No --data was given, so the folder has a default.
    EXPECT_FALSE(options.Data.empty());
}

TEST(ClientOptions, RefuseWhatMakesNoSense) {
    // Covers missing values, unknown options and values that parse only in part: "1280x720x3"
    // begins with a good size. "nan" needs a check of its own, because comparisons such as nan < 0
    // are false and a mere range check may let it through.
    const std::vector<std::vector<std::string>> bad{{"--size", "12"},
                                                    {"--size", "0x720"},
                                                    {"--size", "1280x720x3"},
                                                    {"--frames", "many"},
                                                    {"--frames", "0"},
                                                    {"--seconds", "-1"},
                                                    {"--server", "ftp://a"},
                                                    {"--server"},
                                                    {"--fly"},
                                                    {"--data", ""},
                                                    {"--language", "Klingon"},
                                                    {"--seconds", "nan"},
                                                    {"--frames", "1e99"},
                                                    {"--seconds", "inf"}};
    // The last argument identifies the failing line, as most lines share their option with others.
    for (const auto& arguments : bad) EXPECT_THROW(ClientOptions::Read(arguments), BadOption) << arguments.back();
}

}  // namespace
}  // namespace Verantis::Core
