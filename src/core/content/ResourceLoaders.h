#pragma once

#include <string>

#include "core/IConfig.h"
#include "core/MessageBus.h"
#include "core/TaskQueue.h"
#include "core/content/Resource.h"

namespace Verantis::Core {

class ErrorLogger;

// What ships with the client is loaded inside the call. Something that is missing or broken is logged, and the game
// goes on without it.
void LoadBuiltinResource(const ResourceDefinitionPointer& definition);  // One, by its path.
void LoadBuiltinFolder(const ResourceDefinitionPointer& definition);    // All below a folder, as a list.

// Loads resources of the content server, one after the other, through the file cache. When one that the login waits for
// cannot be had, the game ends with the offer to start again.
class WWWResourceLoader : public Object, public IConfigurable {
public:
    WWWResourceLoader(IMessageBus* bus, ErrorLogger* errors) : bus(bus), errors(errors) {}
    void Configure(const IConfig& config) override;
    void LoadResource(const ResourceDefinitionPointer& definition);

private:
    std::string BuildUrl(const ResourceDefinition& definition) const;
    Task Load(ResourceDefinitionPointer definition);
    void GiveUp(ResourceDefinition& definition, const std::string& url, const std::string& problem);

    IMessageBus* bus;
    ErrorLogger* errors;
    std::string baseUrl;
    TaskQueue queue;
};

}  // namespace Verantis::Core
