#pragma once

#include "cards/Card.h"
#include "park/definitions/ParkTemplates.h"
#include "park/placement/PlacementMode.h"

namespace Verantis::Pavilo {

// The player enlarges an enclosure by four by four cells. Close to one that fits, the piece is attached at once;
// elsewhere it is only shown. Unless the player drags it into the park, it begins beside the enclosure that they look
// at, or else where it fits.
class EnclosureExtensionPlacementInputMode : public PlacementMode {
public:
    // Throws std::out_of_range for an unknown card.
    explicit EnclosureExtensionPlacementInputMode(CardPointer card, bool dragged = false);

    bool CanConfirm() const override;
    int CardId() const override { return card->Id; }
    const CellSet& OccupiedCells() const override { return piece; }

    void Start() override;
    void SetStartPosition(Cell middleOfView) override;
    void SetDown(bool down, Cell cell) override;
    bool IsHotZone(Cell cell) const override;
    void ShowReason() override;
    void Confirm() override;
    void Commit() override;
    void Cancel() override;

protected:
    void OnCurrentCellSet(Cell cell, bool changed) override;
    void StepBy(Cell direction) override;
    void Rollback() override;

private:
    void ShowAt(Cell cell);
    void Follow(Cell cell);
    GameEntityPointer HomeAt(Cell cell) const;
    bool Enlarge(const GameEntityPointer& home, Cell from);
    void ShowWhyNot(const GameEntity& home, Cell from);
    bool FindPlace(Cell from);
    std::vector<Cell> PlacesBeside(const GameEntity& other, Cell from);
    bool FindPlaceBeside(const GameEntity& other, Cell from);
    void Say(const char* key, const GameEntity& home);
    void SayWhatItBrings();
    bool ShowWhatToMove(const GameEntity& other, Cell from);
    bool ShowWhatToMove(Cell from);
    std::vector<GameEntityPointer> Extendable() const;
    bool HasRoom(const GameEntity& home) const;  // Around it.
    void OfferToMove(const GameEntityPointer& obstacle, Cell home);
    bool IsExtendable(const GameEntity& enclosure) const;
    GameEntityPointer SnapToEnclosure();
    void AttachTo(const GameEntityPointer& enclosure);
    void Detach();
    void ShowPreview();
    void RemovePreview();
    void PlaceNext();

    const CardPointer card;
    const bool dragged;
    bool isNext = false;  // The last piece stands: this one goes wherever there is room.
    std::shared_ptr<VOAttachmentTemplate> attachment;
    Cell aim;  // Under the finger.
    CellSet piece;
    GameEntityPointer preview;          // While it is attached nowhere.
    GameEntityPointer enclosure;        // That it is attached to.
    CellSet attachedCells;              // Its new ones, from its anchor.
    std::string growthText;             // What they are good for, if not for more animals.
    std::weak_ptr<GameEntity> lastOne;  // It is preferred.
};

}  // namespace Verantis::Pavilo
