// Reading the definitions of technologies and inventions.
#include "factions/politics/UResearchDef.h"

#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "rules/UFacAttribDef.h"
#include "rules/UFactionMods.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"

TResearchDefs ResearchDefs;

namespace {

constexpr TDefListInfo ListInfo = {
    .Loader = "TResearchDefs.LoadFromFile",
    .Extension = "res",
    .BadUID = TDefFile::IncorrectUID,
    .Loaded = " Research loaded from ",
    .Files = " Research files, in",
    .Timed = true,
    .GapIndex = "Index",
    .GapIn = "Research definitions",
    .Getter = "TResearchDefs.Get",
    .OutOfRange = "Research Index out of range (Index/MaxIndex):",
};

struct TAttribute {
    int Code;
    const char* Name;
    int Levels;
};

constexpr TAttribute Attributes[] = {
    {FacAttrib::Tech, "Tech", 4},
    {FacAttrib::Trade, "Trade", 3},
    {FacAttrib::Government, "Government", 4},
    {FacAttrib::Social, "Social", 4},
    {FacAttrib::Religion, "Religion", 4},
    {FacAttrib::Economy, "Economy", 4},
    {FacAttrib::Military, "Military", 3},
    {FacAttrib::Projection, "Projection", 4},
    {FacAttrib::Education, "Education", 3},
    {FacAttrib::NationIdent, "NationIdent", 4},
    {FacAttrib::Bureaucracy, "Bureaucracy", 4},
    {FacAttrib::Organization, "Organization", 4},
};

const TAttribute* FindAttribute(int code) {
    for (const TAttribute& attribute : Attributes)
        if (attribute.Code == code) return &attribute;
    return nullptr;
}

/// The keys of a research file that hold more than one plain value.
class TResearchReader {
public:
    explicit TResearchReader(const TDefFile& file) : File(file) {}

    /// Empty unless it has the length of a date.
    std::string Date(std::string_view key, std::string_view absent) const {
        std::string date = File.Text(key, absent);
        if (date.size() == absent.size()) return date;
        File.Complain(Concat(key, ": Wrong date length (expected 10) ", date));
        return {};
    }

    TIntList Numbers(std::string_view key) const {
        TIntList numbers;
        if (!ParseIntList(File.Text(key), numbers))
            File.Complain(Concat(key, ": non-numerical parameter found (Alias correct?). File"));
        std::erase(numbers, NoUID);
        return numbers;
    }

    TResearchFacMod PerFaction(std::string_view key) const {
        const std::string text = File.Text(key);
        if (CountFields(text) == 2) return {GetIntField(text, 1), GetIntField(text, 2)};
        File.Complain(Concat("Incorrect number of parameters (", key, ") in file"));
        return {};
    }

    TResearchFacAttMod ByAttribute() const {
        TResearchFacAttMod values;
        for (const std::string& line : Series("ModByFacAttribute")) {
            Fields fields(line);
            const TAttribute* attribute = FindAttribute(fields.NextInt(NotANumber));
            if (!attribute) continue;
            if (CountFields(line) != 1 + attribute->Levels) {
                File.Complain(
                    Concat("Incorrect number of parameters for ModByFacAttribute (fat", attribute->Name, ") in file"));
                continue;
            }
            for (int level = 0; level < attribute->Levels; ++level) {
                if (const int value = fields.NextInt(NotANumber); value != NotANumber)
                    values.Set(attribute->Code, level, value);
                else
                    File.Complain("ModByFacAttribute contains non-numerical parameter in file");
            }
        }
        return values;
    }

    /// Lines "UID|x". `first` is what the complaint calls the UID.
    TDoubleList ByUID(std::string_view key, std::string_view first) const {
        TDoubleList pairs;
        for (const std::string& line : Series(key)) {
            const int uid = IntField(line, 1), value = IntField(line, 2);
            if (CountFields(line) != 2)
                File.Complain(Concat(key, ": Incorrect number of parameters (", key, "1 = ", first, "|x)"));
            else if (uid == NotANumber || value == NotANumber)
                File.Complain(Concat(key, ": non-numerical parameter in file"));
            else
                pairs.Add(uid, value);
        }
        return pairs;
    }

