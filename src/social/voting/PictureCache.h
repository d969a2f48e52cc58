#pragma once

#include <functional>
#include <list>
#include <map>
#include <string>
#include <vector>

#include "core/Initializer.h"
#include "core/content/Resource.h"

namespace Verantis::Pavilo {

// Pictures of players, by their address. Each is downloaded once at a time; those that nobody has asked for the longest
// make room for others.
class PictureCache : public InitializableService {
public:
    using Receiver = std::function<void(const TexturePointer&)>;

    explicit PictureCache(IMessageBus* bus) : InitializableService(bus) {}

    // Within the call when it is there. Nobody is called once the owner has died, or when it can't be had.
    void Load(const Object* owner, const std::string& url, Receiver receiver);
    void Keep(const std::string& url, const TexturePointer& picture);

    size_t Bytes() const { return bytes; }
    static constexpr size_t MostBytes = size_t{48} << 20;

private:
    struct Entry {
        std::string Url;
        TexturePointer Picture;
    };
    struct Request {
        Reference Owner;
        Receiver Call;
    };

    void InitializeSelf() override {}
    void DeInitializeSelf() override;
    Task Fetch(std::string url);

    std::list<Entry> entries;  // The last one asked for first.
    size_t bytes = 0;
    std::map<std::string, std::vector<Request>> waiting;
};

}  // namespace Verantis::Pavilo
