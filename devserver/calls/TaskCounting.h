#pragma once

#include <string>

#include "devserver/Calls.h"

namespace DevServer {

// Tasks are texts that clients count by themselves, "build:animal:4:3". The server keeps a count of its own.
double CountOfTask(Request& request, const std::string& task);  // What it counts, as it stands now.
double StartOfTask(Request& request, const std::string& task);  // Where it begins to count, for one that is given now.
double TargetOfTask(const std::string& task);

}  // namespace DevServer
