#include "devserver/Store.h"

#include <sys/file.h>

#include <cstdio>
#include <iostream>
#include <set>
#include <stdexcept>
#include <utility>

#include "engine/data/Files.h"

namespace fs = std::filesystem;

namespace DevServer {

namespace {

constexpr size_t LongestJournal = 64 << 20;  // Some hundred changes of large parks.

std::optional<JsonObject> Parse(const std::optional<std::string>& text) {
    constexpr size_t Depth = 100;  // Calls bring lists within lists, up to 32. What is kept of them lies deeper here.
    boost::json::error_code error;
    Json value = boost::json::parse(text.value_or(""), error, {}, {.max_depth = Depth});
    if (error || !value.is_object()) return {};
    return std::move(value.get_object());
}

// Two servers would overwrite each other's players. The lock ends with the server, however it ends.
std::shared_ptr<void> Lock(const fs::path& folder) {
    fs::create_directories(folder);
    const std::shared_ptr<FILE> file(std::fopen((folder / "lock").c_str(), "ae"), [](FILE* open) {
        if (open) std::fclose(open);
    });
    if (!file) throw std::runtime_error("cannot write to " + folder.string());
    if (flock(fileno(file.get()), LOCK_EX | LOCK_NB) != 0) {
        throw std::runtime_error("another server uses " + folder.string());
    }
    return file;
}

fs::path FileOf(const std::string& name) { return name + ".json"; }

std::set<fs::path> FilesIn(const fs::path& folder) {
    std::set<fs::path> files;
    for (const fs::path& file : Engine::ListFiles(folder)) {
        if (file.extension() == ".json") files.insert(file.lexically_relative(folder));
    }
    return files;
}

JsonObject Repair(const fs::path& file, const fs::path& copy) {
    const std::optional<std::string> text = Engine::ReadFile(file);
    const std::optional<std::string> copied = Engine::ReadFile(copy);
    if (std::optional<JsonObject> document = Parse(text)) {
        if (copied != text) Engine::WriteFile(copy, *text, Engine::FileKind::Precious);
        return std::move(*document);
    }
    std::optional<JsonObject> document = Parse(copied);
    if (!document) throw std::runtime_error(file.string() + " is no JSON, and neither is its copy");
    std::cerr << "devserver: " + file.string() + " was broken\n";
    Engine::WriteFile(file, *copied, Engine::FileKind::Precious);
    return std::move(*document);
}

}  // namespace

// What can't be repaired is named here: in the middle of a game it would look like a lost connection.
Store::Store(fs::path path, const Visitor& visitor)
    : folder(std::move(path)), copies(folder / "copies"), lock(Lock(folder)), journal(folder / "unfinished") {
    for (const std::string& line : journal.Lines()) {
        const std::optional<JsonObject> texts = Parse(line);
        if (!texts) break;  // It was being written when the server was killed: nobody has heard of it.
        Remember(*texts);
    }
    WriteFiles();
    std::set<fs::path> files = FilesIn(copies);
    for (const fs::path& file : FilesIn(folder)) {
        if (*file.begin() != copies.filename()) files.insert(file);
    }
    for (fs::path file : files) {
        const JsonObject document = Repair(folder / file, copies / file);
        visitor(file.replace_extension(), document);
    }
}

Store::~Store() { TryToWriteFiles(); }

std::optional<JsonObject> Store::Read(const std::string& name) const {
    {
        const std::lock_guard guard(reading);
        if (const auto found = latest.find(name); found != latest.end()) return Parse(found->second);
    }
    const fs::path file = folder / FileOf(name);
    if (!fs::exists(file)) return {};
    std::optional<JsonObject> document = Parse(Engine::ReadFile(file));
    if (!document) throw std::runtime_error("cannot read " + file.string());
    return document;
}

void Store::Write(const JsonObject& texts) {
    if (texts.empty()) return;
    journal.Add(boost::json::serialize(texts));
    Remember(texts);
    if (journal.Size() > LongestJournal) TryToWriteFiles();
}

void Store::Remember(const JsonObject& texts) {
    const std::lock_guard guard(reading);
    for (const auto& [name, text] : texts) latest[name] = Text(text);
}

void Store::WriteFiles() {
    std::map<fs::path, std::string_view> contents;
    for (const auto& [name, text] : latest) contents[folder / FileOf(name)] = contents[copies / FileOf(name)] = text;
    Engine::WriteFiles(contents, Engine::FileKind::Precious);
    journal.Clear();
    const std::lock_guard guard(reading);
    latest.clear();
}

// Nothing is lost when it fails: all stands in the journal.
void Store::TryToWriteFiles() try { WriteFiles(); } catch (const std::exception& error) {
    std::cerr << std::string("devserver: ") + error.what() + "\n";
}

}  // namespace DevServer
