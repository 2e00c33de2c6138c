// Reading the model files: their keys, inheritance from a template, and the corrections that every model gets.
#include "forces/definitions/UDefTexts.h"
#include "forces/definitions/UModel.h"
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "rules/UCosts.h"
#include "settings/USettings.h"

#include <unordered_map>

namespace {

constexpr const char* Loader = "TListModels.Create";

template <class Value, class Owner = TModel>
struct TKey {
    std::string_view Name;
    Value Owner::* Field;
};

#define KEY(field) {#field, &TModel::field}
constexpr TKey<int> IntKeys[] = {KEY(DefFire),
                                 KEY(Initiative),
                                 KEY(Range),
                                 KEY(ROF),
                                 KEY(Protection),
                                 KEY(Penetration),
                                 KEY(TQ),
                                 KEY(Assault),
                                 KEY(Police),
                                 KEY(Patrol),
                                 KEY(Evasion),
                                 KEY(Hits),
                                 KEY(MenPerHit),
                                 KEY(GunsPerHit),
                                 KEY(HorsesPerHit),
                                 KEY(ArmouredPerHit),
                                 KEY(PlanesPerHit),
                                 KEY(VehiclesPerHit),
                                 KEY(HitsPerShip),
                                 KEY(Cohesion),
                                 KEY(CohMove),
                                 KEY(AtrMove),
                                 KEY(DmgDone),
                                 KEY(AsltDmgDone),
                                 KEY(CohDone),
                                 KEY(AsltCohDone),
                                 KEY(TargetType),
                                 KEY(Blockade),
                                 KEY(CbtSignature),
                                 KEY(BaseCohLoss),
                                 KEY(BaseAttrition),
                                 {"Move Ratio", &TModel::MoveRatio},
                                 KEY(DetectLand),
                                 KEY(DetectSea),
                                 KEY(HideValue),
                                 KEY(Weight),
                                 KEY(ProgRate),
                                 KEY(VPValue),
                                 KEY(POLValue),
                                 KEY(CapturePerc),
                                 KEY(Family),
                                 KEY(natoSize),
                                 KEY(LeaderRank),
                                 KEY(CombatDeathChance),
                                 KEY(DeathChance),
                                 KEY(DeathChanceInc),
                                 KEY(DeathBySicknessThresold),
                                 KEY(Strategic),
                                 KEY(Offensive),
                                 KEY(Defensive),
                                 KEY(TechLevel),
                                 KEY(GenPromotable),
                                 KEY(SupplyUsage),
                                 KEY(AmmoUsage),
                                 KEY(PowerUsage),
                                 KEY(SupplyStore),
                                 KEY(AmmoStore),
                                 KEY(PowerStore),
                                 KEY(SupHitPen),
                                 KEY(SupMovePen),
                                 KEY(SupCbtPen),
                                 KEY(AIRole_Raider),
                                 KEY(AIRole_Skirmisher),
                                 KEY(AIAffinity),
                                 KEY(AirCombat),
                                 KEY(AirRecon),
                                 KEY(AirSpotting),
                                 KEY(AirBombing),
                                 KEY(AirTacRange),
                                 KEY(AirStratRange),
                                 KEY(AirMissionNb),
                                 KEY(FirstShockCoeff),
                                 KEY(UpkeepCoeff),
                                 KEY(SoundCloseCmn)};

/// A value that is no number is kept as NotANumber here, for a correction of its own.
constexpr TKey<int> MarkedIntKeys[] = {KEY(HomeArea), {"Move Type", &TModel::MoveType}, KEY(TechUpg), KEY(TrainUpg)};

/// Without a template these sound like SoundCloseCmn.
constexpr TKey<int> SoundKeys[] = {KEY(SoundRangedRare), KEY(SoundRangedCmn), KEY(SoundCloseRare), KEY(SoundDamaged)};

constexpr TKey<bool> FlagKeys[] = {KEY(IsSupport), KEY(LandLeader), KEY(NavalLeader), KEY(ShareSupply)};

constexpr TKey<std::string> TextKeys[] = {KEY(Generation), KEY(TechUpgCost), KEY(ImageID),
                                          KEY(Portrait),   KEY(NationTag),   KEY(Sound_FactionTag)};

/// The cache file keeps these with their aliases, so that it serves every language.
constexpr TKey<std::string> LocalTextKeys[] = {KEY(Name), KEY(ShortName), KEY(CounterName), KEY(Title),
                                               KEY(Text), KEY(DateIn),    KEY(DateOut),     KEY(ProvLeaderTag)};
#undef KEY

/// Of two keys for one field, the later one wins.
constexpr TKey<int, TCosts> CostKeys[] = {{"Money", &TCosts::Money},
                                          {"Capital", &TCosts::Capital},
                                          {"Steel", &TCosts::Steel},
                                          {"Coal", &TCosts::Coal},
                                          {"Supply", &TCosts::Supply},
                                          {"Ammo", &TCosts::Ammo},
                                          {"Inflation", &TCosts::Inflation},
                                          {"VPTotal", &TCosts::VP},
                                          {"Prestige", &TCosts::VP},
                                          {"Morale", &TCosts::Morale},
                                          {"Conscript", &TCosts::Conscripts},
                                          {"WarSupply", &TCosts::WSU},
                                          {"ForeignEntry", &TCosts::FE},
                                          {"Rare", &TCosts::Rare},
                                          {"Diplomat", &TCosts::Diplomats},
                                          {"Officer", &TCosts::Officers},
                                          {"Engagement", &TCosts::EP},
                                          {"Mineral", &TCosts::Minerals},
                                          {"Goods", &TCosts::Mfg},
                                          {"Oil", &TCosts::Oil},
                                          {"Days", &TCosts::Days},
                                          {"Day", &TCosts::Days}};

constexpr TKey<int, TRangeBandValues> BandKeys[] = {
    {"_Range", &TRangeBandValues::Range},     {"_Initiative", &TRangeBandValues::Initiative},
    {"_ROF", &TRangeBandValues::ROF},         {"_Penetration", &TRangeBandValues::Penetration},
    {"_DmgDone", &TRangeBandValues::DmgDone}, {"_CohDone", &TRangeBandValues::CohDone}};

constexpr TRangeBandValues DefaultCloseBand{1, 1, 0, 1, 0, 0, 1, 1}, DefaultFireBand{10, 10, 1, 1, 1, 0, 1, 1};

/// Lays the keys of one file over a model that starts as its template, or as the defaults.
class TModelReader {
public:
    TModelReader(const TDefFile& file, TModel& model, bool hasTemplate)
        : File(file), Model(model), HasTemplate(hasTemplate) {}

