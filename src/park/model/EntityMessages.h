#pragma once

#include "core/MessageBus.h"
#include "park/model/CellSet.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

class VOCard;

// About one entity.
class EntityMessage : public MessageBase {
public:
    EntityMessage(Object* sender, GameEntityPointer entity) : MessageBase(sender), Entity(std::move(entity)) {}
    GameEntityPointer Entity;
};

// The place of a placed object has changed. The old cells are those of the park that it covered before.
class EntityMovedMessage : public EntityMessage {
public:
    EntityMovedMessage(Object* sender, GameEntityPointer entity, Cell from, Cell to, CellSet oldCells)
        : EntityMessage(sender, std::move(entity)), Old(from), New(to), OldOccupiedCells(std::move(oldCells)) {}
    Cell Old;
    Cell New;
    CellSet OldOccupiedCells;
};
class EntityFlippedMessage : public EntityMessage {
public:
    EntityFlippedMessage(Object* sender, GameEntityPointer entity, CellSet oldCells)
        : EntityMessage(sender, std::move(entity)), OldOccupiedCells(std::move(oldCells)) {}
    CellSet OldOccupiedCells;
};
class EntityDeformedMessage : public EntityMessage {
public:
    EntityDeformedMessage(Object* sender, GameEntityPointer entity, CellSet oldCells)
        : EntityMessage(sender, std::move(entity)), OldOccupiedCells(std::move(oldCells)) {}
    CellSet OldOccupiedCells;
};
// The state of its render module has changed: draw it anew.
class EntityStateChangedMessage : public EntityMessage {
public:
    using EntityMessage::EntityMessage;
};
// A factory has made it.
class GameEntityCreatedMessage : public EntityMessage {
public:
    using EntityMessage::EntityMessage;
};

// The back end has accepted what the player did with an object.
class GameEntityMessage : public EntityMessage {
public:
    GameEntityMessage(Object* sender, GameEntityPointer entity, std::shared_ptr<VOCard> card)
        : EntityMessage(sender, std::move(entity)), Card(std::move(card)) {}
    std::shared_ptr<VOCard> Card;  // Of the catalogue, when the answer changed it; that of a moved animal. Or null.
};
class GameEntityBuiltMessage : public GameEntityMessage {
public:
    GameEntityBuiltMessage(Object* sender, GameEntityPointer entity, std::shared_ptr<VOCard> card, bool xpGained)
        : GameEntityMessage(sender, std::move(entity), std::move(card)), XpGained(xpGained) {}
    bool XpGained;
};
class GameEntityMovedMessage : public GameEntityMessage {
public:
    using GameEntityMessage::GameEntityMessage;
};
class GameEntityUpdatedMessage : public GameEntityMessage {
public:
    using GameEntityMessage::GameEntityMessage;
};
// A building is ready at once, because the player has paid for it.
class GameEntityFinishedMessage : public GameEntityMessage {
public:
    using GameEntityMessage::GameEntityMessage;
};
// It leaves the park right after.
class GameEntityRemovingMessage : public GameEntityMessage {
public:
    using GameEntityMessage::GameEntityMessage;
};

// The own park has got these, or is about to lose them.
class EntitiesAddedMessage : public MessageBase {
public:
    EntitiesAddedMessage(Object* sender, std::vector<GameEntityPointer> entities)
        : MessageBase(sender), Entities(std::move(entities)) {}
    std::vector<GameEntityPointer> Entities;
};
class EntitiesRemovedMessage : public MessageBase {
public:
    EntitiesRemovedMessage(Object* sender, std::vector<GameEntityPointer> entities)
        : MessageBase(sender), Entities(std::move(entities)) {}
    std::vector<GameEntityPointer> Entities;
};

}  // namespace Verantis::Pavilo
