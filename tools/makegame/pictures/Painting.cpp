// Painting the pictures of a list into the graphics folder.
#include "makegame/pictures/Painting.h"

#include "makegame/pictures/OwnImages.h"
#include "makegame/pictures/kit/Painters.h"
#include "makegame/pictures/kit/Parallel.h"
#include "platform/Digest.h"

#include <algorithm>
#include <sstream>

namespace makegame {

namespace {

/// What each picture was painted from: one line with its file and a digest.
constexpr const char* ManifestName = ".painted";

using TManifest = std::map<std::string, std::string>;

struct TJob {
    const TPictureOrder* Order;
    std::string File; ///< in the graphics folder, without extension
    int Percent;

    int CountPixels() const { return Order->Width * Order->Height * Percent / 100; }
};

/// Of the map and the whole screen nothing is in a window that grows.
bool GrowsWithWindows(const TPictureOrder& order) {
    constexpr std::string_view onlyOnMap[] = {"town", "counter-figure", "map-paper"};
    constexpr int largestWindow = 1100 * 900;
    return order.Width * order.Height <= largestWindow &&
           std::ranges::find(onlyOnMap, order.Function) == std::end(onlyOnMap);
}

/// The measures of a tile grow with their picture.
std::string KeyAt(const std::string& key, int percent) {
    const std::size_t value = key.find("= ") + 2;
    if (!key.starts_with("Tile")) return key;
    return key.substr(0, value) + std::to_string(std::stoi(key.substr(value)) * percent / 100);
}

TManifest ReadManifest(const Path& folder) {
    TManifest manifest;
    if (!exists(folder / ManifestName)) return manifest;
    std::istringstream lines(ReadBytes(folder / ManifestName));
    for (std::string digest, file; lines >> digest && std::getline(lines >> std::ws, file);) manifest[file] = digest;
    return manifest;
}

/// The colours of the nations that a picture shows belong to what it is painted from.
std::string DigestOf(const TPictureOrder& order, const TPictureList& list, const std::string& painters) {
    std::ostringstream source;
    source << painters << '\n' << order.Function << ' ' << order.Width << 'x' << order.Height;
    for (const std::string& word : order.Arguments) {
        source << ' ' << word;
        for (const paint::TNation& nation : list.Nations)
            if (word.find(nation.Tag) != std::string::npos)
                for (const paint::TColour& colour : {nation.First, nation.Second})
                    source << nation.Emblem << nation.Field << nation.Hat << colour.Red << colour.Green << colour.Blue;
    }
    for (const std::string& key : order.Keys) source << '\n' << key;
    source << DigestOfImages(order.Arguments);
    return platform::Md5Hex(source.str());
}

void PaintOne(const TJob& job, const Path& folder) {
    const TPictureOrder& order = *job.Order;
    const Path file = folder / job.File;
    create_directories(file.parent_path());
    WriteBytes(file.string() + ".png",
               AsPng(paint::Paint(order.Function, order.Width, order.Height, order.Arguments, job.Percent / 100.)));
    std::string keys;
    for (const std::string& key : order.Keys) keys += KeyAt(key, job.Percent) + "\r\n";
    if (keys.empty())
        remove(Path(file.string() + ".ini"));
    else
        WriteBytes(file.string() + ".ini", keys);
}

using TFailures = std::map<const TPictureOrder*, std::string>;

/// Where only some pictures of a row fail, the slip is in the set that the row was written out for.
void AddPlaces(TFailures& failures, const TPictureList& list) {
    std::set<std::string> soundRows;
    for (const auto& [key, order] : list.Orders())
        if (!failures.contains(&order)) soundRows.insert(order.Place.Text());
    std::map<std::string, std::string> firsts; // a button has four pictures with the same sign
    for (auto& [order, complaint] : failures) {
        const std::string place = order->Place.Text();
        complaint =
            !order->SetPlace.File.empty() && soundRows.contains(place)
                ? order->SetPlace.Text() + ": " + complaint
                : firsts.emplace(place + complaint, place + ": " + order->Name + ": " + complaint).first->second;
    }
}

/// Throws them all in one, unless there are none.
void ThrowSlips(const TFailures& failures) {
    constexpr std::size_t most = 20; // a missing font spoils a thousand pictures
    if (failures.empty()) return;
    std::set<std::string> once;
    for (const auto& [order, slip] : failures) once.insert(slip);
    std::vector<std::string> slips(once.begin(), once.end());
    const std::size_t count = slips.size();
    if (count > most) {
        slips.resize(most);
        slips.push_back("... and " + std::to_string(count - most) + " more");
    }
    std::string all;
    for (const std::string& slip : slips) all += (all.empty() ? "" : "\n") + slip;
    throw std::runtime_error(all);
}

/// What is not there yet, or has changed. The manifest gets all that the list asks for.
std::vector<TJob> ListJobs(const TPictureList& list, const Path& folder, const std::string& painters,
                           const TManifest& earlier, TManifest& manifest) {
    std::vector<TJob> jobs;
    for (const auto& [key, order] : list.Orders()) {
        if (order.Function == MapPainter) continue;
        // Whatever extension the game asks for, it finds the picture by its name alone.
        const std::string name = order.Name.substr(0, order.Name.rfind('.')), digest = DigestOf(order, list, painters);
        for (const int percent : PaintedSizes) {
            if (percent != 100 && !GrowsWithWindows(order)) continue;
            const std::string file = NameAt(name, percent);
            manifest[file] = digest;
            const auto known = earlier.find(file);
            if (known == earlier.end() || known->second != digest || !exists(folder / (file + ".png")))
                jobs.push_back({&order, file, percent});
        }
    }
    // The large ones first, so that no processor is left with one at the end.
    std::ranges::stable_sort(jobs, std::greater(), &TJob::CountPixels);
    return jobs;
}

/// A slip does not keep the others from being painted, but what failed leaves the manifest.
TFailures PaintAll(const std::vector<TJob>& jobs, const TPictureList& list, const Path& folder, TManifest& manifest) {
    for (const TJob& job : jobs) paint::Prepare(job.Order->Function, job.Order->Arguments);
    std::vector<std::string> slips(jobs.size());
    paint::InParallel(static_cast<int>(jobs.size()), [&](int i) {
        try {
            PaintOne(jobs[i], folder);
        } catch (const std::exception& slip) {
            slips[i] = slip.what();
        }
    });
    TFailures failures;
    for (std::size_t i = 0; i < jobs.size(); ++i) {
        if (slips[i].empty()) continue;
        manifest.erase(jobs[i].File);
        failures.emplace(jobs[i].Order, slips[i]);
    }
    AddPlaces(failures, list);
    return failures;
}

} // namespace

std::string NameAt(const std::string& name, int percent) {
    if (percent == 100) return name;
    const std::size_t end = std::min(name.rfind('.'), name.size());
    return name.substr(0, end) + "@" + std::to_string(percent) + name.substr(end);
}

void PaintPictures(const TPictureList& list, const Path& folder, const std::string& painters) {
    paint::SetNations(list.Nations);
    create_directories(folder);
    const TManifest earlier = ReadManifest(folder);
    TManifest manifest;
    const std::vector<TJob> jobs = ListJobs(list, folder, painters, earlier, manifest);
    const TFailures failures = PaintAll(jobs, list, folder, manifest);

    for (const auto& [file, digest] : earlier)
        if (!manifest.contains(file))
            for (const char* extension : {".png", ".ini"}) remove(folder / (file + extension));
    std::string lines;
    for (const auto& [file, digest] : manifest) lines += digest + " " + file + "\n";
    WriteBytes(folder / ManifestName, lines);
    ThrowSlips(failures);
}

std::string DigestOfFolder(const Path& folder) {
    std::string bytes;
    for (const Path& file : ListSources(folder))
        bytes += file.lexically_relative(folder).string() + "\n" + platform::Md5Hex(ReadBytes(file)) + "\n";
    return platform::Md5Hex(bytes);
}

} // namespace makegame