    void Read() {
        if (sysCachedModels) {
            ScopedValue keepAliases(TFileParser::AliasParsing, false);
            ReadLocalTexts(DataFile(File.Path()));
        } else {
            ReadLocalTexts(File);
        }
        ReadPlainKeys();
        ReadKeysWithOwnRules();
        ReadBands();
        ReadAbilities();
        if (const std::string names = File.Text("CustomNames"); !names.empty())
            Model.CustomNames = ParseCustomNames(names, CustomNamesOf::Model, Model.UID);
    }

private:
    void ReadInt(std::string_view key, int& field) const {
        const int value = File.StrictInt(key, field);
        if (value != NotANumber)
            field = value;
        else
            LogMsg({Loader, "Not a number:", key, "in file", File.Path()}, Error);
    }

    void ReadLocalTexts(const DataFile& file) {
        for (const auto& key : LocalTextKeys) Model.*key.Field = file.Text(key.Name, Model.*key.Field);
        if (!HasTemplate && !file.Has("CounterName")) Model.CounterName = Model.ShortName;
        for (std::string* text : {&Model.Name, &Model.ShortName, &Model.CounterName, &Model.Title, &Model.Text})
            FitToLanguage(*text);

        auto isBareYear = [](const std::string& date) { return date.size() == 4 && date != NullText; };
        if (isBareYear(Model.DateIn)) Model.DateIn += "/01/01";
        if (isBareYear(Model.DateOut)) Model.DateOut += "/12/31";
        if (Model.DateOut.empty()) Model.DateOut = NullText;
    }

