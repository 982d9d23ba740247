#include "controls/Look.h"

#include <QApplication>
#include <QFontDatabase>
#include <QIcon>
#include <QPainter>
#include <QPlainTextEdit>
#include <QProxyStyle>
#include <QStyleFactory>
#include <QStyleOption>

#include "controls/CTreeEntryListctrl.h"
#include "controls/Icons.h"
#include "resources/pictures.h"

namespace {

// Texts, also hints and what is disabled, have a contrast of 4.5 : 1 or more to all that is no mark.
const LookColors Light = {
    .Accent = {47, 109, 181},
    .Border = {200, 205, 214},
    .Ink = {32, 39, 51},
    .FadedInk = {96, 104, 117},
    .Window = {243, 244, 247},
    .Hover = {230, 238, 248},
    .Pressed = {212, 225, 241},
    .Selected = {200, 221, 245},
    .Row = {255, 255, 255},
    .OtherRow = {246, 248, 252},
    .LightGreen = {205, 240, 208},
    .Note = {255, 228, 228},
};
const LookColors Dark = {
    .Accent = {82, 148, 226},
    .Border = {77, 83, 94},
    .Ink = {226, 230, 236},
    .FadedInk = {150, 158, 171},
    .Window = {43, 47, 54},
    .Hover = {58, 67, 81},
    .Pressed = {67, 82, 104},
    .Selected = {52, 84, 125},
    .Row = {33, 36, 42},
    .OtherRow = {38, 42, 49},
    .LightGreen = {42, 82, 50},
    .Note = {102, 48, 48},
};
const LookColors* g_colors = &Light;

// Flat shapes in place of the base style's gradients. Colours that a single widget has of its own are kept.
class Style : public QProxyStyle {
public:
    Style() : QProxyStyle(QStyleFactory::create(QStringLiteral("Fusion"))) {}

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        switch (metric) {
            case PM_LayoutLeftMargin:
            case PM_LayoutTopMargin:
            case PM_LayoutRightMargin:
            case PM_LayoutBottomMargin:
                return widget && widget->isWindow() ? FormMargin : FormSpacing + 2;
            case PM_LayoutHorizontalSpacing:
            case PM_LayoutVerticalSpacing:
                return FormSpacing;
            case PM_ScrollBarExtent:
                return 12;
            case PM_SplitterWidth:
                return 5;
            case PM_DockWidgetSeparatorExtent:
                return 5;
            case PM_DockWidgetFrameWidth:
                return 4;
            case PM_ToolBarExtensionExtent:
                return 20;
            case PM_ToolBarItemSpacing:
                return 1;
            case PM_SmallIconSize:
                return 16;
            case PM_ToolBarIconSize:
                return 16;
            case PM_IndicatorWidth:
            case PM_IndicatorHeight:
                return 15;
            case PM_MessageBoxIconSize:
                return 32;
            case PM_DefaultFrameWidth:
                // The square text area stays clear of the frame's round corners.
                if (qobject_cast<const QPlainTextEdit*>(widget)) return 2;
                return QProxyStyle::pixelMetric(metric, option, widget);
            case PM_ButtonShiftHorizontal:
            case PM_ButtonShiftVertical:
                return 0;
            default:
                return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* data) const override {
        switch (hint) {
            case SH_ComboBox_AllowWheelScrolling:
            case SH_EtchDisabledText:
            case SH_DialogButtonBox_ButtonsHaveIcons:
            case SH_MenuBar_AltKeyNavigation:  // after Escape, the letters would go on choosing commands
                return 0;
            case SH_ScrollBar_LeftClickAbsolutePosition:
                return 0;
            case SH_ItemView_ArrowKeysNavigateIntoChildren:
            case SH_ItemView_ShowDecorationSelected:
                return 1;
            case SH_ToolTip_WakeUpDelay:
                return 500;
            default:
                return QProxyStyle::styleHint(hint, option, widget, data);
        }
    }

    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                           const QWidget* widget) const override {
        QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
        const int line = option ? option->fontMetrics.height() : 0;
        switch (type) {
            case CT_PushButton:
                return size.expandedTo(QSize(0, line + 10));
            case CT_LineEdit:
            case CT_ComboBox:
                return {size.width(), std::max(size.height(), line + 9)};
            case CT_HeaderSection:
                return size + QSize(6, 4);
            case CT_ItemViewItem:
                return (size + QSize(0, 2)).expandedTo({0, line + 6});
            case CT_TabBarTab:
                return size + QSize(4, 4);
            case CT_MenuItem:
                return size + QSize(0, 2);
            default:
                return size;
        }
    }

