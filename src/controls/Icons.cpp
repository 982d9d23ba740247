#include "controls/Icons.h"

#include <QPainter>
#include <QSvgRenderer>

#include "platform/Resources.h"

namespace {

class Pictures {
public:
    Pictures() {
        const std::string text = ReadResource("pictures.txt").value_or("");
        for (const QString& line : QString::fromStdString(text).split(u'\n', Qt::SkipEmptyParts)) {
            const QString what = line.section(u' ', 0, 0), name = line.section(u' ', 1, 1);
            if (what == u"draw") m_drawings[name] = line.section(u' ', 2);
            if (what == u"color") m_colors[name] = line.section(u' ', 2);
            if (what == u"kind") m_recipes[name + u' ' + line.section(u' ', 2, 2)] = line.section(u' ', 3);
            if (what == u"number") {
                for (const QString& number : name.split(u',')) m_recipes[number] = line.section(u' ', 2);
            }
        }
    }

    QIcon Get(const QString& key) {
        const auto known = m_icons.constFind(key);
        if (known != m_icons.constEnd()) return *known;
        return m_icons[key] = Make(m_recipes.value(key));
    }
    bool Has(const QString& key) const { return m_recipes.contains(key); }

private:
    QIcon Make(const QString& recipe) {
        if (recipe.startsWith(u"kind:")) return Get(recipe.section(u':', 1) + QStringLiteral(" 0"));
        if (!recipe.contains(u':')) return recipe.isEmpty() ? QIcon() : QIcon::fromTheme(recipe);

        QString svg = QStringLiteral("<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 16 16\">");
        for (const QString& layer : recipe.split(u' ')) {
            QString drawing = m_drawings.value(layer.section(u':', 0, 0));
            svg += drawing.replace(QStringLiteral("currentColor"), m_colors.value(layer.section(u':', 1)));
        }
        QSvgRenderer renderer((svg + QStringLiteral("</svg>")).toUtf8());
        QIcon icon;
        // Drawn afresh for each size in use, up to that of a screen with three dots for one.
        for (const int size : {16, 20, 24, 32, 48, 72}) {
            QPixmap pixmap(size, size);
            pixmap.fill(Qt::transparent);
            QPainter painter(&pixmap);
            renderer.render(&painter);
            painter.end();
            icon.addPixmap(pixmap);
        }
        return icon;
    }

    QHash<QString, QString> m_drawings, m_colors, m_recipes;
    QHash<QString, QIcon> m_icons;
};

Pictures& AllPictures() {
    static Pictures pictures;
    return pictures;
}

}  // namespace

QIcon GetIcon(const QString& name) { return AllPictures().Get(name); }

QIcon GetEntryIcon(const CString& type, int state) {
    const QString name = QString::fromLatin1(type.data(), type.GetLength()) + u' ', key = name + QString::number(state);
    return AllPictures().Get(AllPictures().Has(key) ? key : name + u'0');
}
