// The list of models, and what is asked of a model.
#include "forces/definitions/UModel.h"

#include "foundation/files/UDataFaults.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULocalize.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"

TModels Models;

namespace {

constexpr TDefListInfo ListInfo{.Loader = "TListModels.Create",
                                .Extension = "mdl",
                                .Loaded = " models loaded, out of ",
                                .Files = " models files in"};

} // namespace

int MoveTypePriority(int moveType) {
    constexpr int Priorities[MoveType::Count] = {0, 30, 60, 85, 40, 50, 90, 2, 2, 2, 2, 20, 100, 75};
    return IsIndexOf(moveType, Priorities) ? Priorities[moveType] : 0;
}

std::string GetSubTypeName(int subType) {
    constexpr std::string_view Keys[SubType::Count] = {"strRegularType", "strIrregularType", "strMiliciaType",
                                                       "strCavalryType", "strArtilleryType", "strSupplyType",
                                                       "strShipType"};
    return GetLocalString(IsIndexOf(subType, Keys) ? Keys[subType] : "strUnknown");
}

const TRangeBandValues& TModel::GetBand(int band) const {
    const bool isFireBand = band <= RangeBand::Short && band >= RangeBand::Long;
    return RangeBands[isFireBand ? RangeBand::Close - band : 0];
}

std::string_view TModel::GetPortraitSuffix() const {
    const std::size_t start = Portrait.find('_');
    return std::string_view(Portrait).substr(start == std::string::npos ? 0 : start, 255);
}

int TModel::GetShips() const {
    return HitsPerShip == 0 ? 0 : Round(static_cast<double>(Hits) / HitsPerShip);
}

int TModel::GetDayCost(int terrain, int weather) const {
    const TTerrainDef* def = MoveRatio > 0 ? TerrainDefs.Get(terrain) : nullptr;
    const int days = def ? def->GetDayCost(weather, MoveType) : Impassable;
    return days == Impassable ? days : std::max(1, Round(days * 100.0 / MoveRatio));
}

double TModel::GetPowerValue() const {
    if (Family == Family::Supply || IsLeaderOnly() || Hits == 0) return 0;

    const TRangeBandValues& close = GetBand(RangeBand::Close);
    const double fireDiv = mdlAdvCbtDataSet ? 8 : NonZero(cbtPowerFormulaFireDiv);
    const double assault = mdlAdvCbtDataSet ? (close.Fire + close.Defence) / 20.0
                                            : static_cast<double>(Assault) / NonZero(cbtPowerFormulaAssaultDiv);
    double weight =
        OffFire / fireDiv + DefFire / fireDiv + assault + Protection / 2.0 + Penetration / 2.0 + Hits / 10.0;
    if (HasAttribute("*ArmoredShip*")) weight += 5;

    const double quality =
        TQ / 8.0 + Initiative / 8.0 + Range / 4.0 + Protection / 6.0 + Penetration / 6.0 + Hits / 20.0;
    return (weight * quality + 2 * CountBattleAbilities()) * (Hits + 0.5) / Hits;
}

int TModel::CountBattleAbilities() const {
    int count = 0;
    for (const TAbiModel& ability : Abilities) count += ability.Def->BearsOnBattle();
    return count;
}

TModels::TModels() : TDefList(ListInfo) {}

const TModel* TModels::Get(int uid) const {
    const TModel* model = TryGet(uid);
    if (!model) {
        LogMsg({"TListModels.Get", "Model UID", uid, "too high"}, Critical);
    } else if (model->UID != uid) {
        LogMsg({"TListModels.Get", "Data container for models definitions has some discrepancies, for UID", uid},
               Critical);
        return nullptr;
    }
    return model;
}

const TModel& TModels::GetLastTechModel(const TModel& model) const {
    const TModel* last = &model;
    for (int steps = 0; last->TechUpg != NoUID; ++steps) {
        const TModel* next = TryGet(last->TechUpg);
        const bool namesItself = last->TechUpg == last->UID;
        if (namesItself || !next || next->TechUpg == last->UID || steps >= Count()) {
            LogMsg({"TListModels.GetLastTechModel", "Model UID", model.UID,
                    namesItself ? "Self Referencing in the TechUpg data" : "Circular Reference in the TechUpg data"},
                   FullDebug ? Error : Reporting);
            break;
        }
        last = next;
    }
    return *last;
}

bool TModels::CheckDatas() const {
    bool sound = true;
    for (int index = 0; index < Count(); ++index) {
        const TModel& model = *TryGet(index);
        if (model.UID != index) {
            NoteUndefined(ModelsFolder, index); // the first of them is the one that is missing
            LogMsg({"Models.CheckDatas", "The entry", model.UID, model.Name, "has an erroneous UID"}, Critical);
            sound = false;
        }
    }
    return sound;
}
