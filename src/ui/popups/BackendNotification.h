#pragma once

#include "ui/popups/AbstractNotification.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/StandardContent.h"

namespace Verantis::Core {

class BackendNotificationData : public INotificationData {
public:
    int Id = 0;  // Of the notification. 0: it was reported already.
    SharedLine Shared;
    int Rarity = 0;  // Of whoever it welcomes.
};

// Several notifications of one type in one popup.
class BackendListNotificationData : public INotificationData {
public:
    std::vector<VOBackendNotification> BackendData;
};

// The base of popups that tell news from the back end. However the player closes one, they have read it.
template <class T = BackendNotificationData>
class BackendNotification : public AbstractNotification<T> {
public:
    float Delay() const override { return 0.5F; }
    void Close() override {
        if (this->GetData() && !this->Closing()) SetFetched();
        AbstractNotification<T>::Close();
    }

protected:
    void OnCloseMessage() override { Close(); }
    virtual void SetFetched() { Service<IBackendNotificationManager>()->SetNotificationFetched(id); }
    void ProcessData(T& data) override { id = data.Id; }

    int id = 0;
};

// The standard popup for them.
class StandardBackendNotification : public BackendNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(BackendNotificationData& data) override;
    void OnCloseMessage() override;

private:
    Ref<StandardContent> content;
};

}  // namespace Verantis::Core
