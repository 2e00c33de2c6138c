// The trade that passes over the map: ships on the sea lanes and trains on the rails.
#pragma once

#include "drawing/UParticles.h"

class TZekLanes {
public:
    /// A frame further; now and then another one sets out.
    void Update();
    void Clear() {
        Particles.Clear();
        LastLaunch.clear();
    }

    auto begin() const { return Particles.begin(); }
    auto end() const { return Particles.end(); }

private:
    void Launch(int region);
    bool HasRested(int region) const;
    bool IsTaken(const TListCoo& way) const;

    static constexpr int MostAtOnce = 10;
    TParticleEngine Particles{MostAtOnce};
    std::vector<int> LastLaunch; ///< frame, by region
};

/// Nothing moves over the map any more: UParticlesOnMap.cpp
void ClearMapParticles();
/// Ships and trains set out anew.
void ClearTraffic();
