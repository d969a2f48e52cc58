#pragma once

#include <string>

#include "core/IConfig.h"
#include "core/MessageBus.h"
#include "core/TaskQueue.h"
#include "core/content/Resource.h"

namespace Verantis::Core {

class IErrorLogger;
class IResourceManager;

// What ships with the client is loaded inside the call. Something that is missing or broken is logged, and the game
// goes on without it.
void LoadBuiltinResource(const ResourceDefinitionPointer& definition);  // One, by its path.
void LoadBuiltinFolder(const ResourceDefinitionPointer& definition);    // All below a folder, as a list.

// Loads resources of the content server, one after the other, through the file cache. What cannot be had is asked for
// again as soon as the network brings anything. But when the login waits for it, the game ends with the offer to start
// again.
class WWWResourceLoader : public Object, public IConfigurable {
public:
    WWWResourceLoader(IMessageBus* bus, IErrorLogger* errors, IResourceManager* resources)
        : bus(bus), errors(errors), resources(resources) {}
    void Configure(const IConfig& config) override;
    void LoadResource(const ResourceDefinitionPointer& definition) { LoadResource(definition, MaxAttempts); }

private:
    static constexpr int MaxAttempts = 10;

    void LoadResource(const ResourceDefinitionPointer& definition, int attempts);
    std::string BuildUrl(const ResourceDefinition& definition) const;
    Task Load(ResourceDefinitionPointer definition, int attempts);
    void GiveUp(ResourceDefinition& definition, const std::string& url, const std::string& problem);
    Task AskAgain(std::string name, int failures);

    IMessageBus* bus;
    IErrorLogger* errors;
    IResourceManager* resources;
    std::string baseUrl;
    TaskQueue queue;
};

}  // namespace Verantis::Core
