#pragma once

namespace DevServer {

// Clients of the house sign what they report with it: config_dev.xml and config_fake.xml have it, too.
inline constexpr const char* SignatureSalt = "trialnofilmsnopictures24";

}  // namespace DevServer
