#pragma once

#include "ui/AbstractNotification.h"
#include "ui/StandardContent.h"

namespace Verantis::Core {

// Most popups are this one: see StandardNotificationData.
class StandardNotification : public AbstractNotification<StandardNotificationData> {
public:
    void Bind(Engine::Bindings& bind) override;

protected:
    void ProcessData(StandardNotificationData& data) override { content->SetData(data); }

private:
    Engine::Ref<StandardContent> content;
};

}  // namespace Verantis::Core
