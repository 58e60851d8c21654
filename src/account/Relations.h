#pragma once
#include "shell/Load.h"

#include <QHash>
#include <QSet>

/// What the user has liked or follows, behind buttons that switch at once. A member of a script. Taps are sent in order
/// and go on when the page closes; one that fails switches its button back.
class Relations : public QObject {
    Q_OBJECT
public:
    using Collection = QK::WebAPI::Client::Collection;
    struct Kind {
        int favoritesEnumId = 0, collectionEnumId = 0;
        QString folder, store; ///< of a copy of the records, which is kept in step if it exists
    };

    struct Answer {
        bool done = false;
        QString refusal = {};                  ///< the server's reason, if it gave one
        std::optional<Collection> record = {}; ///< the server's, of a relation that has begun
    };

    /// The server has accepted that the signed-in user follows this user, or does so no longer. Raised off the main thread,
    /// whichever button was tapped, and also when its page has closed.
    static inline base::Event<qint64, bool> followChanged;

    /// Whom the user follows.
    static Kind follows();
    /// Begins or ends one relation. It blocks: for a write named `kind.store`.
    static Answer send(const Kind &kind, qint64 userId, qint64 contentId, bool wanted);
    /// The same as that write, for the user who is signed in.
    static void write(SceneScript *script, const Kind &kind, qint64 contentId, bool wanted,
                      const std::function<void(const TaskResult<Answer> &)> &done);

    explicit Relations(SceneScript *owner);

    /// Begins with no relation at all.
    void reset(const Kind &kind);
    /// Takes those of the copy, and then those of the server.
    void load();
    /// As the user last left it, also while that is on its way.
    bool contains(qint64 contentId) const;
    void toggle(qint64 contentId);

signals:
    void changed();
    /// The server has taken a tap.
    void confirmed();
    /// A tap has failed and its button is back; with the server's reason if it gave one.
    void failed(const QString &reason);
    /// The server would not end a relation.
    void removalRefused(const QString &reason);

private:
    struct Taps {
        bool wanted = false;
        int unanswered = 0;
        std::optional<bool> confirmed; // since the last load(), so newer than what that brings
        bool announced = false;        // followChanged has set it, which is never older than the answer to a tap
    };

    SceneScript *m_owner;
    Load<QList<Collection>> m_load;
    Kind m_kind;
    QSet<qint64> m_loaded;
    QHash<qint64, Taps> m_taps;
};
