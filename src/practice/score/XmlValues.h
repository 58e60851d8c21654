#pragma once
// Inside the reader: numbers and words of MusicXML. Nothing here depends on the locale.
#include "Score.h"

#include <pugixml.hpp>
#include <string_view>

namespace score::xml {

std::string_view trimmed(std::string_view text);
inline std::string_view text(pugi::xml_node node) { return trimmed(node.text().get()); }
inline std::string_view text(pugi::xml_node node, const char *attribute) { return trimmed(node.attribute(attribute).value()); }
inline bool is(pugi::xml_node node, std::string_view name) { return name == node.name(); }
/// At most a few hundred bytes of a text that is to be shown, cut between characters.
std::string label(std::string_view text);

/// The finite number that a text begins with.
std::optional<double> number(std::string_view text);
/// The same, if it lies within bounds.
std::optional<double> number(std::string_view text, double least, double most);
int whole(std::string_view text, int least, int most, int otherwise);

std::optional<NoteType> noteType(std::string_view word);
/// From the attribute `placement` or `orientation`.
Side side(pugi::xml_node node);

template <class T> T lookUp(std::string_view word, std::initializer_list<std::pair<std::string_view, T>> table, T otherwise)
{
    for (const auto &[name, value] : table)
        if (name == word)
            return value;
    return otherwise;
}

/// What a `<note>` says by itself: all but its place, staff, length and the marks that join it to others.
/// Its `ketCode` is 0 if it has no pitch on the keyboard.
noteAttribute note(pugi::xml_node element);
/// Gives a note without `<type>` the shape that its length calls for.
void shapeByLength(noteAttribute &note);
std::optional<Clef> clef(pugi::xml_node element);
/// Sets a measure's time signature, if `<time>` has a usable one.
void readTime(pugi::xml_node element, Measure &measure);

}
