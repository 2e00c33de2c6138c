// The program on a thread of its own, which runs only while the test waits for its next frame.
#pragma once

#include "shell/UMain.h"
#include "support/screen/Player.h"

#include <semaphore>
#include <thread>

/// It outlives the program, which writes options and logs until its end.
struct TPlayFolder {
    TempFolder Folder;
};

class TPlayedProgram : TPlayFolder, public TMain {
public:
    /// Returns with the first frame.
    TPlayedProgram(TSize window, std::string_view settings, const std::function<void(TGameFiles&)>& change,
                   std::string_view game);
    ~TPlayedProgram() override;

    /// Nothing once the program has ended.
    void NextFrame();
    /// Until it has taken all input, and shown what came of it.
    void Settle();
    bool HasEnded() const { return Ended; }
    bool HasSucceeded() const { return Succeeded; }

    Lines Sounds;
    struct TExpectedBox {
        std::string Text;
        DialogButton Answer;
    };
    std::vector<TExpectedBox> Boxes;

    void PlaySound(std::string_view name) override;
    void PlaySoundIndex(int sound) override;
    DialogButton ShowDialog(const TDialog& dialog) override;

protected:
    void OnFrameShown() override;

private:
    void Live();
    void WaitForProgram();

    std::thread Thread;
    std::binary_semaphore MayGoOn{0}, HasStopped{0};
    bool Ended = false, Succeeded = false, Leaving = false;
};
