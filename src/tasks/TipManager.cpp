/*
 * Turns the manifest's tip entries into pairs of localization keys and offers them as a service;
 * GetTips lends out the list itself, which the next Load empties and fills again.
 */
#include "tasks/TipManager.h"

#include "core/Logger.h"
#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

namespace {

class TipManager : public Object, public ITipManager {
public:
    void Load(const Xml& section) override {
        tips.clear();
        for (const Xml& tip : section.Children("tipp")) {
            if (const Xml stem = tip.Child("loca")) {
                // The stem "feeding" gives the keys "feeding_title" and "feeding_content".
                tips.push_back({stem.Text() + "_title", stem.Text() + "_content"});
            } else {
                Logger::Log("[Tips]A tip needs <loca>", LogLevel::Warning);
            }
        }
    }
    const std::vector<Tip>& GetTips() const override { return tips; }

private:
    std::vector<Tip> tips;
};

}  // namespace

static const Offer<ITipManager, TipManager> offerTipManager;

}  // namespace Verantis::Pavilo
