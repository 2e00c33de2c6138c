// Small pictures that live on the map for a while: smoke, clouds, ships on their lanes.
#pragma once

#include "foundation/lists/UOwnedList.h"
#include "foundation/maths/UGeometry.h"

#include <array>
#include <variant>

struct TParticleDef {
    int UID = NoUID;
    std::array<std::string, 6> Images; ///< the first is drawn
    int CycleLength = 0;               ///< frames in which its picture runs through
    int NumCycles = 0;                 ///< that it lives for; 0: as long as it is on the map
    bool Dormancy = false;             ///< it stays, frozen, when its life ends
    int SndBorn = -1, SndBornPerc = 100;
    int SndDie = -1, SndDiePerc = 100;
};

class TParticlesDef {
public:
    /// The "par" files of the folder. The pictures are loaded before.
    void Load(std::string_view folder);
    /// Nothing, after a critical line, for an unknown one.
    const TParticleDef* Fetch(int uid) const;
    int Count() const { return Items.Count(); }

private:
    TOwnedList<TParticleDef> Items;
};
extern TParticlesDef ParticleDefs;

// --- How they move

/// Ahead, with small turns: clouds.
struct TDriftEquation {
    int MinHeading = -20, MaxHeading = 20; ///< degrees; 0 is to the right, above it up the screen
    int TurnChance = 3;                    ///< one frame in so many
};
/// From point to point: ships.
struct TSplineEquation {
    TSplineEquation(TListCoo points, bool reverse);

    bool IsFinished() const;

    TListCoo Points;
    bool Reverse;
    int Current;         ///< the point that the leg began at
    float Travelled = 0; ///< on the leg
};
using TTrajectory = std::variant<std::monostate, TDriftEquation, TSplineEquation>;

class TParticle {
public:
    int UID = NoUID;
    const TParticleDef* Def = nullptr;
    int Level = 0; ///< of its thing in the frames
    int Image = 0; ///< which of the definition's pictures it shows
    float X = 0, Y = 0;
    int Heading = 0;
    float Speed = 0;
    TTrajectory Trajectory;
    int Frame = 0, Cycles = 0; ///< of this life
    bool Dormant = false;
    bool Hidden = false; ///< outside the view
    Lines Hints;         ///< for who points at it

    const std::string& GetImage() const { return Def->Images[Image]; }
    /// A frame further. False when it is gone.
    bool Update();

private:
    void Move();
    bool Die();
};

class TParticleEngine {
public:
    static constexpr int NoLimit = -1;
    explicit TParticleEngine(int mostVisible = NoLimit) : MostVisible(mostVisible) {}

    /// Nothing for an unknown definition.
    TParticle* AddParticle(int defUID, int level, float x, float y);
    /// Once a frame.
    void Update();
    void Clear() { Items.Clear(); }

    int VisibleCount() const;
    bool CanAdd() const { return MostVisible == NoLimit || VisibleCount() < MostVisible; }
    /// To make room: a hidden one, if there is one and it is preferred, else the oldest.
    void DropOne(bool preferHidden);

    int Count() const { return Items.Count(); }
    auto begin() const { return Items.begin(); }
    auto end() const { return Items.end(); }

private:
    TOwnedList<TParticle> Items;
    int MostVisible;
};

/// What battles and scripts put on the map.
extern TParticleEngine MapParticles;
