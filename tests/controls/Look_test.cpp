#include "controls/Look.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// The contrast of two colours, as the guidelines for readable pages define it.
double GetContrast(const QColor& a, const QColor& b) {
    const auto getLight = [](const QColor& color) {
        const auto part = [](double c) { return c <= 0.03928 ? c / 12.92 : std::pow((c + 0.055) / 1.055, 2.4); };
        return 0.2126 * part(color.redF()) + 0.7152 * part(color.greenF()) + 0.0722 * part(color.blueF()) + 0.05;
    };
    const auto [dark, light] = std::minmax({getLight(a), getLight(b)});
    return light / dark;
}

TEST(Look, TextCanBeRead) {
    using Colors = LookColors;
    constexpr std::pair<QColor Colors::*, QColor Colors::*> pairs[] = {
        {&Colors::Ink, &Colors::Window},      {&Colors::Ink, &Colors::Selected},      {&Colors::Ink, &Colors::Pressed},
        {&Colors::Ink, &Colors::Note},        {&Colors::Ink, &Colors::LightGreen},    {&Colors::FadedInk, &Colors::Row},
        {&Colors::FadedInk, &Colors::Window}, {&Colors::FadedInk, &Colors::OtherRow}, {&Colors::Row, &Colors::Accent},
    };
    for (const Look look : {Look::Dark, Look::Light}) {
        ApplyLook(look);
        for (const auto& [text, background] : pairs)
            EXPECT_GE(GetContrast(GetColors().*text, GetColors().*background), 4.5)
                << (GetColors().*text).name().toStdString() << " on " << (GetColors().*background).name().toStdString();
    }
}

}  // namespace
