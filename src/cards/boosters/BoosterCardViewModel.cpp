/*
 * Shows one booster card and turns it over in two halves. SetData lays a card down as it is, while
 * Reveal narrows the back to its edge, ShowFace swaps it for the face and widens that, and
 * FinishTurn adds the sparkles. The new card is stored when the turn begins, so IsRevealed speaks
 * of it before its face can be seen. StopAllAnimations cuts a turn short and leaves the proper
 * side showing at full size.
 */
#include "cards/boosters/BoosterCardViewModel.h"

#include "cards/CardViewModel.h"

namespace Verantis::Pavilo {

static const Views<BoosterCardViewModel> knownBoosterCardViewModel;

namespace {

// A turn of 0.4 seconds gives each half 0.2.
constexpr float HalfTurn = BoosterCardViewModel::TurnTime / 2;
constexpr TweenProperty::Value Flat{1, 1, 1, 0};
constexpr TweenProperty::Value OnEdge{0, 1.08F, 1, 0};

// Better cards sparkle more.
ParticleEffect SparklesFor(const VOCard& card) {
    // A card without a rarity counts as Common. A rarity value of 0 gives a burst of 8, a value of
    // 2 one of 24.
    const int rarity = static_cast<int>(card.Rarity.value_or(CardRarity::Common));
    return {.Look = FindSprite("sparkle"),
            .StartColor = {1, 0.85F, 0.3F, 1},
            .Duration = 0.1F,
            .Burst = 8 + 8 * rarity,
            .Life = {0.4F, 1},
            .Speed = {80, 260},
            .Spread = 180,
            .Radius = 70,
            .Size = {20, 50},
            .Growth = 0.3F,
            .Spin = {-120, 120}};
}

}  // namespace

void BoosterCardViewModel::Bind(Bindings& bind) {
    bind("RevealedState", revealedState)("UnrevealedState", unrevealedState);
}

void BoosterCardViewModel::OnAwake() {
    revealEffect = &Host().AddChild("RevealEffect").Add<ParticleSystem>();
    revealEffect->PlayAtStart = false;
}

void BoosterCardViewModel::SetData(const VOBoosterCard& value) {
    StopAllAnimations();
    card = value;
    Refresh();
}

void BoosterCardViewModel::Refresh() {
    unrevealedState->SetActive(!card.Revealed);
    revealedState->Host().SetActive(card.Revealed);
    if (card.Revealed) revealedState->SetCard(card.Card);
}

void BoosterCardViewModel::Reveal(const VOBoosterCard& value) {
    // Comes before the new card is stored, so that an unfinished turn settles on the card it was
    // showing.
    StopAllAnimations();
    card = value;
    revealing = true;
    turn = &TweenTo(*unrevealedState, TweenProperty::Scale, OnEdge,
                    {.Duration = HalfTurn, .Shape = Ease::QuadraticIn, .Then = [this] { ShowFace(); }});
}

void BoosterCardViewModel::ShowFace() {
    Refresh();
    SceneObject& face = revealedState->Host();
    // The back has just shrunk to no width, so the face must start from none; at full width it
    // would flash up first.
    face.SetLocalScale({0, 1, 1});
    turn = &TweenTo(face, TweenProperty::Scale, Flat,
                    {.Duration = HalfTurn, .Shape = Ease::BackOut, .Then = [this] { FinishTurn(); }});
}

void BoosterCardViewModel::FinishTurn() {
    StopAllAnimations();
    if (!card.Card) return;
    revealEffect->Effect = SparklesFor(*card.Card);
    revealEffect->Play();
}

void BoosterCardViewModel::StopAllAnimations() {
    if (turn) turn->Stop();
    turn = nullptr;
    // A turn cut in its first half has not switched the face on yet, so Refresh does it here. The
    // flag is cleared in the same step, and a second call finds nothing to settle.
    if (std::exchange(revealing, false)) Refresh();
    unrevealedState->SetLocalScale({1, 1, 1});
    revealedState->Host().SetLocalScale({1, 1, 1});
}

}  // namespace Verantis::Pavilo
