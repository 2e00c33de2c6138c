// The lives of particles, and the files that describe them.
#include "drawing/UParticles.h"

#include "drawing/UMediaLibrarian.h"
#include "drawing/UThing.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UDataFile.h"
#include "foundation/files/UFiles.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/maths/UTrigo.h"
#include "settings/USettings.h"

#include <cmath>
#include <numbers>

TParticlesDef ParticleDefs;
TParticleEngine MapParticles;

namespace {

void PlayPerhaps(int sound, int percent) {
    if (sound >= 0 && percent >= ShowDice(100)) Display().PlaySoundIndex(sound);
}

TParticleDef ReadDef(const DataFile& file) {
    TParticleDef def{.UID = file.Int("UID", NoUID, NotANumber)};
    for (int image = 0; image < CountOf(def.Images); ++image)
        def.Images[image] = file.Text(Concat("ImageID", image), NoPicture);
    def.NumCycles = file.Int("NumCycles", 0);
    def.SndBorn = file.Int("SndBorn", -1);
    def.SndBornPerc = file.Int("SndBornPerc", 100);
    def.SndDie = file.Int("SndDie", -1);
    def.SndDiePerc = file.Int("SndDiePerc", 100);
    def.Dormancy = file.Flag("Dormancy");

    const std::string& image = def.Images.front();
    if (def.UID == NoUID) LogMsg({"TParticleDef.Create", "Particle definition has no UID", image}, Critical);
    if (!Media || !Media->HasImage(image)) {
        LogMsg({"TParticleDef.Create", "Particle definition has no image (UID/ImageID):", def.UID, image}, Critical);
    } else {
        const TMediaInfo& info = *Media->GetMediaInfo(image);
        def.CycleLength = std::max(info.Frames * 100 / NonZero(info.Pace), 1);
    }
    return def;
}

bool IsOnMap(const TParticle& particle) {
    const int x = Round(particle.X), y = Round(particle.Y);
    return x >= 0 && x <= sysGameSimWidth && y >= 0 && y <= sysGameSimHeight;
}

void Drift(TParticle& particle, const TDriftEquation& drift) {
    constexpr int mostDegrees = 10;
    if (ShowDice(drift.TurnChance) == 1)
        particle.Heading = Clamp(particle.Heading + (ShowDice(2) == 1 ? 1 : -1) * ShowDice(mostDegrees),
                                 drift.MinHeading, drift.MaxHeading);
    const float angle = float(particle.Heading) * std::numbers::pi_v<float> / 180;
    particle.X += std::cos(angle) * particle.Speed;
    particle.Y -= std::sin(angle) * particle.Speed;
}

void Follow(TParticle& particle, TSplineEquation& spline) {
    if (spline.IsFinished()) return;
    const int next = spline.Current + (spline.Reverse ? -1 : 1);
    const TCoo &from = spline.Points.Get(spline.Current), &to = spline.Points.Get(next);
    particle.Heading = Round(BearingReverse(from.X, from.Y, to.X, to.Y));
    const float length = std::hypot(float(to.X - from.X), float(to.Y - from.Y));
    spline.Travelled = std::min(spline.Travelled + particle.Speed, length);
    const float share = length > 0 ? spline.Travelled / length : 1;
    particle.X = float(from.X) + float(to.X - from.X) * share;
    particle.Y = float(from.Y) + float(to.Y - from.Y) * share;
    if (share < 1) return;
    spline.Current = next;
    spline.Travelled = 0;
}

} // namespace

// --- The definitions

void TParticlesDef::Load(std::string_view folder) {
    Items.Clear();
    const Lines files = FindFiles(JoinPath(folder, "*.par"), Recurse::Yes);
    for (const std::string& file : files) Items.Add(std::make_unique<TParticleDef>(ReadDef(DataFile(file))));
    LogMsg({"TParticlesDef.Create", Items.Count(), " particles definitions loaded, out of ", files.size(),
            " particles files."});
}

const TParticleDef* TParticlesDef::Fetch(int uid) const {
    const TParticleDef* def = Items.TryGet(uid);
    if (!def)
        LogMsg({"TParticlesDef.Fetch", "Out of range particle definition UID:", uid}, Critical);
    else if (def->UID != uid)
        LogMsg({"TParticlesDef.Fetch", "Data container for particles definitions has some discrepancies, for UID", uid},
               Critical);
    return def;
}

// --- The ways

TSplineEquation::TSplineEquation(TListCoo points, bool reverse)
    : Points(std::move(points)), Reverse(reverse), Current(reverse ? Points.Count() - 1 : 0) {}

bool TSplineEquation::IsFinished() const {
    return Reverse ? Current <= 0 : Current >= Points.Count() - 1;
}

// --- A life

void TParticle::Move() {
    if (const auto* drift = std::get_if<TDriftEquation>(&Trajectory)) Drift(*this, *drift);
    if (auto* spline = std::get_if<TSplineEquation>(&Trajectory)) Follow(*this, *spline);
}

/// False when it is gone; some stay as they lie.
bool TParticle::Die() {
    PlayPerhaps(Def->SndDie, Def->SndDiePerc);
    Dormant = Def->Dormancy;
    return Dormant;
}

bool TParticle::Update() {
    Hidden = RenderInfos.IsPointOutOfView(Round(X), Round(Y));
    if (Dormant) return true;
    if (Frame < Def->CycleLength) {
        ++Frame;
        Move();
        if (!IsOnMap(*this)) return false;
        const auto* spline = std::get_if<TSplineEquation>(&Trajectory);
        return !spline || !spline->IsFinished() || Die();
    }
    if (Def->NumCycles != 0 && Cycles >= Def->NumCycles - 1) return Die();
    ++Cycles;
    Frame = 0;
    return true;
}

// --- All of an owner

TParticle* TParticleEngine::AddParticle(int defUID, int level, float x, float y) {
    const TParticleDef* def = ParticleDefs.Fetch(defUID);
    if (!def) return nullptr;
    auto particle = std::make_unique<TParticle>();
    particle->UID = MakeSystemUID();
    particle->Def = def;
    particle->Level = level;
    particle->X = x;
    particle->Y = y;
    PlayPerhaps(def->SndBorn, def->SndBornPerc);
    return Items.Add(std::move(particle));
}

void TParticleEngine::Update() {
    for (TParticle* particle : Items.Snapshot())
        if (!particle->Update()) Items.Extract(particle);
}

int TParticleEngine::VisibleCount() const {
    return int(std::ranges::count_if(Items, [](const TParticle* particle) { return !particle->Hidden; }));
}

void TParticleEngine::DropOne(bool preferHidden) {
    if (Items.IsEmpty()) return;
    const auto hidden = std::ranges::find_if(Items, [](const TParticle* particle) { return particle->Hidden; });
    const bool takesHidden = preferHidden && hidden != Items.end();
    Items.ExtractAt(takesHidden ? int(hidden - Items.begin()) : 0);
}
