#pragma once

class CreatRank {
public:
    static inline float speed = 0; ///< 100 while a work of the square plays on the piano
};
