#pragma once
#include <QString>

/// The prefaces of the textbooks.
struct teachpergab {
    /// The text for a book's `isPreface`, a paragraph a line; empty for a book that has none.
    static QString childPage(int isPreface);
};
