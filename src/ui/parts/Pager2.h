#pragma once

#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "ui/parts/ListProvider.h"

namespace Verantis::Core {

// Shows which of several pages is open, and opens others: <Pager name="Pager"/>. A few pages are dots, many are numbers
// of which the player may type one; the left and right keys turn them. Pages count from 1. A single page has none,
// unless dontDisable="true".
class Pager2 : public View {
public:
    void Setup(int newPages, int selectedPage);
    void ChangePage(int newPage);  // One that doesn't exist, or is open already, changes nothing.
    int Pages() const { return pages; }
    int CurrentPage() const { return currentPage; }  // 0 before the first setup.
    Event<> OnPageChanged;                           // By the player or by code.
    void FitInto(float room);                        // Where the dots are too wide there are numbers.

    void Bind(Bindings& bind) override;

private:
    void OnPrevPage() { ChangePage(currentPage - 1); }
    void OnNextPage() { ChangePage(currentPage + 1); }
    void OnToggle(SceneObject& control);
    void ChangePageFromInputField();
    void Refresh();

    bool dontDisable = false;  // Also for a single page, or none.
    int mostDots = 12;         // <Pager dots="3"/> where there is little room.
    int fittingDots = mostDots;
    int pages = 0;
    int currentPage = 0;

    ListProvider<Toggle, int> toggles;
    Ref<Button> prevButton, nextButton;
    Ref<Widget> numbers;
    Ref<TextInput> currentPageInput;
    Ref<Label> pagesLabel;
};

}  // namespace Verantis::Core
