// Reading small XML documents.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

/// Texts in the game's code page.
struct XmlElement {
    std::string Name{};
    /// Of its first child; empty when that is an element, or missing.
    std::string Text{};
    std::vector<XmlElement> Children{};
};

/// The document itself, with its outermost elements as children. Nothing when it is malformed, empty, or nested deeper
/// than that. Entities that it defines are not replaced.
std::optional<XmlElement> ReadXml(std::string_view bytes, int deepest);

} // namespace platform
