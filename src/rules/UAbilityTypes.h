// The kinds of abilities, whom an ability applies to, and what its parameters mean.
#pragma once

namespace AbilityKind {
enum : int {
    Battle = 0, ///< fire, initiative, protection and the like in combat
    Movement = 1,
    Transport = 2, ///< carries other units; always applies to the group
    Training = 3,
    HomeBound = 4,  ///< marks an element that serves badly outside its home area
    Discipline = 5, ///< fewer units go home by themselves
    HomeBonus = 6,  ///< cohesion in the home area
    Category = 7,   ///< marks an element for battle abilities that ask for it
    SupplyUsage = 8,
    Engineering = 9, ///< sieges, breaches and entrenching
    Surprise = 10,   ///< ambush and surprise
    Retreat = 11,
    Intelligence = 12,   ///< sees enemy forces in the whole theater
    GatherAllies = 13,   ///< takes over leaderless allied groups
    CommandNations = 14, ///< commands units of other nations
    Cohesion = 17,
    Loyalty = 18, ///< loyalty and police
    Command = 19,
    Scouting = 20,  ///< hiding, detection, evasion and patrol
    Composite = 21, ///< one icon that stands for several abilities
    Guard = 22,     ///< commits the guard
    CommanderInChief = 23,
    Hardiness = 24, ///< against harsh weather and supply decay
    Spawning = 26,  ///< raises units
    Count = 27
};
}

/// Whom an ability serves. The last three are only labels, see TAbiDef::ModelKind.
namespace Appliance {
enum : int { Self = 0, Unit = 1, Group = 2, Leader = 3, TheaterIfCIC = 5, StackIfGHQ = 6, StackIfHQ = 7 };
}

/// When an ability works, by the activation of its unit.
namespace Effectivity {
enum : int { WhenInactive = -1, Always = 0, WhenActive = 1 };
}

/// Of several abilities of one family only the best counts.
inline constexpr int AbilityFamilyCount = 100;

// --- The parameters, for the kinds that have several. data/lists/Abilities.txt says what each of them does.

namespace BattleParam {
enum : int {
    OffensiveFire,
    DefensiveFire,
    Initiative,
    RateOfFire,
    Protection,
    Discipline,
    Assault,
    OwnCategory, ///< the UID of a category ability that the element must have, or -1
    OpposingCategory,
    NeedsEntrenchment,
    NeedsStructure,
    Landing,
    Crossing,
    Charge,
    CounterCharge,
    AttackFrontage,
    DefenceFrontage
};
}

namespace HomeBonusParam {
enum : int { Recruits, CityLevel, Cohesion = 3, Recovery };
}

namespace SupplyUsageParam {
enum : int { Change, Factor };
}

namespace EngineeringParam {
enum : int { HelpsBesieger, HelpsBesieged, SiegeBonus, EntrenchTime };
}

namespace SurpriseParam {
enum : int { HelpsAmbush, HelpsSurprise };
}

namespace RetreatParam {
enum : int { Chance, LastRound, LeastSize };
}

namespace CohesionParam {
enum : int { Points, Percent, Recovery };
}

namespace LoyaltyParam {
enum : int { Police, Low, High, Change, Bonus, NeedsCity, MaxLoyalty };
}

namespace CommandParam {
enum : int { Points, Transmissible, NeedsCIC, LosesHeart, NeedsGHQ, NeedsHQ };
}

namespace ScoutingParam {
enum : int {
    HideBonus,
    LandDetection,
    SeaDetection,
    EvasionPercent,
    PatrolPercent,
    OnlyMoving,
    OnlyEntrenched,
    ShoreFire
};
}

namespace HardinessParam {
enum : int { InHarshWeather, InVeryHarshWeather, DecayStep, DecayCeiling, SafeAmount };
}
