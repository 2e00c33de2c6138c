// The computer opponent.
#pragma once

class TAIEngine {
public:
    /// Plays every faction that no human plays, and writes its orders file. False when one of them failed.
    bool Execute();
};