    /// Lines "tag|x".
    TMixedDoubleList ByTag(std::string_view key, std::string_view first, std::string_view noNumber) const {
        TMixedDoubleList pairs;
        const std::string form = Concat(key, "1 = ", first, "|x");
        for (const std::string& line : Series(key)) {
            if (CountFields(line) != 2)
                File.Complain(Concat(key, ": Incorrect number of parameters ", form, ")"));
            else if (IntField(line, 2) == NotANumber)
                File.Complain(Concat(key, ": ", noNumber, " for x: ", form));
            else
                pairs.Add(IntField(line, 2), GetField(line, 1));
        }
        return pairs;
    }

    TStr3IntList ByStructureLevel() const {
        TStr3IntList rows;
        for (const std::string& line : Series("ModByStrucLevel")) {
            const std::array numbers = {IntField(line, 2), IntField(line, 3), IntField(line, 4)};
            if (CountFields(line) != 4)
                File.Complain(
                    "ModByStrucLevel: Incorrect number of parameters (ModByStrucLevel1 = StructureAttribute|x|y|z)");
            else if (Contains(numbers, NotANumber))
                File.Complain("ModByStrucLevel: non-numerical parameter in file");
            else
                rows.Add(GetField(line, 1), numbers[0], numbers[1], numbers[2]);
        }
        return rows;
    }

    /// Entries "merchandise amount"; only money and capital can pay for a boost.
    TCosts BoostCost() const {
        TCosts cost;
        for (const std::string& entry : SplitToList(File.Text("BoostCost"))) {
            if (CountFields(entry, ' ') != 2) {
                File.Complain(Concat("BoostCost: Incorrect number of parameters, must be paired: Asset Value ", entry));
                continue;
            }
            const int merchUID = GetIntField(entry, 1, ' '), amount = GetIntField(entry, 2, ' ');
            if (merchUID == AssetMerchandise[Asset::Money]) cost.Money = amount;
            if (merchUID == AssetMerchandise[Asset::Capital]) cost.Capital = amount;
        }
        return cost;
    }

private:
    static int IntField(std::string_view line, int n) { return GetIntField(line, n, '|', NotANumber); }

    /// The numbered keys of these files count from 1.
    Lines Series(std::string_view key) const {
        Lines values;
        for (std::string value; !(value = File.Text(Concat(key, values.size() + 1))).empty();) values.push_back(value);
        return values;
    }

    const TDefFile& File;
};

void ReadRequirements(TResearchDef& def, const TDefFile& file) {
    const TResearchReader read(file);
    def.MinDate = read.Date("MinDate", "0000/00/00");
    def.MaxDate = read.Date("MaxDate", "9999/00/00");
    def.FactionKindMustBe = read.Numbers("FactionKindMustBe");
    def.FactionKindMustNotBe = read.Numbers("FactionKindMustNotBe");
    def.FactionTagMustBe = SplitToList(file.Text("FactionTagMustBe"));
    def.FactionTagMustNotBe = SplitToList(file.Text("FactionTagMustNotBe"));
    def.RIMustMaster = read.Numbers("RIMustMaster");
    def.RIMustNotMaster = read.Numbers("RIMustNotMaster");
    def.RIMustNotKnow = read.Numbers("RIMustNotKnow");
}

void ReadProgress(TResearchDef& def, const TDefFile& file) {
    const TResearchReader read(file);
    def.BasePerc = file.StrictInt("BasePerc");
    def.Progressive = file.StrictInt("Progressive") > 0;
    def.MinPerc = file.StrictInt("MinPerc");
    def.MaxPerc = file.StrictInt("MaxPerc", 100);
    def.BaseProg = file.StrictInt("BaseProg");
    def.MinProg = file.StrictInt("MinProg");

    def.ModByFriendlyFaction = read.PerFaction("ModByFriendlyFaction");
    def.ModByCooperativeFaction = read.PerFaction("ModByCooperativeFaction");
    def.ModByFriendlyMonopol = read.PerFaction("ModByFriendlyMonopol");
    def.ModByHostileFactionOnly = read.PerFaction("ModByHostileFactionOnly");
    def.ModByHostileMonopol = read.PerFaction("ModByHostileMonopol");
    def.ModByNeutralMonopol = read.PerFaction("ModByNeutralMonopol");
    def.ModByNeutralFaction = read.PerFaction("ModByNeutralFaction");

    def.ModByFacAttribute = read.ByAttribute();
    def.ModByEducation = std::max(0, file.StrictInt("ModByEducation"));
    def.ModBySocialClass = read.ByUID("ModBySocialClass", "SocialClassUID");
    def.ModByEthnic = read.ByUID("ModByEthnic", "EthnicUID");
    def.ModByReligion = read.ByUID("ModByReligion", "ReligionUID");
    def.ModByStrucLevel = read.ByStructureLevel();
    def.ModByMaxStruc = read.ByTag("ModByMaxStruc", "StructureAttribute", "non-numerical");
    def.ModBySUFamilyNb = read.ByUID("ModBySUFamilyNb", "SUFamilyNbUID");
    def.ModBySUAttrNb = read.ByTag("ModBySUAttrNb", "Attribute", "non-numerical parameter");
    def.ModBySUAttribCbt = read.ByTag("ModBySUAttribCbt", "Attribute", "non-numerical parameter");
    def.ModBySUFamilyCbt = read.ByUID("ModBySUFamilyCbt", "FamilyAlias");

    def.AutoGiveDate = read.Date("AutoGiveDate", "9999/01/01");
    def.BoostBonus = file.StrictInt("BoostBonus");
    def.BoostCost = read.BoostCost();
}

} // namespace