    void ReadPlainKeys() {
        for (const auto& key : IntKeys) ReadInt(key.Name, Model.*key.Field);
        for (const auto& key : MarkedIntKeys) Model.*key.Field = File.StrictInt(key.Name, Model.*key.Field);
        for (const auto& key : FlagKeys) Model.*key.Field = File.Flag(key.Name, Model.*key.Field);
        for (const auto& key : TextKeys) Model.*key.Field = File.Text(key.Name, Model.*key.Field);
        for (const auto& key : CostKeys) ReadInt(key.Name, Model.Cost.*key.Field);
        if (File.Has("Attributes")) Model.Attributes = TAttributes(File.Text("Attributes"));
        if (File.Has("Color")) Model.Color = File.Color("Color");
    }

    void ReadKeysWithOwnRules() {
        Model.OffFire = File.Int("OffFire", Model.OffFire, 0);
        Model.WindGauge = !File.Flag("NoWindGauge", !Model.WindGauge);
        if (Model.Portrait.empty()) Model.Portrait = Model.ImageID;

        if (Model.HomeArea == NotANumber) {
            LogMsg({"Bad HomeArea alias for Model of UID", Model.UID});
            Model.HomeArea = NoUID;
        }
        if (File.StrictInt("Seniority") == NotANumber)
            LogMsg({"Model Creation", "Erroneous Seniority for", Model.UID, Model.Name}, Error);
        Model.Seniority = File.Int("Seniority", Model.Seniority);

        if (!HasTemplate) Model.CanBeHQStack = Model.CanBeGHQStack = Model.IsLeader();
        Model.CanBeHQStack = File.Flag("CanBeHQStack", Model.CanBeHQStack);
        Model.CanBeGHQStack = File.Flag("CanBeGHQStack", Model.CanBeGHQStack);

        for (const auto& key : SoundKeys) {
            if (!HasTemplate) Model.*key.Field = Model.SoundCloseCmn;
            ReadInt(key.Name, Model.*key.Field);
        }
        if (!HasTemplate) Model.SoundDestroyed = Model.SoundDamaged;
        ReadInt("SoundDestroyed", Model.SoundDestroyed);

        if ((Model.LandLeader || Model.NavalLeader) && !Model.IsSupport) {
            LogMsg({"TModels.Create", Model.UID, Model.Name, "must be a support."});
            Model.IsSupport = true;
        }
    }

    void ReadBands() {
        if (!mdlAdvCbtDataSet) return;
        for (int index = 0; index < CountOf(FireRanges); ++index) {
            const bool close = index == 0;
            const std::string name(FireRanges[index]);
            TRangeBandValues& band = Model.RangeBands[index];
            if (!HasTemplate) band = close ? DefaultCloseBand : DefaultFireBand;
            ReadInt(name + (close ? "_Atk" : "_OffFire"), band.Fire);
            ReadInt(name + (close ? "_Def" : "_DefFire"), band.Defence);
            for (const auto& key : BandKeys) ReadInt(Concat(name, key.Name), band.*key.Field);
        }
        auto& [close, shortBand, medium, longBand] = Model.RangeBands;
        medium.Range = std::max(shortBand.Range, medium.Range);
        longBand.Range = std::max(medium.Range, longBand.Range);
    }

    /// Each value is "UID |level|progression rate|maximum use"; what is missing comes from the ability.
    void ReadAbilities() {
        const Lines values = File.Series("Ability");
        if (!values.empty()) Model.Abilities.clear();
        for (const std::string& value : values) {
            const int uid = GetIntField(value, 1, ' ');
            if (uid == 0 && sysErroneousZero)
                LogMsg({"TModels.Create", Model.UID, Model.Name, "is using the Erroneous Ability of UID 0"},
                       FullDebug ? Error : Reporting);
            const TAbiDef* def = AbilityDefs.TryGet(uid);
            if (AbilityDefs.IsEmpty()) NoteMissing(AbilitiesFolder);
            if (!def) {
                LogMsg({"TListModels.Create ", "Wrong abilities definition for model", Model.UID, Model.Name},
                       Critical);
                return;
            }
            Model.Abilities.push_back({.AbiUID = uid,
                                       .Def = def,
                                       .Level = GetIntField(value, 2, '|', def->Level),
                                       .MaxUse = GetIntField(value, 4, '|', def->MaxUse),
                                       .ProgRate = GetIntField(value, 3, '|', def->ProgRate)});
        }
    }

