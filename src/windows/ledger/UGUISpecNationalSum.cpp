// Filling the page about the nation. Most widgets take their texts and pictures from the dataset.
#include "windows/ledger/UGUISpecNationalSum.h"

#include "commands/UClickSounds.h"
#include "commands/states/UGameStates.h"
#include "factions/politics/UGameActors.h"
#include "factions/politics/URuler.h"
#include "foundation/display/UDisplay.h"
#include "rules/UFacAttribDef.h"
#include "rules/URulerDef.h"
#include "settings/USettings.h"
#include "windows/ledger/UOptionSwitch.h"

namespace {

enum Slot {
    FrameSlot = 669,
    RulerSlot,        ///< title, picture and name of each
    RatingSlot = 676, ///< imperialism, administration, diplomacy
    MissionSlot = 679,
    AttributeSlot, ///< four of each kind
    TitleSlot = 728
};

constexpr int GovernmentOption = 5031;
constexpr int MissionPlaces = 6, AttributeKinds = 12, ValuesOfKind = 4;
/// What the form keeps: how many missions it shows.
constexpr int MissionsStored = 1;

struct TRating {
    int TRulerItem::* Value;
    const char *Hint, *Effect;
    const int& EffectOfPoint; ///< percent
};
const TRating Ratings[] = {
    {&TRulerItem::Imperialism, "strRulerStatImperialism", "strRulerEffectImperialism", rulerChangeUnitToForcePool},
    {&TRulerItem::Administration, "strRulerStatAdministration", "strRulerEffectAdministration",
     rulerChangeStrucsOutput},
    {&TRulerItem::Diplomacy, "strRulerStatDiplomacy", "strRulerEffectDiplomacy", rulerChangeVPAccrualGain},
};

/// The first place that the texts of a mission name, as in "Hold the Narrows".
const TRegionDef* FindPlaceOf(std::string_view mission) {
    const std::string text = LowerCase(mission);
    const TRegionDef* place = nullptr;
    std::size_t first = text.npos;
    for (const TRegionDef* region : RegionDefs) {
        const std::size_t at = region->Name.empty() ? text.npos : text.find(LowerCase(region->Name));
        if (at >= first) continue;
        first = at;
        place = region;
    }
    return place;
}

/// A long name takes two lines, and moves the title down.
void ShowName(TZekLabel& name, TZekLabel& title, const std::string& text) {
    constexpr int closer = 4; // than it would stand below one line
    const bool isLong = TextWidthByFont(text, name.FontID) > name.Width;
    name.MultiLines = name.CloseLines = isLong;
    name.Layout = isLong ? TLayout::Top : TLayout::Center;
    name.SetCaption(text);
    title.Top = name.Top + (isLong ? name.GetTextHeight() - closer : name.Height);
}

} // namespace

void TGUISpecNationalSum::Init() {
    BindScrolling();
    BindArrows(Policies.Back, Policies.On, FirstOption);
}

void TGUISpecNationalSum::Fill() {
    const TFaction& player = *GameSim->PlayerFaction;
    const bool isRuled = player.Rulers->Count() > 0;
    Dataset[TitleSlot] = isRuled ? player.GetName() : GetLocalString("$strNationalSummary");
    SetText("lbTitle", Dataset[TitleSlot]);
    Dataset[FrameSlot] = isRuled ? "Rulers_TwinFrame.png" : "";
    FillRulers();
    FillMissions();
    FillOptionRow(GovernmentOption, Policies);
    FillAttributes();
}

