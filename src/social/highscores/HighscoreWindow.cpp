/*
 * Shows the highscore table with the player's own row marked, and the change of their rank. Init
 * shows what HighscoreManager already has and asks for a new table; a HighscoreUpdateMessage leads
 * to UpdateView, which fills the rows through HighscoreEntry::Setup and scrolls if the player's
 * position has changed. The rows read the manager themselves, so they can only be set up while it
 * holds a table.
 */
#include "social/highscores/HighscoreWindow.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "backend/IUserManager.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ScrollView.h"
#include "social/highscores/HighscoreManager.h"

namespace Verantis::Pavilo {

static const Views<HighscoreWindow, HighscoreEntry> knownHighscoreWindow;

namespace {

struct RankChange {
    const char* Arrow;
    uint32_t Color;
};
// A positive difference is a climb, as a better rank is a smaller number.
RankChange LookOf(int difference) {
    if (difference > 0) return {"rank_up", 0x4C9A2AFF};
    if (difference < 0) return {"rank_down", 0xD0402BFF};
    return {"rank_same", 0x7E6038FF};
}

constexpr uint32_t Own = 0xB2EDEBFF;
constexpr uint32_t Best = 0xF3E7AEFF;
constexpr uint32_t Others = 0xFFFFFFFF;
// Indexed by position, so 2 gives rank_silver; the empty entry fills the unused 0. LastMedal has
// to match the last index.
constexpr const char* Medals[] = {"", "rank_gold", "rank_silver", "rank_bronze"};
constexpr int LastMedal = 3;

// The player comes first. Where the names take too much room, they are cut between two letters.
std::string NamesOf(const VOHighscoreEntry& row, bool isOwn) {
    constexpr size_t MostLetters = 50;
    constexpr int Named = 3;
    const std::string player = isOwn ? Service<IUserManager>()->User()->Username() : "";
    std::string names = player;
    for (const auto& user : row.UserList) names += (names.empty() ? "" : ", ") + user.Name;
    // Counted in code points, not bytes, so that no character's bytes are split: 60 become the
    // first 50 and three dots.
    if (const std::u32string letters = CodePoints(names); letters.size() > MostLetters) {
        names = Utf8(std::u32string_view(letters).substr(0, MostLetters)) + "...";
    }
    // A player's name longer than the limit is itself cut; the text then no longer starts with it,
    // and nothing is set in bold.
    const bool playerFits = isOwn && names.starts_with(player);
    std::string text = playerFits ? "[b]" + WithoutMarkup(player) + "[/b]" + WithoutMarkup(names.substr(player.size()))
                                  : WithoutMarkup(names);
    // With 10 players on the row, the label gets 7.
    if (row.UsersOnLevel > Named) {
        text += " " + Loca::Get("label_highscore_additional", {{"value", row.UsersOnLevel - Named}});
    }
    return text;
}

}  // namespace

void HighscoreEntry::Bind(Bindings& bind) {
    bind("Background", background)("RankIcon", rankIcon)("NameLabel", nameLabel)("PointsLabel", pointsLabel);
    bind("RankLabel", rankLabel);
}

void HighscoreEntry::Setup(const VOHighscoreEntry& row) {
    const Service<HighscoreManager> manager;
    const bool isOwn = row.Position == manager->HighscoreData()->CurrentPosition;
    const bool hasMedal = row.Position > 0 && row.Position <= LastMedal;
    background->Tint = Color::FromHex(isOwn ? Own : hasMedal ? Best : Others);
    // The own row shows the arrow even on a medal rank.
    rankIcon->SetSpriteName(isOwn ? LookOf(manager->RankDifference()).Arrow : hasMedal ? Medals[row.Position] : "");
    rankLabel->SetText(StringUtils::FormatNumber(row.Position));
    pointsLabel->SetText(StringUtils::FormatNumber(row.Points));
    nameLabel->SetText(NamesOf(row, isOwn));
}

void HighscoreWindow::Bind(Bindings& bind) {
    bind("ContentGrid", rows)("TitleLabel", titleLabel)("RankIndicatorLabel", rankIndicatorLabel);
    bind("RankIndicatorArrow", rankIndicatorArrow)("List", list);
}

void HighscoreWindow::OnAwake() {
    rows.UpdateDelegate = [](HighscoreEntry& view, const auto& row, int) { view.Setup(row); };
}

void HighscoreWindow::Init() {
    // Forgets the last position, so that the next table scrolls to the own row unless its position
    // is 0.
    shownPosition = 0;
    Listen<HighscoreUpdateMessage>(&HighscoreWindow::UpdateView);
    UpdateView();
    manager->GetHighscoreTable();
}

void HighscoreWindow::UpdateView() {
    const auto& table = manager->HighscoreData();
    titleLabel->Host().Parent()->SetActive(table.has_value());
    if (!table) return;
    rows.UpdateData(table->Table);
    titleLabel->SetText(Loca::Get("label_highscore_title", {{"value", table->CurrentPosition}}));
    const int difference = manager->RankDifference();
    const RankChange look = LookOf(difference);
    rankIndicatorArrow->SetSpriteName(look.Arrow);
    rankIndicatorLabel->Tint = Color::FromHex(look.Color);
    rankIndicatorLabel->SetText((difference < 0 ? "" : "+") + StringUtils::FormatNumber(difference));
    // exchange stores the new position and returns the old one, so an unchanged rank leaves the
    // list where the player has scrolled it.
    if (std::exchange(shownPosition, table->CurrentPosition) != table->CurrentPosition) ShowOwnRow();
}

// With some of those below it. The first one in view is whole.
void HighscoreWindow::ShowOwnRow() {
    constexpr int Below = 3;
    // The rows have just been filled, and their places are measured below.
    list->LayoutNow();
    const std::vector<HighscoreEntry*> views = rows.GetComponents();
    const auto own =
        std::ranges::find(rows.Items(), manager->HighscoreData()->CurrentPosition, &VOHighscoreEntry::Position);
    const auto index = static_cast<int>(own - rows.Items().begin());
    // Two rows are needed to measure the step. If no row has the player's position, index is the
    // number of items, and nothing scrolls.
    if (views.size() < 2 || index >= std::ssize(views)) return;
    const float step = views[0]->Host().LocalPosition().y - views[1]->Host().LocalPosition().y;
    const auto fitting = static_cast<int>(std::lround(list->Height() / step));  // The layout has room for whole rows.
    // With room for 6 rows, index 8 gives 6: rows 6 to 11 are in view, three of them below the
    // own.
    const int first = index < fitting ? 0 : index + Below + 1 - fitting;
    list->ScrollTo({0, step * static_cast<float>(first)});
}

}  // namespace Verantis::Pavilo
