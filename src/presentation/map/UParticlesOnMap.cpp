// What drifts, sails and smokes over the map.
#include "drawing/UParticles.h"
#include "drawing/UThing.h"

#include "presentation/USteps.h"
#include "windows/UGameStates.h"

void ExportParticles(TListThings& list) {
    if (!GameStates.IsInSubState()) return;
    MapParticles.Update();
    for (const TParticle* particle : MapParticles)
        AddPlainGameElt(list, particle->Level, int(particle->X), int(particle->Y), particle->GetImage(), colWhite,
                        particle->Frame);
}