    QRect subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const override {
        const QRect rect = QProxyStyle::subElementRect(element, option, widget);
        return element == SE_LineEditContents ? rect.adjusted(2, 0, -2, 0) : rect;
    }

    QIcon standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const override {
        if (icon == SP_ToolBarHorizontalExtensionButton) return GetIcon(Img::MoreToTheRight);
        if (icon == SP_ToolBarVerticalExtensionButton) return GetIcon(Img::MoreBelow);
        if (icon == SP_TitleBarNormalButton) return GetIcon(Img::FloatPane);
        if (icon == SP_TitleBarCloseButton || icon == SP_LineEditClearButton) return GetIcon(Img::Close);
        if (icon == SP_MessageBoxInformation) return GetIcon(Img::Information);
        if (icon == SP_MessageBoxQuestion) return GetIcon(Img::Question);
        if (icon == SP_MessageBoxWarning || icon == SP_MessageBoxCritical) return GetIcon(Img::Warning);
        return QProxyStyle::standardIcon(icon, option, widget);
    }

    QPixmap generatedIconPixmap(QIcon::Mode mode, const QPixmap& pixmap, const QStyleOption* option) const override {
        if (mode == QIcon::Disabled) return Faded(pixmap);
        // A selected row does not tint its picture.
        return mode == QIcon::Selected ? pixmap : QProxyStyle::generatedIconPixmap(mode, pixmap, option);
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        const bool enabled = option->state & State_Enabled, focus = option->state & State_HasFocus;
        const bool hover = enabled && (option->state & State_MouseOver),
                   down = option->state & (State_Sunken | State_On);
        switch (element) {
            case PE_PanelLineEdit: {
                const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
                const bool locked = !enabled || (option->state & State_ReadOnly);
                const QColor color = locked ? ReadOnly(option->palette) : option->palette.base().color();
                if (frame && frame->lineWidth == 0) return painter->fillRect(option->rect, color);
                return Box(painter, option->rect, color, focus ? g_colors->Accent : g_colors->Border);
            }
            case PE_FrameLineEdit:
                // Under an editable combo box, which clips it.
                return Box(painter, option->rect, enabled ? option->palette.base().color() : ReadOnly(option->palette),
                           focus ? g_colors->Accent : g_colors->Border);
            case PE_Frame:
                if (const auto* memo = qobject_cast<const QPlainTextEdit*>(widget)) {
                    const QWidget& inside = *memo->viewport();
                    return Box(painter, option->rect, inside.palette().color(inside.backgroundRole()),
                               focus ? g_colors->Accent : g_colors->Border);
                }
                // The rows of a list fill its corners, so these are not round. A list that lies over the form belongs
                // to the field with the caret, and has its colour.
                return Box(painter, option->rect, Qt::transparent,
                           focus || (widget && widget->isWindow()) ? g_colors->Accent : g_colors->Border, 0);
            case PE_FrameGroupBox:
                return Box(painter, option->rect, Qt::transparent, focus ? g_colors->Accent : g_colors->Border);
            case PE_FrameFocusRect:
                // Buttons and edits show the focus by their border.
                if (qstyleoption_cast<const QStyleOptionFocusRect*>(option) && widget &&
                    widget->inherits("QAbstractItemView"))
                    return;
                return Box(painter, option->rect, Qt::transparent, g_colors->Accent.lighter(150));
            case PE_PanelButtonCommand: {
                const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
                const bool main = enabled && button && (button->features & QStyleOptionButton::DefaultButton);
                if (button && (button->features & QStyleOptionButton::Flat) && !hover && !down) return;
                QColor face = main ? g_colors->Accent : enabled ? option->palette.button().color() : g_colors->Window;
                if (down)
                    face = !main               ? g_colors->Pressed
                           : g_colors == &Dark ? g_colors->Accent.lighter(120)
                                               : g_colors->Accent.darker(115);
                else if (hover)
                    face = main ? g_colors->Accent.lighter(110) : g_colors->Hover;
                return Box(painter, option->rect, face, main || focus ? g_colors->Accent : g_colors->Border);
            }
            case PE_PanelButtonTool:
                if (down)
                    Box(painter, option->rect, g_colors->Pressed,
                        g_colors == &Dark ? g_colors->Accent : g_colors->Accent.lighter(160));
                else if (hover)
                    Box(painter, option->rect, g_colors->Hover, g_colors->Hover);
                else if (!(option->state & State_AutoRaise))
                    Box(painter, option->rect, enabled ? g_colors->Row : g_colors->Window, g_colors->Border);
                return;
            case PE_IndicatorCheckBox: {
                const bool on = option->state & (State_On | State_NoChange);
                Box(painter, option->rect,
                    !enabled ? g_colors->Window
                    : on     ? g_colors->Accent
                             : g_colors->Row,
                    on && enabled    ? g_colors->Accent
                    : hover || focus ? g_colors->Accent
                                     : g_colors->FadedInk,
                    3);
                const QPointF middle = QRectF(option->rect).center();
                painter->save();
                painter->setRenderHint(QPainter::Antialiasing);
                painter->setPen(
                    QPen(enabled ? QColor(Qt::white) : g_colors->Ink, 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
                const QPointF tick[] = {middle + QPointF(-3.5, 0), middle + QPointF(-1, 2.7),
                                        middle + QPointF(3.5, -2.7)};
                if (option->state & State_On) painter->drawPolyline(tick, 3);
                if (option->state & State_NoChange) painter->drawLine(middle + QPointF(-3, 0), middle + QPointF(3, 0));
                painter->restore();
                return;
            }
            case PE_IndicatorRadioButton: {
                const bool on = option->state & State_On;
                painter->save();
                painter->setRenderHint(QPainter::Antialiasing);
                painter->setPen(QPen(on || hover || focus ? g_colors->Accent : g_colors->FadedInk, 1));
                painter->setBrush(enabled ? g_colors->Row : g_colors->Window);
                const QRectF circle = QRectF(option->rect).adjusted(0.5, 0.5, -0.5, -0.5);
                painter->drawEllipse(circle);
                painter->setPen(Qt::NoPen);
                painter->setBrush(enabled ? g_colors->Accent : g_colors->Ink);
                if (on) painter->drawEllipse(circle.adjusted(3.5, 3.5, -3.5, -3.5));
                painter->restore();
                return;
            }
            case PE_IndicatorTabClose:
                if (hover) Box(painter, option->rect, g_colors->Pressed, g_colors->Pressed);
                return GetIcon(Img::Close).paint(painter, alignedRect({}, Qt::AlignCenter, {16, 16}, option->rect));
            case PE_FrameTabWidget:
                return Box(painter, option->rect.adjusted(0, -1, 0, 0), option->palette.window().color(),
                           g_colors->Border, 0);
            case PE_IndicatorToolBarHandle: {
                // The base style's dots can't be seen on these colours.
                const QPoint step = option->state & State_Horizontal ? QPoint(0, 4) : QPoint(4, 0);
                for (int i = -2; i <= 2; ++i)
                    painter->fillRect(QRect(option->rect.center() + i * step, QSize(2, 2)), g_colors->FadedInk);
                return;
            }
            case PE_PanelScrollAreaCorner:
            case PE_FrameTabBarBase:
                return;
            case PE_PanelMenu:
            case PE_FrameMenu:
            case PE_PanelTipLabel:
                return Box(painter, option->rect, option->palette.toolTipBase().color(), g_colors->Border, 0);
            case PE_PanelStatusBar:
            case PE_FrameStatusBarItem:
                return;
            default:
                return QProxyStyle::drawPrimitive(element, option, painter, widget);
        }
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        switch (element) {
            case CE_PushButtonLabel:
                if (const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
                    button && (button->features & QStyleOptionButton::DefaultButton) &&
                    (button->state & State_Enabled)) {
                    QStyleOptionButton light = *button;
                    light.palette.setColor(QPalette::ButtonText, g_colors->Row);
                    return QProxyStyle::drawControl(element, &light, painter, widget);
                }
                break;
            case CE_TabBarTabShape: {
                const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
                const bool upright = tab->shape == QTabBar::RoundedNorth || tab->shape == QTabBar::RoundedSouth;
                const bool chosen = option->state & State_Selected;
                if (chosen)
                    painter->fillRect(option->rect, option->palette.base());
                else if (option->state & State_MouseOver)
                    painter->fillRect(option->rect, g_colors->Hover);
                QRect line = option->rect;
                if (tab->shape == QTabBar::RoundedNorth)
                    line.setTop(line.bottom() - 1);
                else if (tab->shape == QTabBar::RoundedSouth)
                    line.setHeight(2);
                else if (tab->shape == QTabBar::RoundedWest)
                    line.setLeft(line.right() - 1);
                else
                    line.setWidth(2);
                if (chosen)
                    painter->fillRect(upright ? line.adjusted(1, 0, -1, 0) : line.adjusted(0, 1, 0, -1),
                                      g_colors->Accent);
                return;
            }
            case CE_TabBarTabLabel:
                // The base style's own mark of the focus can hardly be seen.
                if (const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
                    tab && (tab->state & State_HasFocus)) {
                    Box(painter, tab->rect.adjusted(2, 2, -2, -3), Qt::transparent, g_colors->Accent);
                    QStyleOptionTab plain = *tab;
                    plain.state &= ~State_HasFocus;
                    return QProxyStyle::drawControl(element, &plain, painter, widget);
                }
                break;
            case CE_HeaderSection:
                painter->fillRect(option->rect, option->state & State_MouseOver ? g_colors->Hover : g_colors->Window);
                painter->setPen(g_colors->Border);
                painter->drawLine(option->rect.bottomLeft(), option->rect.bottomRight());
                painter->drawLine(option->rect.topRight() + QPoint(0, 4), option->rect.bottomRight() - QPoint(0, 4));
                return;
            case CE_HeaderLabel:
                // A list's titles stand flush with the cells below them.
                if (const auto* header = qstyleoption_cast<const QStyleOptionHeader*>(option);
                    header && widget && qobject_cast<const CTreeEntryListctrl*>(widget->parent())) {
                    QStyleOptionHeader padded = *header;
                    padded.rect.adjust(CTreeEntryListctrl::Padding + 1, 0, -CTreeEntryListctrl::Padding - 1, 0);
                    return QProxyStyle::drawControl(element, &padded, painter, widget);
                }
                break;
            case CE_HeaderEmptyArea:
                painter->fillRect(option->rect, g_colors->Window);
                painter->setPen(g_colors->Border);
                painter->drawLine(option->rect.bottomLeft(), option->rect.bottomRight());
                return;
            case CE_Splitter:
            case CE_ToolBar:
                return;
            case CE_ProgressBarGroove:
                return Box(painter, option->rect, g_colors->Row, g_colors->Border, 4);
            case CE_ProgressBarContents: {
                const auto* bar = qstyleoption_cast<const QStyleOptionProgressBar*>(option);
                const double range = double(bar->maximum) - bar->minimum;
                if (range <= 0) return QProxyStyle::drawControl(element, option, painter, widget);
                QRect done = option->rect.adjusted(2, 2, -2, -2);
                done.setWidth(qRound(done.width() * (bar->progress - bar->minimum) / range));
                if (done.width() > 0) Box(painter, done, g_colors->Accent, g_colors->Accent, 2);
                return;
            }
            case CE_DockWidgetTitle: {
                const auto* dock = qstyleoption_cast<const QStyleOptionDockWidget*>(option);
                painter->fillRect(option->rect, g_colors->Window.darker(104));
                QRect text = subElementRect(SE_DockWidgetTitleBarText, option, widget).adjusted(4, 0, 0, 0);
                if (widget) {
                    const QRect picture(text.left(), text.center().y() - 7, 16, 16);
                    widget->windowIcon().paint(painter, picture);
                    text.setLeft(picture.right() + 6);
                }
                painter->setPen(g_colors->Ink);
                painter->drawText(text, Qt::AlignVCenter | Qt::AlignLeft | Qt::TextSingleLine,
                                  option->fontMetrics.elidedText(dock->title, Qt::ElideRight, text.width()));
                return;
            }
            default:
                break;
        }
        QProxyStyle::drawControl(element, option, painter, widget);
    }

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        if (control == CC_ScrollBar) {
            painter->fillRect(option->rect, option->palette.brush(GetScrolledRole(widget)));
            QRect slider = subControlRect(CC_ScrollBar, option, SC_ScrollBarSlider, widget).adjusted(3, 3, -3, -3);
            const bool active = option->activeSubControls & SC_ScrollBarSlider;
            const QColor color = active ? g_colors->Border.darker(135) : g_colors->Border;
            return Box(painter, slider, color, color, 3);
        }
        if (control == CC_ComboBox) {
            const auto* combo = qstyleoption_cast<const QStyleOptionComboBox*>(option);
            const bool enabled = option->state & State_Enabled, focus = option->state & State_HasFocus;
            const bool hover = enabled && !combo->editable && (option->state & State_MouseOver);
            Box(painter, option->rect,
                !enabled ? ReadOnly(option->palette)
                : hover  ? g_colors->Hover
                         : option->palette.base().color(),
                focus ? g_colors->Accent : g_colors->Border);
            const QPointF tip = QRectF(subControlRect(control, option, SC_ComboBoxArrow, widget)).center();
            painter->save();
            painter->setRenderHint(QPainter::Antialiasing);
            painter->setPen(
                QPen(enabled ? g_colors->Ink : g_colors->FadedInk, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
            const QPointF arrow[] = {tip + QPointF(-3.5, -1.5), tip + QPointF(0, 2), tip + QPointF(3.5, -1.5)};
            painter->drawPolyline(arrow, 3);
            painter->restore();
            return;
        }
        QProxyStyle::drawComplexControl(control, option, painter, widget);
    }

    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                         const QWidget* widget) const override {
        // A group's title stands inside its frame, clear of the line.
        if (control == CC_GroupBox && part == SC_GroupBoxLabel)
            return QProxyStyle::subControlRect(control, option, part, widget).translated(8, 4);
        // The scroll bars have no arrows.
        const auto* bar = control == CC_ScrollBar ? qstyleoption_cast<const QStyleOptionSlider*>(option) : nullptr;
        if (!bar) return QProxyStyle::subControlRect(control, option, part, widget);
        const bool across = bar->orientation == Qt::Horizontal;
        const int length = across ? bar->rect.width() : bar->rect.height();
        const qint64 range = qint64(bar->maximum) - bar->minimum;
        const int slider = range > 0 ? std::clamp(int(qint64(length) * bar->pageStep / (range + bar->pageStep)),
                                                  std::min(length, 32), length)
                                     : length;
        const int start =
            sliderPositionFromValue(bar->minimum, bar->maximum, bar->sliderPosition, length - slider, bar->upsideDown);
        const auto piece = [&](int from, int to) {
            return across ? QRect(bar->rect.left() + from, bar->rect.top(), to - from, bar->rect.height())
                          : QRect(bar->rect.left(), bar->rect.top() + from, bar->rect.width(), to - from);
        };
        switch (part) {
            case SC_ScrollBarSlider:
                return piece(start, start + slider);
            case SC_ScrollBarSubPage:
                return piece(0, start);
            case SC_ScrollBarAddPage:
                return piece(start + slider, length);
            case SC_ScrollBarGroove:
                return bar->rect;
            default:
                return {};
        }
    }

private:
    static void Box(QPainter* painter, const QRect& rect, const QColor& fill, const QColor& border, double radius = 4) {
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(border);
        painter->setBrush(fill.alpha() ? QBrush(fill) : QBrush());
        painter->drawRoundedRect(QRectF(rect).adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
        painter->restore();
    }
    // A scroll bar has the background of what it moves.
    static QPalette::ColorRole GetScrolledRole(const QWidget* bar) {
        const QWidget* holder = bar ? bar->parentWidget() : nullptr;
        const auto* area = holder ? qobject_cast<const QAbstractScrollArea*>(holder->parentWidget()) : nullptr;
        return area ? area->viewport()->backgroundRole() : QPalette::Base;
    }
    // A disabled picture is grey and mostly transparent: that also shows on one that was black or grey before.
    static QPixmap Faded(const QPixmap& pixmap) {
        QImage image = pixmap.toImage().convertToFormat(QImage::Format_ARGB32);
        for (int y = 0; y < image.height(); ++y) {
            for (int x = 0; x < image.width(); ++x) {
                const QRgb dot = image.pixel(x, y);
                const int grey = qGray(dot);
                image.setPixel(x, y, qRgba(grey, grey, grey, qAlpha(dot) * 35 / 100));
            }
        }
        return QPixmap::fromImage(image);
    }
    // The background of a locked field. A colour of the widget's own stays.
    static QColor ReadOnly(const QPalette& palette) {
        const QColor base = palette.base().color();
        return base == g_colors->Row ? g_colors->Window : base;
    }
};

}  // namespace

const LookColors& GetColors() { return *g_colors; }

void ApplyLook(Look look) {
    const bool light = look == Look::Light;
    const LookColors& before = *g_colors;
    const LookColors& colors = *(g_colors = light ? &Light : &Dark);

    QPalette palette(colors.Row, colors.Window);
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::ToolTipText}) {
        palette.setColor(role, colors.Ink);
        palette.setColor(QPalette::Disabled, role, colors.FadedInk);
    }
    palette.setColor(QPalette::Base, colors.Row);
    palette.setColor(QPalette::AlternateBase, colors.OtherRow);
    palette.setColor(QPalette::ToolTipBase, colors.Row);
    palette.setColor(QPalette::PlaceholderText, colors.FadedInk);
    palette.setColor(QPalette::Link, colors.Accent);
    palette.setColor(QPalette::Highlight, colors.Selected);
    palette.setColor(QPalette::Inactive, QPalette::Highlight, colors.Pressed);
    palette.setColor(QPalette::HighlightedText, colors.Ink);
    QApplication::setStyle(new Style);
    QApplication::setPalette(palette);
    // The text of locked fields is not faded: it is there to be read. Their background shows that they are locked.
    for (const auto role : {QPalette::Text, QPalette::ButtonText})
        palette.setColor(QPalette::Disabled, role, colors.Ink);
    for (const char* field : {"QLineEdit", "QComboBox", "QCheckBox", "QRadioButton"})
        QApplication::setPalette(palette, field);
    // A background that was taken from the look before would not go with the new text colour.
    for (QWidget* widget : QApplication::allWidgets()) {
        if (!widget->testAttribute(Qt::WA_SetPalette) || !widget->autoFillBackground()) continue;
        for (const auto color : {&LookColors::Accent, &LookColors::Note, &LookColors::Row, &LookColors::Hover})
            if (widget->palette().window().color() == before.*color) SetBkColor(*widget, colors.*color);
    }

