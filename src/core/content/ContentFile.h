#pragma once

#include <functional>
#include <string>

#include "core/DBCache.h"
#include "engine/base/Task.h"

namespace Verantis::Core {

// A file of the content server, on its way through the cache.
struct ContentFile {
    std::string Url;         // Its name in the cache.
    std::string Query = {};  // Goes behind the address of a download only.
    DBCache::Table Table = DBCache::Table::Assets;
    DBCache::Content Kind = DBCache::Content::Bytes;
    bool Cached = true;
    int Attempts = 1;
};

// Takes the file's content. Throws when it is unusable.
using FileReader = std::function<void(const std::string& content)>;

// Gives the reader the cached file, or else a download. What the reader refuses is never kept: a cached file is deleted
// and downloaded anew. In the end the problem is empty, or tells why there is no such file. The progress of a download
// goes from 0 to 1.
Task FetchContent(ContentFile file, FileReader read, std::string& problem, float* progress = nullptr);

}  // namespace Verantis::Core
