#include "park/placement/EnclosureExtensionPlacementInputMode.h"

#include <algorithm>

#include "core/ServiceLocator.h"
#include "engine/data/Text.h"
#include "park/model/IFactoryManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/KindFactories.h"
#include "park/model/SpatialModule.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/placement/PlacementMessages.h"

namespace Verantis::Pavilo {

namespace {

constexpr int PieceSize = 4;

EnclosureFactory& Factory() {
    return Need(Need(ServiceLocator::Get<IFactoryManager>()).GetFactory<EnclosureFactory>());
}

// Extensions keep to a raster that begins at the enclosure.
bool SameRaster(Cell one, Cell other) {
    const Cell way = one - other;
    return way.X % PieceSize == 0 && way.Y % PieceSize == 0;
}

}  // namespace

EnclosureExtensionPlacementInputMode::EnclosureExtensionPlacementInputMode(CardPointer card)
    : card(std::move(card)), attachment(Factory().GetAttachmentTemplate(this->card->Id)) {
    if (!attachment) throw std::out_of_range("No extension for the card " + this->card->Name);
}

// --- The player's hand

void EnclosureExtensionPlacementInputMode::OnCurrentCellSet(Cell cell, bool /*changed*/) {
    if (!piece.Empty() && *piece.begin() != cell && !asked) ShowAt(cell);
}

void EnclosureExtensionPlacementInputMode::StepBy(Cell direction) {
    if (!piece.Empty() && !asked) ShowAt(*piece.begin() + direction);
}

bool EnclosureExtensionPlacementInputMode::IsHotZone(Cell cell) const {
    if (piece.HasContactOrContains(cell)) return true;
    return enclosure && enclosure->Spatial->OccupiedCells().HasContactOrContains(cell);
}

void EnclosureExtensionPlacementInputMode::ShowAt(Cell cell) {
    Detach();
    const Cell corner = InsideOfPark(cell, {}, PieceSize, PieceSize);
    piece = CellSet(corner.X, corner.Y, PieceSize, PieceSize);
    if (const GameEntityPointer found = FindEnclosure()) {
        AttachTo(found);
    } else {
        ShowPreview();
    }
    ShowCells(piece.Cells(), CanConfirm());
}

bool EnclosureExtensionPlacementInputMode::CanConfirm() const {
    const auto* rules = enclosure ? enclosure->GetModule<IPlacableModule>() : nullptr;
    return rules && rules->GetInvalidCells().Cells.empty();
}

// --- The enclosure that it belongs to

GameEntityPointer EnclosureExtensionPlacementInputMode::FindEnclosure() const {
    std::vector<GameEntityPointer> candidates;
    for (const Cell beside : piece.BorderingCells()) {
        for (const GameEntityPointer& other : OwnPark().EntityManager->GetNonGroundEntitiesAt(beside, true)) {
            const auto* container = other->GetModule<EnclosureContainerModule>();
            if (other != preview && container && container->IsValidEnclosure()) candidates.push_back(other);
        }
    }
    const auto fits = [&](const GameEntityPointer& other) {
        return Need(other->GetModule<EnclosureDataProvider>()).Template().EnclosureTypes == attachment->TypeFlags &&
               SameRaster(other->Spatial->Anchor(), *piece.begin()) &&
               !other->Spatial->OccupiedCells().Intersects(piece);
    };
    std::erase_if(candidates, std::not_fn(fits));
    const auto preferred = std::ranges::find(candidates, lastOne.lock());
    if (preferred != candidates.end()) return *preferred;
    return candidates.empty() ? nullptr : candidates.front();
}

void EnclosureExtensionPlacementInputMode::AttachTo(const GameEntityPointer& found) {
    RemovePreview();
    enclosure = found;
    lastOne = found;
    ISpatialModule& spatial = *enclosure->Spatial;
    CellSet larger = spatial.LocalCells();
    attachedCells.Clear();
    for (const Cell cell : piece) attachedCells.Add(spatial.ToLocal(cell));
    larger.Merge(attachedCells);
    spatial.Reset(spatial.X(), spatial.Y(), larger);
}

void EnclosureExtensionPlacementInputMode::Detach() {
    const GameEntityPointer attached = std::exchange(enclosure, nullptr);
    if (!attached || attached->Disposed()) return;
    ISpatialModule& spatial = *attached->Spatial;
    CellSet smaller = spatial.LocalCells();  // It may have got another piece meanwhile.
    for (const Cell cell : attachedCells) smaller.Remove(cell);
    spatial.Reset(spatial.X(), spatial.Y(), smaller);
}

void EnclosureExtensionPlacementInputMode::ShowPreview() {
    if (!preview) {
        const std::vector<std::string> words = Split(card->Name, '_');
        preview = Factory().GetPreviewEntity(words.size() > 1 ? words[1] : "");
        if (preview) OwnPark().EntityManager->AddEntity(preview);
    }
    if (preview) preview->Spatial->MoveTo(*piece.begin());
}

void EnclosureExtensionPlacementInputMode::RemovePreview() {
    const GameEntityPointer shown = std::exchange(preview, nullptr);
    if (shown && !shown->Disposed()) shown->EntityManager().RemoveEntity(shown);
}

// --- The end

void EnclosureExtensionPlacementInputMode::Confirm() {
    if (!CanConfirm()) return Cancel();
    WaitForServer(1);
    asked = true;
    ClearOverlays();
    Need(enclosure->GetModule<EnclosureDataProvider>()).CommitEnclosureExtension(attachment->Id, this);
}

void EnclosureExtensionPlacementInputMode::Commit() {
    bus.Publish(PlacementFinishedMessage(this, *piece.begin()));
    PlaceNext();
}

void EnclosureExtensionPlacementInputMode::Cancel() {
    Detach();
    RemovePreview();
    ClearOverlays();
}

void EnclosureExtensionPlacementInputMode::Rollback() {
    Detach();
    PlaceNext();
}

void EnclosureExtensionPlacementInputMode::PlaceNext() {
    if (card->Count() < 1 || !MayFollowUp()) return;
    FollowUp(std::make_shared<EnclosureExtensionPlacementInputMode>(card), *piece.begin() + Cell{PieceSize, 0});
}

}  // namespace Verantis::Pavilo