// --- Progress by attributes

int TResearchFacAttMod::Get(int code, int level) const {
    const TAttribute* attribute = FindAttribute(code);
    if (!attribute || level == -1) return 0;
    if (level >= 0 && level < attribute->Levels) return Values[attribute - Attributes][level];

    if (FullDebug)
        LogMsg({Concat("TResearchFacAttMod.getModFat", attribute->Name, ":"), "Index out of bounds,", level}, Error,
               HostLog);
    return 0;
}

void TResearchFacAttMod::Set(int code, int level, int value) {
    if (const TAttribute* attribute = FindAttribute(code)) Values[attribute - Attributes].at(level) = value;
}

// --- One definition

void TResearchDef::Read(const TDefFile& file) {
    Kind = file.RequiredInt("Kind", TDefFile::IncorrectValueOf("Kind"));
    Name = file.Text("Name");
    if (Name.size() <= 3) file.Complain("Incorrect entry for database object (Name): Length < 3");
    ShortName = file.Text("ShortName");
    Text = file.Text("Text");
    IconImage = file.Text("IconImage");
    ImageRI = file.Text("ImageRI");
    ImageLarge = file.Text("ImageLarge");
    Category = file.StrictInt("Category");

    ReadRequirements(*this, file);
    ReadProgress(*this, file);

    Triggers = file.Text("Triggers");
    TemplateFile = file.Text("TemplateFile");
    FacModAdd = TResearchReader(file).Numbers("FacModAdd");
    FacModRem = TResearchReader(file).Numbers("FacModRem");
}

std::string TResearchDef::GetFacModTexts() const {
    std::string text;
    for (int uid : FacModAdd)
        if (const TFactionMod* group = FactionMods.Get(uid)) text += group->GetEffectText();
    return text;
}

TIntList TResearchDef::GetUnlocked() const {
    TIntList unlocked;
    for (const TResearchDef* other : ResearchDefs)
        for (int needed : other->RIMustMaster)
            if (needed == UID) unlocked.push_back(other->UID);
    return unlocked;
}

// --- The list

TResearchDefs::TResearchDefs() : TDefList(ListInfo) {}

void TResearchDefs::Load() {
    rulResearches ? LoadFromFile(ResearchFolder) : Clear();
}

void TResearchDefs::LoadFromFile(std::string_view folder) {
    LoadFiles(folder);
}

const TResearchDef* TResearchDefs::GetByUID(int uid) const {
    if (const TResearchDef* def = Get(uid); def && def->UID == uid) return def;
    return FindIf([&](const TResearchDef& def) { return def.UID == uid; });
}
