#pragma once
// Where the catalogue's songs come from, and their files under files/music/ID/.
#include "Api.h"

namespace server {

/// Enters our own songs and textbooks. Their files are left to makeSongFile, which keeps the first start short.
void addOwnSongs(Api &api);

/// Brings our songs in an older folder up to date. Apps keep downloads by their address, so where somebody may have a file as it
/// was before, the present one gets a name of its own.
void correctOwnSongs(Api &api);

/// Makes the file at this path, if it belongs to one of our own songs.
void makeSongFile(Api &api, const QStringList &path);

/// Makes the MusicXML files of the folder the catalogue's only other songs. A file keeps its song's id from start to
/// start. An empty path stands for no files.
void takeSongFolder(Api &api, const std::filesystem::path &folder);

}
