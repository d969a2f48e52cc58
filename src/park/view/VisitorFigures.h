#pragma once

#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/layout/Bindings.h"
#include "engine/widgets/View.h"

namespace Verantis::Pavilo {

// How many visitors are in the player's park: <Label view="VisitorCountLabel" text="0"/>
class VisitorCountLabel : public View {
public:
    void OnFrame(float gameSeconds) override;

private:
    int shown = -1;
};

// How they feel, by one of several pictures, the saddest first.
class VisitorHappinessSprite : public View {
public:
    void Bind(Bindings& bind) override;
    void OnStarted() override;

private:
    void Refresh();
    std::string spriteNames;  // Separated by commas.
    float roundUpAt = 0.5F;
};

// Around both: a tap tells what they miss most.
class VisitorFigures : public View {
public:
    void Bind(Bindings& bind) override;

private:
    void TellWish();
};

}  // namespace Verantis::Pavilo
