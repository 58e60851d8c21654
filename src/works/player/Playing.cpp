#include "works/player/Playing.h"

void Playing::listen(const Music &) {}
void Playing::Init(const QString &, const CreativeCenter &) {}
void Playing::close() {}
void Playing::OnPlayClick() {}
