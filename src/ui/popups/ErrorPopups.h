#pragma once

#include "ui/popups/AbstractNotification.h"

namespace Verantis::Core {

// A popup that shows a title and a text.
class TextNotification : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    Ref<Label> textLabel;
};

// Mostly the game has ended, and only the closing of this popup starts it again: the back key does that too.
class ErrorNotification : public TextNotification {
protected:
    void OnCloseMessage() override { Close(); }
};

// The back end is closed for maintenance. It has a button of its own, which tries again.
class MaintenanceNotification : public TextNotification {
protected:
    void OnCloseMessage() override { Close(); }
};

// Asks before a large download. Without an answer the start-up does not go on.
class ConfirmAssetDownloadNotification : public TextNotification {
public:
    bool CanBeDismissed() const override { return false; }
};

// The game is too old. Whatever is tried leads to its page in the store, and the popup stays.
class InvalidGameVersionNotification : public TextNotification {
public:
    void Close() override;
    void CloseInstant() override { Close(); }
    bool CanBeDismissed() const override { return false; }
};

}  // namespace Verantis::Core
