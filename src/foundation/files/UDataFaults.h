// What would make a game worse if somebody went on all the same and saved it: files of its rules that are there but
// can't be read, folders that are gone, and things that its file holds and the game could not take over.
#pragma once

#include <string>
#include <string_view>

// Of the data, until the program starts anew. Only the first fault is kept; the log has them all.
/// Pictures and sounds cost only what they show, and are passed over.
void NoteUnreadable(std::string_view path);
/// A file or folder without which there are no rules to play by.
void NoteMissing(std::string_view path);

/// For whoever reads one; an error that follows at once is most likely about it.
void NoteFileRead(std::string_view path);
/// As people write it; empty when that is a while ago.
std::string FileJustRead();

// Of the game in play, until another is read.
void NoteLoss(std::string_view sentence);
/// A folder without the files for which something in the game asks.
void NoteNothingIn(std::string_view folder);
/// The folder has no definition of that number.
void NoteUndefined(std::string_view folder, int uid);
void ForgetLosses();

/// Hears of what is lost while it lives. The game in play has lost nothing by it.
class TLossWatch {
public:
    TLossWatch();
    TLossWatch(const TLossWatch&) = delete;
    ~TLossWatch();
    /// The first, as a sentence.
    const std::string& GetLoss() const;

private:
    std::string Before;
};

/// The first of all, as a sentence for the player; empty when all is well.
const std::string& DataFault();
void ForgetDataFaults();

/// As people write it: with slashes, and from the game's own folder on.
std::string ShownPath(std::string_view path);
/// The same in full, so that it can be typed or pasted.
std::string WholePath(std::string_view path);
