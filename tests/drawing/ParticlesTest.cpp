// How long particles live, and where they go.
#include "drawing/UParticles.h"

#include "Fixture.h"
#include "foundation/texts/UText.h"

namespace {

class Particles : public DrawingTest {
protected:
    Particles() {
        Save("Puff.png", platform::Picture(40, 10));
        Temp.Write("Puff.ini", "Frame = 4\n");
        LoadMedia();
    }
    ~Particles() override { ParticleDefs = {}; }

    TParticle& Add(std::string_view keys) {
        Temp.Write("Puff.par", Concat("UID = 0\nImageID0 = Puff.png\n", keys));
        ParticleDefs.Load(Temp.GamePath());
        return *Engine.AddParticle(0, 20, 100, 100);
    }
    int CountUpdates(int limit = 100) {
        int updates = 0;
        while (Engine.Count() > 0 && updates < limit) {
            Engine.Update();
            ++updates;
        }
        return updates;
    }

    TParticleEngine Engine;
};

} // namespace

TEST_F(Particles, LiveForTheirCycles) {
    Add("NumCycles = 1");
    EXPECT_EQ(CountUpdates(), 5);
    Add("NumCycles = 3");
    EXPECT_EQ(CountUpdates(), 15);
    Add("NumCycles = 0");
    EXPECT_EQ(CountUpdates(), 100);
    Engine.Clear();
    const TParticle& frozen = Add("NumCycles = 1\nDormancy = 1");
    EXPECT_EQ(CountUpdates(), 100);
    EXPECT_TRUE(frozen.Dormant);

    ExpectLog("Out of range particle definition UID:");
    EXPECT_EQ(Engine.AddParticle(5, 0, 0, 0), nullptr);
}

TEST_F(Particles, FollowTheirWayToItsEnd) {
    const TListCoo way{{10, 10, 0}, {10, 10, 0}, {40, 50, 0}};
    for (const bool reverse : {false, true}) {
        TParticle& ship = Add("NumCycles = 0");
        ship.Trajectory = TSplineEquation(way, reverse);
        ship.Speed = 25;
        Engine.Update();
        if (!reverse) Engine.Update(); // the first leg has no length
        EXPECT_EQ(int(ship.X), 25) << reverse;
        EXPECT_EQ(int(ship.Y), 30) << reverse;
        EXPECT_LE(CountUpdates(), 3);
    }
    TParticle& stuck = Add("NumCycles = 0");
    stuck.Trajectory = TSplineEquation({{10, 10, 0}}, false);
    EXPECT_EQ(CountUpdates(), 1);
}

TEST_F(Particles, DriftWithoutTurningBack) {
    TParticle& cloud = Add("NumCycles = 0");
    cloud.Trajectory = TDriftEquation();
    cloud.Speed = 1;
    for (int frame = 0; frame < 300; ++frame) {
        Engine.Update();
        ASSERT_LE(std::abs(cloud.Heading), 20);
    }
    EXPECT_GT(cloud.X, 320);
}
