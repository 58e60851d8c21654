#pragma once
#include "engine/Statics.h"
#include "library/catalogue/SongSources.h"

/// The songs whose tags contain GridView::SelectTypeName.
struct DataSouresMrg4 : CatalogueSource {
    explicit DataSouresMrg4(SceneScript *owner);
    void Clear() { Init({}); }
};

/// The page of one category, "PopMove".
class GridView : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(CategoryGrid) // Qt has a GridView
    Q_PROPERTY(ListSource *songs READ songs CONSTANT)
    Q_PROPERTY(QString title READ title NOTIFY categoryChanged)
public:
    static constexpr const char *PageName = "PopMove";

    static inline SceneStatic<QString> SelectTypeName{"pop-hits"}; ///< the tag of the category

    ListSource *songs() { return &m_songs; }
    QString title() const;

    void Awake() override { showCategory(); }
    void Update(double dt) override;

signals:
    void categoryChanged();

private:
    void showCategory();
    DataSouresMrg4 m_songs{this};
};
