// How a report runs its page script.
#include "expr/CBerichtScript.h"
#include "output/CBericht.h"
#include "output/CIScriptvar.h"
#include "platform/Clock.h"
#include "platform/Exceptions.h"
#include "platform/Resources.h"
#include "resources/strings/page_script.h"
#include "tree/Panes.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Paths.h"
#include "util/Strings.h"

namespace {

std::unique_ptr<CBerichtScript> LoadScript(const CString& path, const CIScriptvar& settings) {
    CBerichtScan scanner;
    scanner.LoadFile(path);
    auto script = scanner.ParseScript();
    if (!script)
        throw CException(FormatStr(LoadStr(Str::PageScriptFaulty),
                                   {settings.GetFileName(), scanner.GetErrorText(), IntStr(scanner.GetErrorLine()),
                                    IntStr(scanner.GetErrorColumn())}));
    script->SourceText = scanner;
    script->FilePath = path;
    script->Folder = settings.GetFolder();
    return script;
}

struct IntoScript {
    void Length(const char* name, int length) const { Script.SetScaledNumberVariable(name, length); }
    void FontSize(const char* name, double points) const { Script.SetNumberVariable(name, points); }
    void Text(const char* name, const CString& text) const { Script.SetStringVariable(name, text); }
    CBerichtScript& Script;
};

struct OutOfScript {
    void Length(const char* name, int& length) const {
        Script.GetScaledIntVariable(name, length);
        length = std::clamp(length, -CBerichtScript::MaxLength, CBerichtScript::MaxLength);
    }
    void FontSize(const char* name, double& points) const {
        Script.GetNumberVariable(name, points);
        points = points > 0 ? std::min<double>(points, CBerichtScript::MaxFontSize) : 0;
    }
    void FontSize(const char* name, int& points) const {
        Script.GetIntVariable(name, points);
        points = std::clamp(points, 0, CBerichtScript::MaxFontSize);
    }
    void Text(const char* name, CString& text) const { Script.GetStringVariable(name, text); }
    const CBerichtScript& Script;
};

}  // namespace

bool CBericht::RunScriptFile(CDC& dc) {
    if (!Scriptvar || Scriptvar->GetFileName().IsEmpty()) return false;
    const CString path = BuildFilename(GetProgramDirectory(), Scriptvar->GetFileName());
    if (!FileExists(path)) return false;

    const auto exchangeLayout = [this](const auto& way) {
        way.Length("BorderLeft", BorderLeft);
        way.Length("BorderTop", BorderTop);
        way.Length("BorderRight", BorderRight);
        way.Length("SpaceBeneathHeader", SpaceBeneathHeader);
        way.Length("SpaceAboveFooter", SpaceAboveFooter);
        way.Text("FooterLeft", FooterLeft);
        way.Text("FooterRight", FooterRight);
        way.Length("BorderBottom", BorderBottom);
        way.Length("MaxX", MaxX);
        way.Length("MaxY", MaxY);
        way.FontSize("FontSize", FontSize);
        way.FontSize("FontSizeHeader", FontSizeHeader);
        way.FontSize("FontSizeHeader2", FontSizeHeader2);
        way.FontSize("FontSizeSmall", FontSizeSmall);
        way.Length("HeightFooter", HeightFooter);
        way.FontSize("FontSizeHeaderFooter", FontSizeHeaderFooter);
    };
    // Shows an error only once: each page meets the same fault again, in the preview whenever it is painted.
    const auto tellingFailure = [this](const auto& work) {
        try {
            work();
        } catch (const CException& failure) {
            if (std::exchange(m_scriptError, failure.GetErrorMessage()) != failure.GetErrorMessage())
                Panes::Current().ShowError(m_scriptError);
        }
    };
    const bool beforeLayout = m_currentPage == 0;
    if (beforeLayout) m_scriptError.clear();

    std::unique_ptr<CBerichtScript> script;
    tellingFailure([&] { script = LoadScript(path, *Scriptvar); });
    if (script) {
        const COleDateTime now = GetCurrentTime();
        script->SetNumberVariable("CurrentPage", m_currentPage);
        script->SetNumberVariable("MaxPage", GetMaxPage());
        for (const CString prefix : {"Print", ""}) {
            script->SetStringVariable(prefix + "Date", DateStr(now));
            script->SetStringVariable(prefix + "Time", TimeStr(now).Left(5));
        }
        exchangeLayout(IntoScript{*script});
        Scriptvar->OnBeforeRun(*script);
        tellingFailure([&] { beforeLayout ? script->RunWithoutDrawing() : script->Run(dc); });
        exchangeLayout(OutOfScript{*script});
        Scriptvar->OnAfterRun(*script);
    }
    Y = GetContentTop();
    return true;
}
