/*
 * Declares the view model for the buttons that act on a whole tank: SetTank gives it the tank and
 * the owning window, and the private handlers stand for the clicks on care, feeding, fun, removal,
 * shop and breeding.
 */
#pragma once

#include "ui/ViewModelBehavior.h"

namespace Engine {
class Button;
}

namespace Verantis::Pavilo {

struct AnimalNeed;
class VivariumDataProvider;
class VivariumWindow;

// What can be done with the whole tank that the window shows.
class VivariumButtonManager : public ViewModelBehavior {
public:
    void SetTank(VivariumDataProvider& shown, VivariumWindow& owner);
    void Refresh();
    void Bind(Bindings& bind) override;

private:
    void Handle(const AnimalNeed& need);
    void OnCareClicked();
    void OnFeedClicked();
    void OnFunClicked();
    void OnRemovedClicked();
    void RemoveAll();
    void OnShopClicked();
    void OnBreedingClicked();

    Ref<VivariumDataProvider> tank;
    Ref<VivariumWindow> window;
    Ref<Button> careButton, feedButton, entertainButton, removeButton, openShopButton, breedingButton;
};

}  // namespace Verantis::Pavilo
