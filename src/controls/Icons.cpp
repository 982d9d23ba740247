#include "controls/Icons.h"

#include <QApplication>
#include <QHash>
#include <QIconEngine>
#include <QPainter>
#include <QStyleOption>
#include <QSvgRenderer>
#include <map>
#include <stdexcept>

#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/ResourceNames.h"
#include "platform/Resources.h"

namespace {

// The definitions of one kind in pictures.txt: its drawings, colours or pictures.
class Definitions {
public:
    explicit Definitions(const char* what) : m_what(what) {}

    void Add(const QString& key, const QString& text) {
        if (Has(key)) throw std::logic_error("pictures.txt has the " + m_what + " " + FromQt(key) + " twice");
        m_texts[key] = text;
    }
    bool Has(const QString& key) const { return m_texts.contains(key); }
    QString Get(const QString& key) const {
        if (!Has(key)) throw std::logic_error("pictures.txt has no " + m_what + " " + FromQt(key));
        return m_texts[key];
    }

private:
    CString m_what;
    QHash<QString, QString> m_texts;
};

// Drawn once for each size in use, in the colours of the look that is chosen at the time.
class Drawing : public QIconEngine {
public:
    Drawing(QByteArray light, QByteArray dark) : m_light(std::move(light)), m_dark(std::move(dark)) {}
    QIconEngine* clone() const override { return new Drawing(m_light, m_dark); }

    QSize actualSize(const QSize& room, QIcon::Mode, QIcon::State) override {
        return room.boundedTo(room.transposed());
    }

    QPixmap pixmap(const QSize& room, QIcon::Mode mode, QIcon::State state) override {
        const QSize size = actualSize(room, mode, state);
        const bool dark = GetColors().Window.lightness() < GetColors().Ink.lightness();
        QPixmap& known = m_pixmaps[{size.width(), mode, dark}];
        if (!known.isNull() || size.isEmpty()) return known;
        QPixmap drawn(size);
        drawn.fill(Qt::transparent);
        QPainter painter(&drawn);
        QSvgRenderer(dark ? m_dark : m_light).render(&painter);
        painter.end();
        const QStyleOption option;
        return known = QApplication::style()->generatedIconPixmap(mode, drawn, &option);
    }

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override {
        painter->drawPixmap(rect, pixmap(rect.size() * painter->device()->devicePixelRatio(), mode, state));
    }

private:
    QByteArray m_light, m_dark;
    std::map<std::tuple<int, QIcon::Mode, bool>, QPixmap> m_pixmaps;
};

// A picture's key is its number, a kind's name, or both for a state: "Konto 1903".
QString ToKey(const QString& kind, int state) { return state ? kind + u' ' + QString::number(state) : kind; }

class Pictures {
public:
    Pictures() {
        QString kind;
        for (CString& line : ReadResourceLines("pictures.txt")) {
            const CString what = TakeWord(line);
            if (const int state = std::atoi(what.c_str())) {
                m_recipes.Add(ToKey(kind, state), line.empty() ? m_recipes.Get(kind) : ToQt(line));
                continue;
            }
            const QString name = ToQt(TakeWord(line)), rest = ToQt(line);
            if (what == "draw") m_drawings.Add(name, rest);
            if (what == "color") m_colors.Add(name, rest);
            if (what == "kind") m_recipes.Add(kind = name, rest);
            if (what == "picture") m_recipes.Add(name.section(u'=', 0, 0), rest);
            if (what == "of") {
                for (const QString& owner : name.split(u','))
                    m_recipes.Add(QString::number(GetResourceNumber(FromQt(owner))), rest);
            }
        }
    }

    QIcon Get(const QString& key) {
        const auto known = m_icons.constFind(key);
        if (known != m_icons.constEnd()) return *known;
        return m_icons[key] = Make(m_recipes.Get(key));
    }
    QIcon Find(const QString& key) { return m_recipes.Has(key) ? Get(key) : QIcon(); }

private:
    QIcon Make(const QString& recipe) {
        if (recipe.startsWith(u"kind:")) return Get(recipe.section(u':', 1));
        return QIcon(new Drawing(Compose(recipe, Look::Light), Compose(recipe, Look::Dark)));
    }

    QByteArray Compose(const QString& recipe, Look look) const {
        QString svg = QStringLiteral("<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 16 16\">");
        for (const QString& layer : recipe.split(u' ')) {
            const QStringList colors = m_colors.Get(layer.section(u':', 1)).split(u' ');
            svg += m_drawings.Get(layer.section(u':', 0, 0))
                       .replace(QStringLiteral("currentColor"), look == Look::Dark ? colors.back() : colors.front());
        }
        return (svg + QStringLiteral("</svg>")).toUtf8();
    }

    Definitions m_drawings{"drawing"}, m_colors{"color"}, m_recipes{"picture"};
    QHash<QString, QIcon> m_icons;
};

Pictures& AllPictures() {
    static Pictures pictures;
    return pictures;
}

}  // namespace

QIcon GetIcon(int picture) { return AllPictures().Get(QString::number(picture)); }

QIcon GetCommandIcon(int command) { return AllPictures().Find(QString::number(command)); }

QIcon GetEntryIcon(const CString& type, int state) {
    const QString key = ToKey(ToQt(type), state);
    return state ? AllPictures().Get(key) : AllPictures().Find(key);
}
