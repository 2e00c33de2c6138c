// The program itself, run on a copy of the sample.
#pragma once

#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "support/world/World.h"

#include <regex>
#include <sys/wait.h>
#include <unistd.h>

class Program : public World {
protected:
    struct TRun {
        int Code;
        std::string Output, Errors;
    };

    Program() {
        std::filesystem::copy(BuildDir() / "zek", Folder.Path() / "zek");
        // The pictures stay where they are: hosting needs none.
        std::filesystem::copy(BuildDir() / "sample", Folder.Path() / "Game",
                              std::filesystem::copy_options::recursive | std::filesystem::copy_options::skip_symlinks);
        std::filesystem::create_directory_symlink(Folder.Path() / "Saves", Folder.Path() / "Game/Saves");
        Folder.Write("ModPath.ini", "Game\n");
        SetOption("AIActivated", false);
    }

    /// For the program, not for this process.
    void SetOption(const std::string& key, bool on) const {
        for (const char* file : {"Game/Settings/Game.opt", "Game/Settings/General.opt"})
            Folder.Write(file, std::regex_replace(Folder.Read(file), std::regex("\n" + key + " ="), "\n//"));
        Folder.Write(Concat("Game/Settings/", key, ".opt"), Concat(key, " = ", on ? 1 : 0, "\r\n"));
    }

    /// The superuser is refused nothing, so the program can be run as somebody else.
    enum class User { Same, Ordinary };

    TRun Zek(std::string_view arguments, User user = User::Same) const {
        constexpr uid_t Nobody = 65534;
        constexpr const char* withoutDisplay = "env -u DISPLAY -u WAYLAND_DISPLAY -u SDL_VIDEODRIVER ./zek ";
        const std::string command = Concat(withoutDisplay, arguments, " </dev/null >out 2>err");
        const pid_t child = fork();
        if (child == 0) {
            const bool staysSame = user == User::Same || geteuid() != 0;
            if (chdir(Folder.Path().c_str()) == 0 && (staysSame || (setgid(Nobody) == 0 && setuid(Nobody) == 0)))
                execl("/bin/sh", "sh", "-c", command.c_str(), nullptr);
            _exit(127);
        }
        int status = 0;
        waitpid(child, &status, 0);
        return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, Folder.Read("out"), Folder.Read("err")};
    }
};
