#pragma once

#include <string>

#include "backend/JsonCall.h"
#include "engine/data/OrderedMap.h"

namespace Verantis::Core {

struct GetLocalizationTableResponse {
    OrderedMap<std::string, Json> Loca;  // Texts by key; "empty_count" among them is none.

    void Fields(JsonFields& json) { json("loca", Loca); }
};

struct GetLocalizationResponse {
    std::string Hash;  // The key.
    std::string Value;

    void Fields(JsonFields& json) { json("hash", Hash)("value", Value); }
};

// The first value of each list counts.
using GetGameConstantsTableResponse = OrderedMap<std::string, Json>;

// The calls about what all players share: texts, constants, content.
class UtilService : public BaseService {
public:
    explicit UtilService(IRemoteServices* remoting);
    ~UtilService() override;

    TsJsonCall<GetGameConstantsTableResponse()> getGameConstantsTable{*this, "getGameConstantsTable"};
    TsJsonCall<GetLocalizationTableResponse(int size, int offset, Json alwaysNull, std::string language)>
        getLocalizationPart{*this, "getLocalizationPart"};
    TsJsonCall<GetLocalizationResponse(std::string key, std::string language)> getLocalization{*this,
                                                                                               "getLocalization"};
    // While it changes by less than the file cache tolerates, cached data is valid.
    TsJsonCall<std::string()> getLastRecacheDate{*this, "getLastRecacheDate"};
    TsJsonCall<std::string(std::string version)> getDownloadableAssetSize{*this,
                                                                          "getDownloadableAssetSize"};  // Kilobytes.
};

}  // namespace Verantis::Core
