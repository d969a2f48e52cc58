/*
 * Fills the widgets of a popup's body from PopupData: texts, picture, prices and value rows. Bind
 * ties the references to names in the layout and has to run before SetData, which dereferences
 * them. The same content can be given data again, so SetData also hides what is now empty, resets
 * the picture's size and replaces the rows.
 */
#include "ui/popups/StandardContent.h"

#include <map>

#include "core/Logger.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Core {

namespace {

const char* IconOf(PopupDisplayData::ValueTypes type) {
    using enum PopupDisplayData::ValueTypes;
    // NotDisplayedData has no entry, so the search fails and the empty name makes SetData hide the
    // row's icon.
    static const std::map<PopupDisplayData::ValueTypes, const char*> icons{{Money, "icon_money"},
                                                                           {Premium, "icon_diamond"},
                                                                           {Xp, "icon_star"},
                                                                           {BreedingChance, "icon_breeding"},
                                                                           {Achievement, "icon_trophy"}};
    const auto found = icons.find(type);
    return found == icons.end() ? "" : found->second;
}

void ShowText(Label& label, const std::string& text) {
    label.SetText(text);
    label.SetShown(!text.empty());
}

}  // namespace

static const Views<PopupDisplay, StandardContent> knownStandardContent;

// --- Value rows

void PopupDisplay::Bind(Bindings& bind) { bind("Icon", icon)("Value", value)("Description", description); }

void PopupDisplay::SetData(const PopupDisplayData& data) {
    const std::string sprite = IconOf(data.ValueType);
    icon->SetSpriteName(sprite);
    icon->SetShown(!sprite.empty());
    value->SetText(data.Value);
    description->SetText(data.Description);
}

// --- The whole

void StandardContent::Bind(Bindings& bind) {
    bind("SubTitle", subTitle)("TextLabel", textLabel)("Icon", icon)("IconOverlay", iconOverlay);
    bind("IconBackground", iconBackground);
    bind("Price", price)("ExchangePrice", exchangePrice)("PriceDisplay", priceDisplay);
    bind("ExchangeDisplay", exchangeDisplay)("DataDisplayGrid", dataDisplayGrid);
    bind("DataDisplayPrefab", dataDisplayPrefab);
}

void StandardContent::SetData(const PopupData& data) {
    ShowText(*subTitle, data.SubTitle);
    ShowText(*textLabel, data.Content);
    // The style is copied, changed and set back, so that all but the alignment stays as it was.
    TextStyle style = textLabel->Style();
    style.Align = data.Alignment;
    textLabel->SetStyle(style);
    ShowIcon(data);
    ShowPrices(data);
    // Rows of an earlier call have to go first, or the new ones would be added to them.
    dataDisplayGrid->DestroyChildren();
    for (const PopupDisplayData& row : data.AdditionalData) {
        dataDisplayPrefab.Instantiate<PopupDisplay>(*dataDisplayGrid).SetData(row);
    }
    dataDisplayGrid->SetActive(!data.AdditionalData.empty());
}

void StandardContent::ShowIcon(const PopupData& data) {
    if (!data.Picture && data.Icon.empty()) {
        Logger::Log("[Popup] No icon or card was set! Displaying default icon!", LogLevel::Warning);
    }
    // Set even when there is a Picture, which runs only after this and after the background is
    // switched on, so that what it draws or hides is not undone here.
    icon->SetSpriteName(data.Icon.empty() ? NotificationIcons::Default : data.Icon);
    iconBackground->SetActive(true);  // A picture may hide it.
    if (data.Picture) data.Picture(*icon);
    const auto height = static_cast<float>(data.FixedImageHeight);
    // A height of 200 with an aspect of 0.75 gives a width of 150. Without a fixed height both
    // hints are cleared, which also drops those of earlier data.
    icon->Hints.Height = height > 0 ? std::optional(height) : std::nullopt;
    icon->Hints.Width = height > 0 ? std::optional(height * data.FixedImageAspect) : std::nullopt;
    // The margin already contains the previous offset, so only the difference is applied. From
    // (10, 5) to (12, 5) the shift is (2, 0): left grows by 2 and right shrinks by 2, which moves
    // the picture and keeps the sum of its margins. The same data again shift nothing.
    const Vector2 shift = data.IconOffset - std::exchange(iconOffset, data.IconOffset);
    Edges& margin = icon->Hints.Margin;
    margin = {margin.Left + shift.x, margin.Top - shift.y, margin.Right - shift.x, margin.Bottom + shift.y};
    icon->MarkChanged();
    iconOverlay->SetSpriteName(data.IconOverlay);
    iconOverlay->SetShown(!data.IconOverlay.empty());
}

void StandardContent::ShowPrices(const PopupData& data) {
    priceDisplay->SetActive(data.Price.has_value());
    // Needs both prices: with an ExchangePrice alone, neither display is active, although its
    // label is still filled below.
    exchangeDisplay->SetActive(data.Price && data.ExchangePrice);
    if (data.Price) price->SetPrice(*data.Price);
    if (data.ExchangePrice) exchangePrice->SetPrice(*data.ExchangePrice);
}

}  // namespace Verantis::Core
