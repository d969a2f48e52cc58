#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace Engine {

// The texts of a language by their keys, in the order of the keys. They stand in readable files, one for each feature:
//
//     # What follows is a comment.
//     alert_button_ok = OK
//     guild_full = This guild is full.\nTry another one.
//
// A text that a language lacks is taken from the English ones, and so are languages that are not there.
using Texts = std::map<std::string, std::string>;
Texts ReadTexts(const std::filesystem::path& folder, const std::string& language);

}  // namespace Engine
