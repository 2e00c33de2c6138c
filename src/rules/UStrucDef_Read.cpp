// Reading the file of a structure definition. A key that is absent leaves the default that the header gives.
#include "foundation/texts/UFields.h"
#include "rules/UStrucDef.h"

namespace {

constexpr int KindFromFlags = -1;
constexpr int OutputChangeCount = 6;

void ReadKey(const TDefFile& file, std::string_view key, int& field) {
    field = file.StrictInt(key, field);
}
void ReadKey(const TDefFile& file, std::string_view key, bool& field) {
    field = file.Flag(key, field);
}
void ReadKey(const TDefFile& file, std::string_view key, std::string& field) {
    field = file.Text(key);
}

/// Reads the key that is named like the field.
#define READ(field) ReadKey(file, #field, def.field)

/// A flag that is read as an integer, so that "01" is on too.
bool IsOne(const TDefFile& file, std::string_view key, bool absent = false) {
    return file.StrictInt(key, absent) == 1;
}

void ReadKindFlags(TStrucDef& def, const TDefFile& file) {
    std::int64_t sum = 0;
    const auto flag = [&](std::string_view key) {
        sum += file.StrictInt(key);
        return IsOne(file, key);
    };
    def.IsHarbor = flag("IsHarbor");
    def.IsFort = flag("IsFort");
    def.IsCity = flag("IsCity");
    def.IsDepot = flag("IsDepot");
    def.IsProdSite = flag("IsProdSite");
    def.IsVarious = flag("IsVarious");
    if (sum != 1)
        LogMsg({"TStrucDef.Create", "StrucDef kind definition is erroneous for: (UID/Name):", def.UID, def.Name},
               Error);
}

void ReadKind(TStrucDef& def, const TDefFile& file) {
    // In the order of StrucKind.
    const std::array flags = {&def.IsHarbor, &def.IsFort, &def.IsCity, &def.IsDepot, &def.IsProdSite, &def.IsVarious};
    if (const int kind = file.StrictInt("Kind", KindFromFlags); kind == KindFromFlags)
        ReadKindFlags(def, file);
    else
        *flags[IsIndexOf(kind, flags) ? kind : StrucKind::Various] = true;

    def.Kind = StrucKind::Harbor;
    while (def.Kind < StrucKind::Various && !*flags[def.Kind]) ++def.Kind;
}

void ReadPlacement(TStrucDef& def, const TDefFile& file) {
    READ(SubKind);
    READ(Family);
    def.InCityScape = IsOne(file, "IsCityScape", IsOne(file, "InCityScape"));
    def.InCountrySide = IsOne(file, "InCountrySide");
    def.IsExclusive = IsOne(file, "IsExclusive", true) || def.IsHarbor || def.IsFort || def.IsCity || def.IsDepot;
    def.CanDuplicate = IsOne(file, "CanDuplicate") && !def.IsExclusive;
    def.PillagerCanCapture = file.Flag("PillagerCanCapture") || !def.IsExclusive;
    READ(AllowEnemyPresence);
    READ(NoRazeLevel);
    READ(MaxLevel);
    READ(UpgradeTo1);
    READ(UpgradeTo2);
    READ(ResourceNeed);
    READ(Generation);
    READ(ScriptFileName);
    READ(ScriptName);
}

void ReadDisplay(TStrucDef& def, const TDefFile& file) {
    def.Bitmap = file.Text("Bitmap", NoImage);
    def.Sprite = file.Text("Sprite", NoImage);
    def.SpriteAlone = file.Text("SpriteAlone", NoImage);
    def.PanelImage = file.Text("PanelImage", NoImage);
    READ(AltPlateNameOffs);
    if (const int layer = file.Int("z", NotANumber); layer != NotANumber)
        def.Layer = layer;
    else
        LogMsg({file.Loader, "StrucDef layer is not a numeric in file", file.Path()}, Error);
}

void ReadCost(TStrucDef& def, const TDefFile& file) {
    def.Cost.Money = file.StrictInt("StateFunds");
    if (def.Cost.Money == 0) def.Cost.Money = file.StrictInt("MoneyCost");
    def.Cost.Capital = file.StrictInt("CapitalFunds");
    def.Cost.Steel = file.StrictInt("Steel");
    def.Cost.Coal = file.StrictInt("Coal");
    def.Cost.Mfg = file.StrictInt("Goods");
    def.Cost.WSU = file.StrictInt("WSUCost");
    def.Cost.Days = file.StrictInt("DayCost", 15);

    // Each value has two keys; the second wins.
    for (int index = 0; index < CountOf(def.Elements); ++index) {
        TStrucDef::TElementCost& elements = def.Elements[index];
        ReadKey(file, Concat("ModelType", index), elements.Type);
        ReadKey(file, Concat("EltSubType", index), elements.Type);
        ReadKey(file, Concat("UnitCost", index), elements.Amount);
        ReadKey(file, Concat("EltAmount", index), elements.Amount);
    }
    READ(CostChangeCoastal);
    READ(CostChangeInland);
    READ(CostIncreaseTerrainPerc);
}

void ReadBuildRules(TStrucDef& def, const TDefFile& file) {
    READ(BuildLevel);
    READ(MinCityLvl);
    READ(MinCP);
    READ(MaxCP);
    READ(MinDev);
    READ(MaxDev);
    READ(MinControl);
    READ(LoseControl);
    READ(RequireOtherAttribs);
    READ(ExcludeOtherAttribs);
    READ(OnBuildRemTheseAttribsSelf);
    READ(OnBuildRemTheseAttribsOther);
    READ(OnBuildRemTheseAttribsSelfArea);
    READ(OnBuildRemTheseAttribsOtherArea);
    READ(BuildWeightLand);
    READ(BuildWeightAir);
    READ(BuildWeightNaval);
    READ(AIBuildCoeff);
}

void ReadStaff(TStrucDef& def, const TDefFile& file) {
    constexpr std::array needs = {"Serviles", "Peasants", "Workers", "MiddleClass", "UpperClass", "Aristocrats"};
    constexpr std::array replacements = {"ReplServiles",      "ReplPeasants",   "ReplWorkers",
                                         "MinEffMiddleClass", "ReplUpperClass", "ReplAristocrats"};
    for (int index = 0; index < CountOf(needs); ++index) {
        ReadKey(file, needs[index], def.Population[index]);
        ReadKey(file, replacements[index], def.Replacement[index]);
    }
}

void ReadSupply(TStrucDef& def, const TDefFile& file) {
    READ(Supply);
    READ(SupplyProd);
    READ(AmmoProd);
    READ(PowerProd);
    READ(SupplyWant);
    READ(AmmoWant);
    READ(PowerWant);
    READ(MinLevelSend);
    READ(MinLevelWant);
    READ(FillAmmo);
    READ(FillPower);
    READ(AllowUnorganized);
    READ(RecoverRate);
    READ(RecovKind);
    READ(RplMinLevel);
    def.RecovUseLevel = IsOne(file, "RecovUseLevel");
}

void ReadColonialRules(TStrucDef& def, const TDefFile& file) {
    READ(ColonialStructure);
    READ(ColonialCapitalOnly);
    READ(ColCPChgTurn);
    READ(ColCPChgCap);
    READ(ColRRChgTurn);
    READ(ColRRChgTurnMin);
    READ(ColRRChange);
    READ(OnBuildColCPChgSelf);
    READ(OnBuildColCPChgOther);
    READ(OnBuildColCPChgSelfArea);
    READ(OnBuildColCPChgOtherArea);
    READ(MinAvgCPColArea);
    READ(ColTradePost);
    READ(ExcludeColAreaStatusOther);
    READ(ColonialProductionChange);
    READ(ColonialProductionChangeArea);
    READ(CPLossOnStcLost);
    READ(OnBuildChangeColStatusTo);
}

void ReadLossRules(TStrucDef& def, const TDefFile& file) {
    READ(Garrison);
    ReadKey(file, "OnGarrisonLossChanceLoseLvl", def.GarrisonLossChanceDestroy);
    READ(GarrisonLossChanceDestroy);
    READ(ChanceLoseLvlModPerLevel);
    READ(DestroyedNoFP);
    READ(VPGainOnStcBuilt);
    READ(VPLossOnStcLost);
}

#undef READ

TDoubleList ReadGoods(const TStrucDef& def, const TDefFile& file, std::string_view prefix, std::string_view side) {
    const auto report = [&](std::string_view fault) {
        LogMsg({file.Loader, def.UID, def.Name, Concat("a merchandise (", side, ") has an improper ", fault)}, Error);
    };
    TDoubleList goods;
    for (const std::string& value : file.Series(prefix)) {
        const int merchandise = GetIntField(value, 1, '|', NoUID);
        const int amount = GetIntField(value, 2, '|', -1);
        if (merchandise == NoUID)
            report("UID, check the alias used.");
        else if (amount < 0)
            report("amount, check the value used.");
        else
            goods.Add(merchandise, amount);
    }
    return goods;
}

void ReadProduction(TStrucDef& def, const TDefFile& file) {
    constexpr TAssetKey OwnKeys[] = {{"WSU", &TCosts::WSU},
                                     {"PHAsset1", &TCosts::PHAsset1},
                                     {"PHAsset2", &TCosts::PHAsset2},
                                     {"PHAsset3", &TCosts::PHAsset3},
                                     {"PHAsset4", &TCosts::PHAsset4}};
    def.InputAssets = ReadAssets(file, "Inp_", OwnKeys);
    def.OutputAssets = ReadAssets(file, "Out_", OwnKeys);
    def.InputGoods = ReadGoods(def, file, "Inp_Goods", "Input");
    def.OutputGoods = ReadGoods(def, file, "Out_Goods", "Output");
    for (int number = 1; number <= OutputChangeCount; ++number) {
        const std::string tag = Concat("*ChangeOutput", number, "*");
        if (!def.HasAttribute(tag)) continue;
        def.OutputChanges.Add(def.GetAttributeIntParam(tag, 1), def.GetAttributeIntParam(tag, 2));
        def.OutputChangeParams.push_back(def.GetAttributeIntParam(tag, 3));
    }
}

} // namespace

void TStrucDef::Read(const TDefFile& file) {
    Name = file.Text("Name");
    Text = file.Text("Text");
    Attributes = TAttributes(file.Text("Attributes"));
    for (auto read : {ReadKind, ReadPlacement, ReadDisplay, ReadCost, ReadBuildRules, ReadStaff, ReadSupply,
                      ReadColonialRules, ReadLossRules, ReadProduction})
        read(*this, file);

    if (Name.empty())
        LogMsg({"TStrucDef.Create", "StrucDef definition is not complete, (UID/Name):", UID, Name}, Error);
    if (Bitmap == NoImage)
        LogMsg({"TStrucDef.Create", "StrucDef definition is not complete, (UID/Bitmap):", UID, Bitmap}, Error);
}
