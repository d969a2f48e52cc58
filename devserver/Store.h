#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "devserver/Journal.h"
#include "devserver/Json.h"

namespace DevServer {

// The folder in which a world is kept: a file for each of its documents, with a copy, so that damage to one of the two
// costs nobody anything. What changes is written to the journal first, and from there to the files now and then.
class Store {
public:
    using Visitor = std::function<void(const std::string& name, const JsonObject& document)>;
    // Repairs what it can, and shows all documents to the visitor. Throws std::runtime_error when one is broken.
    Store(std::filesystem::path folder, const Visitor& visitor);
    Store(const Store&) = delete;
    ~Store();

    std::optional<JsonObject> Read(const std::string& name) const;  // Also while another thread writes.
    // Texts by name: all of them are safe on the disk when it returns, or it throws and none counts.
    void Write(const JsonObject& texts);

private:
    void Remember(const JsonObject& texts);
    void WriteFiles();
    void TryToWriteFiles();

    const std::filesystem::path folder;
    const std::filesystem::path copies;
    const std::shared_ptr<void> lock;
    Journal journal;
    mutable std::mutex reading;
    std::map<std::string, std::string> latest;  // What stands in the journal.
};

}  // namespace DevServer
