#pragma once
// Our songs, written in the notation that Notation.cpp describes.
#include <QtCore/QString>
#include <vector>

namespace music {

std::vector<QString> folkSongs();
std::vector<QString> classics();
std::vector<QString> ownPieces();

struct Chapter {
    QString book, name; // "0": a book without chapters
    std::vector<QString> pieces;
};
std::vector<Chapter> exerciseBooks();
std::vector<Chapter> beginnersBooks();
std::vector<Chapter> studiesBySubject();
std::vector<Chapter> gradedBooks();

}
