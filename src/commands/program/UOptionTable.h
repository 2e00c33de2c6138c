// Every option that a player can set, with its texts and the values of its steps.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

/// A switch or a number among the settings.
struct TOptionValue {
    TOptionValue(bool& flag) : Flag(&flag) {}
    TOptionValue(int& number) : Number(&number) {}

    int Get() const { return Flag ? *Flag : *Number; }
    void Set(int value) const {
        if (Flag)
            *Flag = value != 0;
        else
            *Number = value;
    }

private:
    bool* Flag = nullptr;
    int* Number = nullptr;
};

struct TMenuOption {
    std::string_view Key, Label;
    TOptionValue Value;
    int Default;
    int Steps; ///< 2 is a switch
    /// One for all values, or one for each step.
    std::vector<std::string_view> Hints;
    bool (*Applies)() = nullptr;
    /// Where the steps are not the values 0, 1, 2 ...
    std::vector<int> StepValues{};
    bool InDisplayFile = false;
    void (*Changed)() = nullptr;

    int GetStep() const;
    void SetStep(int step) const;
    void Restore() const; ///< the default
    std::string GetHint() const;
    /// In a word or two.
    std::string GetStepName() const { return GetNameOfStep(GetStep()); }
    std::string GetNameOfStep(int step) const;
};

std::string NameOfSwitch(bool on);

enum class OptionPage { General, Rules, Computer, System, Scripts };
std::span<const TMenuOption> GetOptions(OptionPage page);
/// Those that have a row at present.
std::vector<const TMenuOption*> GetShownOptions(OptionPage page);
/// The defaults of that page, which are not written yet.
void RestoreOptions(OptionPage page);
/// Writes all of them. False when a file could not be written.
bool SaveOptions();
/// The same, and then he is told.
void KeepOptions();
