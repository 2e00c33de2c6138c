// What an element or a model is worth. The setting inoModelDetailsStyle chooses the look: four pages of values, or the
// classic card, which can also slide aside for a table of combat values.
#pragma once

#include "commands/states/UWindow.h"

class TModel;
struct TAbiModel;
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
    std::optional<int> FindLeftOfInspector() const;
    int GetLeftOfPages() const;
    void FillAbilities(const TSubject& subject) const;
    void NameAbilities(const std::vector<const TAbiModel*>& abilities) const;
    /// Of the nation whose troops they are.
    static TColor GetOwnColor(const TSubject& subject);

    // --- The four pages: windows/hud/UGUIModelDetail_Pages.cpp
    void BindPages();
    void FillPages(const TSubject& subject);
    void FillCard(const TSubject& subject) const;
    void FillPicture(const TSubject& subject) const;
    void FillPage(const TSubject& subject) const;
    void ShowRatings(const TSubject& subject, bool shown) const;

    // --- The classic card: windows/hud/UGUIModelDetail_Classic.cpp
    void FillClassic(const TSubject& subject) const;
    void StartSlide();
    void Slide();

    const void* Shown = nullptr; ///< only to be compared: it may be gone
    int Page = 0;
    bool Sliding = false;
    int SlideStep = 0;
};
