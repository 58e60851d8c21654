#pragma once
// A key table made up for tests, written to a file and loaded.
#include "webapi/AESHelper.h"

#include <QTemporaryDir>

#include <fstream>
#include <random>

inline void loadTestKeys()
{
    static const bool loaded = [] {
        QTemporaryDir folder;
        const std::string path = folder.filePath("keys").toStdString();
        std::mt19937 random(1);
        const std::string letters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
        {
            std::ofstream file(path);
            for (int slot = 1; slot <= 99; ++slot) {
                for (int i = 0; i < 150; ++i)
                    file << letters[random() % letters.size()];
                file << '\n';
            }
        }
        QK::Helper::AESHelper::loadKeys(path);
        return true;
    }();
    (void)loaded;
}