    const TDefFile& File;
    TModel& Model;
    bool HasTemplate;
};

void Classify(TModel& model) {
    const struct {
        int FirstFamily, LastFamily, Class, SubType;
    } Ranges[] = {{Family::EliteInfantry, Family::LineInfantry, ModelClass::Ground, SubType::Regular},
                  {Family::LightInfantry, Family::LightInfantry, ModelClass::Ground, SubType::Regular},
                  {Family::Skirmisher, Family::Raider, ModelClass::Ground, SubType::Irregular},
                  {Family::Militia, Family::Militia, ModelClass::Ground, SubType::Militia},
                  {Family::Cavalry, Family::SuperHeavyVehicle, ModelClass::Ground, SubType::Cavalry},
                  {Family::LightArtillery, Family::ArmoredTrain, ModelClass::Ground, SubType::Artillery},
                  {Family::HeavyWarship, Family::SubTransport, ModelClass::Naval, SubType::Ship},
                  {Family::AirRecon, Family::AirTransport, ModelClass::Air, SubType::Supply}};

    model.Class = ModelClass::Ground;
    model.SubType = SubType::Supply;
    for (const auto& range : Ranges) {
        if (model.Family < range.FirstFamily || model.Family > range.LastFamily) continue;
        model.Class = range.Class;
        model.SubType = range.SubType;
    }
    model.Kind = model.Class == ModelClass::Naval ? ForceKind::Naval : ForceKind::Land;
}

void ReportCorrection(const TModel& model, std::string_view text) {
    LogMsg({"TModel.Create", "The model", model.UID, model.Name, text}, Error);
}

void CorrectMoveType(TModel& model) {
    if (model.MoveType < 0 || model.MoveType >= MoveType::Count) {
        ReportCorrection(model, "has an erroneous Move Type (Value corrected to Wheeled)");
        model.MoveType = MoveType::Wheeled;
    }
    const bool sails = IsNavalMoveType(model.MoveType);
    if (model.Class == ModelClass::Naval && !sails) {
        ReportCorrection(model, "is from Domain Nav but has a land move type. If on purpose, contact the dev.");
        model.MoveType = MoveType::AllWater;
    } else if (model.Class == ModelClass::Ground && sails && model.Family != Family::Supply) {
        ReportCorrection(model, "is from Domain land but has a naval move type. If on purpose, contact the dev.");
        model.MoveType = MoveType::Wheeled;
    }
}

/// Model 0 is a placeholder and may be without strength.
void CorrectStrength(TModel& model) {
    constexpr int MostHits = 99;
    if (model.UID != 0 && model.Cohesion < 1) {
        ReportCorrection(model, "has a Max Cohesion of 0 or less (Value corrected to 1)");
        model.Cohesion = 1;
    }
    if (model.Hits > MostHits) {
        LogMsg({"TModel.Create", "The model", model.UID, model.Name, "has a Max Hits of", model.Hits,
                Concat("(Value corrected to ", MostHits, ", if the value is correct, change modMaxHitsCheck_")},
               Error);
        model.Hits = MostHits;
    }
    if (model.UID != 0 && model.Hits < 1) {
        LogMsg({"TModel.Create", "The model", model.UID, model.Name, "has to few Hits:", model.Hits,
                "(Value corrected to 1"},
               Error);
        model.Hits = 1;
    }
}

void CorrectUpgrade(const TModel& model, int& upgrade, std::string_view text) {
    if (upgrade >= NoUID) return;
    LogMsg({"TModel.Create", "The model", model.UID, model.Name, text, upgrade,
            "Check if the alias is correct, corrected to -1"},
           Warning);
    upgrade = NoUID;
}

} // namespace

