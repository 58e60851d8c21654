#pragma once
#include "engine/SceneScript.h"
#include "practice/mole/BuildBButton.h"

/// The start screen of whack-a-mole, scene "WAM": menu, description and song choice. It is hidden while the game runs.
class WAMStartUI : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Panel panel READ panel NOTIFY panelChanged)
    Q_PROPERTY(BuildBButton *choice READ choice CONSTANT)
public:
    static constexpr const char *scene = "WAM", *GameScene = "WAMM";
    static inline bool IsReturnScreenFaderInMouse = false; ///< "WAM" wants to be left
    static inline const QString UnreadableSong = "这首曲子打不开，换一首试试吧";

    enum Panel { Menu, IntroductionInterface, SongSelection };
    Q_ENUM(Panel)

    Panel panel() const { return m_panel; }
    BuildBButton *choice() { return &m_choice; }

    // None of these does anything during a switch of scenes.
    Q_INVOKABLE void GameDescription() { show(IntroductionInterface); }
    Q_INVOKABLE void NewGames() { show(SongSelection); }
    /// One step back: from a panel to the menu, from the menu to the home screen.
    Q_INVOKABLE void Return() { m_panel == Menu ? signout() : show(Menu); }
    Q_INVOKABLE void signout();
    /// Starts the game with the chosen song, or says why not.
    Q_INVOKABLE void Star();
    Q_INVOKABLE void select(const QString &song);

    void Start() override;

signals:
    void panelChanged();
    void pianoMissed();

private:
    void show(Panel panel);
    Routine visitGame();
    Routine leave();

    BuildBButton m_choice{this};
    Panel m_panel = Menu;
    bool m_isSwitching = false;
};
