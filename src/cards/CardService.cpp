#include "cards/CardService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<CardService> offer;

CardService::CardService(IRemoteServices* remoting) : BaseService(remoting, "Shop") {}
CardService::~CardService() = default;

}  // namespace Verantis::Pavilo
