#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Task.h"
#include "park/definitions/ParkTemplates.h"
#include "park/model/Array2D.h"
#include "park/model/IEntityManager.h"
#include "park/model/ParkAnswers.h"

namespace Verantis::Pavilo {

class ExecutionBatchManager;
class IGameEntityFactory;
class IPlacementInputMode;

// Which path lies on which cell of a park, and the ground that follows from it: tiles of two by two cells, the forest
// around the park, and the street below it.
class PathManager : public Object {
public:
    static constexpr int FirstStreetRow = 96;

    PathManager(IEntityManager& entityManager, IGameEntityFactory* factory, ExecutionBatchManager* batches)
        : entityManager(entityManager), factory(factory), batches(batches) {}

    static std::string BorderOf(const std::string& material);  // A kerb, or one that softly passes into the grass.
    static bool CanHold(Rectangle2D park);  // Whatever a broken answer says, nobody fills the memory with ground.

    void SetTemplates(const RecordList<VOAttachmentTemplate>& newTemplates);
    void Forget();                                                          // Until the next park is loaded.
    Task HandleCompletePark(const VOSortedPaths& paths, Rectangle2D park);  // Over several frames.
    void ResizePark(Rectangle2D park);

    int GetPathCardId(Cell cell) const;   // 0: no path.
    std::vector<int> GetCardIds() const;  // The card of each piece.
    bool IsBlocked(Cell cell) const;      // By a path or the street.

    // Shows the path of a card on the cells; card 0 takes it away. Nobody walks there while the player draws. With the
    // commit the back end hears of it, and the paths are open.
    void SetPathPreview(const std::vector<Cell>& cells, int cardId, bool createPathModules);
    void CommitPathNetworkChanges(const std::vector<Cell>& cells, IPlacementInputMode* placement);

private:
    const VOAttachmentTemplate* TemplateAt(Cell cell) const;  // Null: no path.
    void RecreateGround(Rectangle2D area, bool createPathModules = true);
    GameEntityPointer CreateGroundTile(Cell cell, bool createPathModules) const;
    GameEntityPointer CreateGround(const std::string& material, Rectangle2D area) const;
    void CreateForest(Rectangle2D around);
    void CreateStreet();

    IEntityManager& entityManager;
    IGameEntityFactory* factory;
    ExecutionBatchManager* batches;
    RecordList<VOAttachmentTemplate> templates;
    Array2D<int> pathIds;  // Of the templates.
    IEntityManager::Entities forest;
};

}  // namespace Verantis::Pavilo
