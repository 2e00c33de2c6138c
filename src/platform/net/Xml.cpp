// XML through pugixml.
#include "platform/net/Xml.h"

#include "platform/CodePage.h"

#include <pugixml.hpp>

namespace platform {
namespace {

/// Looks without recursion, which a hostile document could exhaust.
struct TDepth : pugi::xml_tree_walker {
    explicit TDepth(int deepest) : Deepest(deepest) {}
    bool for_each(pugi::xml_node&) override { return depth() < Deepest; }
    int Deepest;
};

XmlElement Copy(const pugi::xml_node& node) {
    XmlElement element{.Name = Utf8ToWestern(node.name()), .Text = Utf8ToWestern(node.first_child().value())};
    for (const pugi::xml_node& child : node.children())
        if (child.type() == pugi::node_element) element.Children.push_back(Copy(child));
    return element;
}

} // namespace

std::optional<XmlElement> ReadXml(std::string_view bytes, int deepest) {
    pugi::xml_document document;
    if (!document.load_buffer(bytes.data(), bytes.size())) return std::nullopt;
    TDepth depth(deepest);
    if (!document.traverse(depth)) return std::nullopt;
    return Copy(document);
}

} // namespace platform
