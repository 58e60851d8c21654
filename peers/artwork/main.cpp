// qinfang-artwork covers|drawings|clips...: makes the textbooks' pictures and the lesson's drawings and clips anew.
#include "Artwork.h"
#include "SourceDir.h"

#include <QFontDatabase>
#include <QGuiApplication>

#include <iostream>

int main(int argc, char **argv)
{
    // Has to be set before the application is created, which picks its platform then. No display
    // is needed.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication application(argc, argv);
    // The font that Sketch::symbol asks for by name.
    QFontDatabase::addApplicationFont(QF_SOURCE_DIR "/assets/fonts/bravura.otf");
    try {
        // Done in the order given, so an unknown word stops the run only after those before it.
        // Without arguments nothing is made.
        for (const QString &what : application.arguments().mid(1)) {
            if (what == "covers")
                artwork::makeCovers(QF_SOURCE_DIR "/src/library/textbooks/");
            else if (what == "drawings")
                artwork::makeDrawings(QF_SOURCE_DIR "/assets/lesson/");
            else if (what == "clips")
                artwork::makeClips(QF_SOURCE_DIR "/assets/lesson/");
            else
                throw std::runtime_error("say covers, drawings or clips");
        }
    } catch (const std::exception &error) {
        std::cerr << "qinfang-artwork: " << error.what() << "\n";
        return 1;
    }
    return 0;
}
