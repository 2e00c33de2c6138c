// The noise of a battle that the player's side takes part in.
#include "combat/UBattleEngine.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/UDisplay.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"

#include <cmath>

namespace {

constexpr int NoSound = -1;

/// A timer creeps up from far below 0, and the higher it gets the likelier its sound is.
bool TimerRings(int& timer, bool onLand) {
    const bool rings = onLand && ShowDice(100) <= timer;
    if (rings) timer = -75 - 2 * ShowDice(100);
    ++timer;
    return rings;
}

/// Whatever seems to be hit: the real target is not known yet.
const TModel* AnyModelOf(const TGroup& group) {
    int skipped = ShowDice(group.GetSubUnitCount()) - 1;
    for (const TSubUnit* element : group.Elements())
        if (skipped-- == 0) return &element->GetModel();
    return nullptr;
}

const char* WeaponSound(const TModel& model) {
    constexpr int RapidFire = 4;
    if (model.SubType == SubType::Cavalry) return "$sndCavCharge";
    return model.Family == Family::LightArtillery && model.ROF >= RapidFire ? "$sndGatling" : "$sndRifle1";
}

} // namespace

void TBattleEngine::PlayBattleSounds(int regionUID, const TListGroups& engaged, int round, int weather, int range,
                                     const TSubUnit& acting, const TGroup& target, int drawsLeft) {
    const TFaction* player = GameSim->PlayerFaction;
    if (!Display().IsPresent() || !player) return;
    if (!player->IsAllyOfUID(acting.FactionUID) && !player->IsAllyOfUID(target.FactionUID)) return;

    const TGroup* friendly = GetBiggestFriendlyGroup(player->UID, engaged);
    if (!friendly)
        return LogMsg({"BattleEngine", "No friendly group found. Error reported only in Full Debug."},
                      FullDebug ? Error : Reporting);
    const TGroup* enemy = GetBiggestEnemyGroup(friendly->FactionUID, engaged);
    if (!enemy) return;

    if (inoNewBattleSoundSystem)
        PlayModelSounds(round, range, acting, *enemy);
    else
        PlayGeneralNoise(RegionDefs.IsShipBarrier(regionUID, weather), round, range, acting);

    if (GaugeCountdown <= 0 || CountOf(engaged) < 2)
        ++GaugeCountdown;
    else
        UpdateGauge(regionUID, engaged, round, range, *friendly, *enemy, drawsLeft);
}

/// The sounds that the models name. In a large battle each single attack is less likely to be heard.
void TBattleEngine::PlayModelSounds(int round, int range, const TSubUnit& acting, const TGroup& enemy) {
    const TModel& model = acting.GetModel();
    const int rare = IsAssault(range) ? model.SoundCloseRare : model.SoundRangedRare;
    const int common = IsAssault(range) ? model.SoundCloseCmn : model.SoundRangedCmn;
    const int sound = rare != NoSound && ShowDice(100) <= inoNBSSRareChance ? rare : common;

    const double elements = std::max(1, Battle.ElementCount);
    double chance = std::pow(elements, inoNBSSPowerCoeffH / 100.0) / elements * inoNBSSBaseChance;
    if (Battle.RoundsSounded < round) {
        chance += inoNBSSNewRoundMode;
        ++Battle.RoundsSounded;
    }
    if (sound == NoSound || ShowDice(100 * 100) > 100 * chance) return;
    Display().PlaySoundIndex(sound);

    const TModel* struck = AnyModelOf(enemy);
    if (!struck) return;
    if (struck->SoundDamaged > 0 && ShowDice(100) < 25)
        Display().PlaySoundIndex(struck->SoundDamaged);
    else if (struck->SoundDestroyed > 0 && ShowDice(100) < 15)
        Display().PlaySoundIndex(struck->SoundDestroyed);
}

void TBattleEngine::PlayGeneralNoise(bool onLand, int round, int range, const TSubUnit& acting) {
    TDisplay& display = Display();
    const TModel& model = acting.GetModel();

    if (Battle.RoundsSounded < round && Battle.Fought && ShowDice(30) < Battle.ElementCount) {
        ++Battle.RoundsSounded;
        if (onLand)
            display.PlayBattleNoise(IsAssault(range) ? BattleNoise::CloseQuarters : BattleNoise::Artillery,
                                    Battle.ElementCount);
        else if (round % 2 == 0)
            display.PlayBattleNoise(BattleNoise::NavalFire, model.Range);
        else
            display.PlayBattleNoise(BattleNoise::NavalArmour, model.Protection);
    }

    auto& [melee, weapon, musketry] = Battle.SoundTimers;
    if (TimerRings(melee, onLand) && IsAssault(range)) {
        const bool tribal = acting.GetNationTag() == "IRO" || acting.GetNationTag() == "IND";
        display.PlayBattleNoise(tribal ? BattleNoise::TribalCloseQuarters : BattleNoise::CloseQuarters);
    }
    if (TimerRings(weapon, onLand)) display.PlaySound(WeaponSound(model));
    if (TimerRings(musketry, onLand)) display.PlayBattleNoise(BattleNoise::Musketry);
}

void TBattleEngine::PlayUnitSound(int regionUID, const TSubUnit& element, int chance, int cry) {
    constexpr int OnlyNamedSpeakers = 2; ///< of inoCombatVoices
    if (!IsBattleVisible(regionUID) || ShowDice(100) > chance || element.GetKind() != ForceKind::Land) return;
    const std::string& speaker = element.GetModel().Sound_FactionTag;
    if (inoCombatVoices == OnlyNamedSpeakers && speaker.empty()) return;
    Display().PlayCombatVoice(cry, speaker, element.FactionUID % 2 == 0);
}