    // Without a desktop, Qt does not look for icons here.
    const QString icons = QStringLiteral("/usr/share/icons");
    if (!QIcon::themeSearchPaths().contains(icons)) QIcon::setThemeSearchPaths(QIcon::themeSearchPaths() << icons);
    QIcon::setThemeName(light ? QStringLiteral("breeze") : QStringLiteral("breeze-dark"));
}

void SetBkColor(QWidget& widget, const QColor& color) {
    QPalette palette = widget.palette();
    palette.setColor(QPalette::Base, color);
    palette.setColor(QPalette::Window, color);
    widget.setPalette(palette);
    widget.setAutoFillBackground(true);
}

QFont GetFont(int lineHeight, bool fixed) {
    QFont font = fixed ? QFontDatabase::systemFont(QFontDatabase::FixedFont) : QApplication::font();
    if (lineHeight > 0) {
        // Keeps the letters readable and within the screen, whatever height is asked for.
        constexpr int SmallestLetters = 6, LargestLetters = 100;
        font.setPixelSize(std::clamp(lineHeight, SmallestLetters, LargestLetters));
        while (font.pixelSize() > SmallestLetters && qRound(QFontMetricsF(font).height()) > lineHeight)
            font.setPixelSize(font.pixelSize() - 1);
    } else if (fixed) {
        font.setPointSizeF(QApplication::font().pointSizeF());
    }
    return font;
}
