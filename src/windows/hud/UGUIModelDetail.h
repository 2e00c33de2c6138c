// What an element or a model is worth. The setting inoModelDetailsStyle chooses the look: four pages of values, or the
// classic card, which can also slide aside for a table of combat values.
#pragma once

#include "windows/UWindow.h"

class TModel;
class TSubUnit;

class TGUIModelDetail final : public TGUIWindow {
public:
    TGUIModelDetail();

    void OnClose() override;
    /// Follows what the player asks for, and slides.
    void OnFrame() override;

protected:
    void Init() override;
    void Fill() override;

private:
    /// What is shown: an element, or only its model.
    struct TSubject {
        const TModel& Model;
        const TSubUnit* Element;
    };
    std::optional<TSubject> GetSubject() const;
    void FillAbilities(const TSubject& subject) const;
    /// Of the nation whose troops they are.
    static TColor GetOwnColor(const TSubject& subject);

    // --- The four pages: windows/hud/UGUIModelDetail_Pages.cpp
    void BindPages();
    void FillPages(const TSubject& subject);
    void FillCard(const TSubject& subject) const;
    void FillPicture(const TSubject& subject) const;
    void FillPage(const TSubject& subject) const;

    // --- The classic card: windows/hud/UGUIModelDetail_Classic.cpp
    void FillClassic(const TSubject& subject) const;
    void StartSlide();
    void Slide();

    const void* Shown = nullptr; ///< only to be compared: it may be gone
    int Page = 0;
    bool Sliding = false;
    int SlideStep = 0;
};

/// Languages whose letters the names of elements lack show the names of models.
bool HidesElementNames();
/// Of an element, as the hint of its stars; a model has none.
std::string DescribeExperience(const TSubUnit* element);
/// Empty without one.
std::string GetFirstNickname(const TModel& model);
/// Of a leader: armies, fleets or both.
std::string DescribeCommand(const TModel& model, const TSubUnit* element);

// --- What the classic card tells. Without an element it is the model's own.
struct TCardTitle {
    std::string Name, Kind;
};
TCardTitle GetModelTitle(const TModel& model, const TSubUnit* element);
/// Fire, defence, initiative, range, rate of fire, protection, quality, assault, damage at range and at close quarters,
/// cohesion, ammunition, police, patrol and evasion, speed, support, sight on land, way of moving, weight, supply,
/// sight at sea, hiding.
Lines GetModelValues(const TModel& model, const TSubUnit* element);
