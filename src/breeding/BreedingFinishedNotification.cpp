/*
 * Fills the popup for a newborn animal and lets hearts rise behind it. Bind() ties the members to
 * the named parts of the view, which must be done before the other two methods use them. The
 * hearts start on waking and don't depend on the data.
 */
#include "breeding/BreedingFinishedNotification.h"

#include "engine/draw/Particles.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Services.h"
#include "ui/popups/StandardContent.h"

namespace Verantis::Pavilo {

static const Views<BreedingFinishedNotification> knownBreedingFinishedNotification;

void BreedingFinishedNotification::Bind(Bindings& bind) {
    BackendNotification::Bind(bind);
    bind("Baby", baby)("Hearts", hearts)("Welcome", welcome)("Content", content)("Experience", experience);
}

void BreedingFinishedNotification::ProcessData(BreedingFinishedNotificationData& data) {
    BackendNotification::ProcessData(data);
    // The picture is a function that draws into the image. It may be empty, and then the image
    // stays as it is.
    if (data.Picture) data.Picture(*baby);
    welcome->SetText(data.SubTitle);
    content->SetText(data.Content);
    for (const PopupDisplayData& row : data.AdditionalData) experience->SetData(row);
}

// From behind the baby, as long as the player looks.
void BreedingFinishedNotification::OnAwake() {
    // With a rate of 5 and a life of 1.6 to 2.4, about 8 to 12 hearts are visible at a time.
    hearts->Add<ParticleSystem>(ParticleEffect{.Look = FindSprite("icon_heart"),
                                               .Loop = true,
                                               .Rate = 5,
                                               .Life = {1.6F, 2.4F},
                                               .Speed = {90, 170},
                                               .Spread = 50,
                                               .Radius = 200,
                                               .Size = {32, 64},
                                               .FadeIn = 0.2F});
}

}  // namespace Verantis::Pavilo
