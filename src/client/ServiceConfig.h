#pragma once

#include "core/IConfig.h"
#include "core/ServiceManager.h"
#include "engine/data/Xml.h"

namespace Verantis::Core {

// The configuration of the game: the values of its configuration text, and which class serves which interface.
class ServiceConfig : public IConfig, public IServiceLocatorConfig {
public:
    void LoadConfig(const std::string& text);  // Throws an XmlError.
    void SetValue(const std::string& path, const std::string& value);

    std::string GetValue(const std::string& path) const override;
    void ConfigureServiceLocator(ServiceManager& locator) override;
    void RegisterManifestLoaders(ServiceManager& locator);

private:
    Xml configData;
};

}  // namespace Verantis::Core
