#pragma once
#include <QString>

/// The grid of one song category.
class GridView {
public:
    static inline int FistClick = 0;      ///< 1 asks for its list, 2 for a refresh of it
    static inline QString SelectTypeName; ///< the category it shows
};