void TModel::FinishLoading() {
    if (mdlAdvCbtDataSet) {
        RangeBands[0].Range = 0;
        RangeBands[0].ROF = 1;
    }
    Classify(*this);
    const bool naval = Kind == ForceKind::Naval;
    if (naval && HitsPerShip == 0) HitsPerShip = Hits;
    CostList = CostRecordToResourceList(Cost);

    if (LeaderRank == 0 && Seniority > 0) {
        ReportCorrection(*this, "has some values pertaining to a leader, but the leader rank is 0 (Value corrected)");
        Seniority = 0;
    }
    CorrectMoveType(*this);
    CorrectStrength(*this);
    CorrectUpgrade(*this, TrainUpg, "has a TrainUpg value of ");
    CorrectUpgrade(*this, TechUpg, "has a TechUpg value of ");
    Weight = naval ? NotTransportable : std::max(Weight, NotTransportable);
    if (!naval) WindGauge = false;
}

void TModel::ResolveAliases() {
    for (std::string* text : {&Name, &ShortName, &Text, &Title}) ResolveTextAlias(*text);
}

void TModels::ReadModelFiles(std::string_view folder) {
    const TStopwatch stopwatch;
    std::vector<TDefFile> files;
    for (const std::string& path : FindFiles(Concat(folder, "\\*.", Info.Extension), Recurse::Yes))
        files.emplace_back(path, Loader);
    // Templates first, so that the models which name them find them.
    auto templateOf = [](const TDefFile& file) { return file.Int("TemplateUID", NoUID); };
    std::stable_partition(files.begin(), files.end(), [&](const TDefFile& file) { return templateOf(file) == NoUID; });

    std::unordered_map<int, const TModel*> byUID;
    for (const TDefFile& file : files) {
        const int uid = file.Int("UID", NotANumber);
        if (uid == NotANumber) {
            LogMsg({Loader, "Model UID is not a numeric in file", file.Path()}, Critical);
            continue;
        }
        if (byUID.contains(uid)) {
            ReportRedundantUID(uid, "");
            continue;
        }

        const TModel* base = nullptr;
        if (const int templateUID = templateOf(file); byUID.contains(templateUID)) {
            base = byUID[templateUID];
        } else if (templateUID != NoUID && templateUID != uid) {
            LogMsg({Loader, "Template not found in the database, as indicated in file", file.Path()}, Critical);
            base = TryGet(0);
        }

        TModel& model = *Add(base ? std::make_unique<TModel>(*base) : std::make_unique<TModel>());
        model.UID = uid;
        byUID[uid] = &model;
        TModelReader(file, model, base != nullptr).Read();
        model.FinishLoading();
    }
    SortAndCheck();
    // Each file is asked once more, so that whoever listens knows where an upgrade that leads nowhere is written.
    for (const TDefFile& file : files)
        if (const auto model = byUID.find(file.Int("UID", NotANumber)); model != byUID.end() && file.Has("TechUpg"))
            GetLastTechModel(*model->second);
    LogMsg({"TListModels.Create ", Count(), Info.Loaded, files.size(), Info.Files, stopwatch.Milliseconds(), "ms"});

    auto guidesComputer = [](const TModel& model) {
        return model.AIRole_Raider != 0 || model.AIRole_Skirmisher != 0 || model.AIAffinity != -1;
    };
    if (FullDebug && !FindIf(guidesComputer))
        LogMsg({Loader, "No models have an AIRole Raider or Skirmisher, this sounds suspicious! (used to check if a "
                        "leader allows structure burning & Help the AI for some missions)"});
}

bool TModels::Load() {
    return LoadFromFile(ModelsFolder);
}

bool TModels::LoadFromFile(std::string_view folder) {
    const std::string cachePath = Concat(folder, "\\Models.Cached");
    if (sysCachedModels && LoadCache(cachePath)) return true;

    Clear();
    ReadModelFiles(folder);
    if (!CheckDatas()) {
        LogMsg({"Models.LoadFromFile", "Error(s) while checking datas, the application will now terminate."}, Critical);
        return false;
    }
    if (sysCachedModels) {
        SaveCacheFile(Loader, cachePath, WriteCache());
        for (TModel* model : Items) model->ResolveAliases();
    }
    return true;
}