void TGUISpecNationalSum::FillRulers() const {
    const TRulerList& rulers = *GameSim->PlayerFaction->Rulers;
    const auto at = [&](int place) { return rulers.GetByPosition(place); };
    for (int place = 0; place < RulerPosition::Count; ++place) {
        const TRulerDef* ruler = at(place) ? at(place)->GetDefinition() : nullptr;
        std::string* slots = &Dataset[RulerSlot + 3 * place];
        slots[0] = ruler ? GetLocalString(ruler->Title) : "";
        slots[1] = ruler ? ruler->ImageLarge : "";
        slots[2] = ruler ? ruler->Name : "";
        auto *name = Find<TZekLabel>(Concat("lbRulerName", place)),
             *title = Find<TZekLabel>(Concat("lbRulerTitle", place));
        if (name && title) ShowName(*name, *title, slots[2]);
    }
    bool isMoreThanCounts = false;
    for (int index = 0; index < CountOf(Ratings); ++index) {
        const TRating& rating = Ratings[index];
        const auto value = [&](const TRulerItem* ruler) { return ruler ? ruler->*rating.Value : 0; };
        const auto name = [](const TRulerItem* ruler) { return ruler ? ruler->Name : "--"; };
        const int sum = value(at(0)) + value(at(1));
        isMoreThanCounts |= sum > rulerMaxValue;
        Dataset[RatingSlot + index] = std::to_string(sum);
        const std::string hint =
            at(0)
                ? Concat(FormatLocal(GetLocalString(rating.Hint),
                                     {sum, name(at(0)), value(at(0)), name(at(1)), value(at(1))}),
                         "\xA7", FormatLocal(GetLocalString(rating.Effect), {rulerNoChangeValue, rating.EffectOfPoint}))
                : std::string();
        SetHint(Concat("img_cmd_stat", index + 1), hint);
        if (auto* word = Find(Concat("lbStatName", index + 1), Missing::Ignore)) word->SetHint(hint);
    }
    SetText("lbStatNote", isMoreThanCounts ? FormatLocal(GetLocalString("strNationStatNote"), {rulerMaxValue}) : "");
}

void TGUISpecNationalSum::FillMissions() {
    const TMissionTexts missions = GameSim->PlayerFaction->ListActorPoolTexts();
    for (int place = 1; place <= MissionPlaces; ++place)
        if (auto* image = Find<TZekImage>(Concat("imgMission", place), Missing::Ignore)) Clear(*image);
    std::string text;
    FillRows(Root->GetStorageInt(MissionsStored), CountOf(missions.Titles), [&](int row, int mission) {
        if (mission < 0) return;
        text += (text.empty() ? "" : "\xA7") + missions.Titles[mission];
        auto* image = Find<TZekImage>(Concat("imgMission", row + 1), Missing::Ignore);
        if (!image) return;
        image->SetImage("MissionActiveArea.png");
        const std::string& hint = missions.ToolStrings[mission];
        const TRegionDef* place = FindPlaceOf(Concat(missions.Titles[mission], "\xA7", hint));
        image->SetHint(place ? Concat(hint, "\xA7\xA7", FormatLocal(GetLocalString("strGUIMsgCenter"), {place->Name}))
                             : hint);
        if (!place) return;
        OnClick(*image, [place] {
            PlayTick();
            GameStates.ShowOnMap(*place);
        });
    });
    Dataset[MissionSlot] = text.empty() ? GetLocalString("$strFactionMissionEmpty") : text;
}

/// The one that the nation has shines among the four of its kind.
void TGUISpecNationalSum::FillAttributes() const {
    const TFactionAtt& attributes = GameSim->PlayerFaction->Attributes;
    for (int group = 0; group < AttributeKinds; ++group) {
        const int kind = (group + 1) * 10;
        const TFacAttribDef* own = FacAttribDefs.Find(kind, attributes.GetValue(kind));
        SetText(Concat("lbAttribute", group + 1), own ? own->Name : "");
        for (int value = 0; value < ValuesOfKind; ++value) {
            const TFacAttribDef* def = FacAttribDefs.Find(kind, value);
            std::string& picture = Dataset[AttributeSlot + ValuesOfKind * group + value];
            picture = def ? GetSwitchedPicture(def->ImageLarge, value == attributes.GetValue(kind))
                      : kind == FacAttrib::Tech ? ""
                                                : "AttributeBack_OFF.png";
            if (auto* image = Find(CellName("imgNationalAtbItem", group, value), Missing::Ignore))
                image->SetHint(def ? Concat(def->Name, "\xA7\xA7", def->Text) : "");
        }
    }
}
