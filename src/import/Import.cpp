#include "import/Import.h"

#include "import/CImport_aus_Textdatei.h"
#include "import/Zeilenwerte.h"
#include "platform/Try.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "resources/strings/import.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Session.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/LargePages.h"
#include "util/Numbers.h"
#include "util/Paths.h"
#include "util/Programs.h"
#include "util/Strings.h"

namespace {

using Definition = CImport_aus_Textdatei;

// So many of the rows that were not taken are named.
constexpr int NamedRows = 10;
// The number of a column that is missing: it lies behind the end of every row.
constexpr int Nowhere = std::numeric_limits<int>::max();

class Importlauf {
public:
    enum Start { FromMenu, AtOpening };
    Importlauf(Definition& definition, Start start)
        : m_definition(definition), m_document(*definition.GetDocument()), m_start(start) {}

    void Run() {
        const CJobList::Hold hold(g_Jobs);
        m_report.Datei = m_definition.GetOutsideAction().File;
        if (Prepare()) {
            ReadFile();
            PrepareDeletion();
        }
        ShowReport();
    }

private:
    // True when the file is open.
    bool Prepare() {
        m_target = Ask<CImport_Begin>(m_definition).Ziel;
        if (!m_target) return false;
        if (const CString refusal = m_target->GetRefusal(); !refusal.empty())
            return m_start == FromMenu && Stop(refusal);
        // A form that refuses has said why, but not that an import was waiting.
        if (!m_document.CommitViews()) return m_start == AtOpening && Stop(LoadStr(Str::ImportInputRefused));

        auto& permissions = m_document.GetPermissions();
        if (m_start == FromMenu) permissions.Grant(m_definition.GetOutsideAction());
        if (!permissions.Ask(m_definition.GetOutsideAction())) return false;
        if (m_definition.Programm_vor_Import_starten && !StartProgram()) return false;

        const auto info = Ask<CDateiInfo>(m_definition);
        if (GetPathType(info.Dateiname) <= PathMissing)
            return m_start == FromMenu && Stop(LoadStr(Str::ImportFileMissing));
        // An entry and its postings take many times the room of their row.
        const auto path = ToRealPath(m_definition.Dateiname);
        std::error_code error;
        if (const auto size = std::filesystem::file_size(path, error); !error) {
            PrepareHeap(size * 30);
            if (m_definition.Datei_nach_Import_loschen) m_read = FileVersion(path);
        }
        return m_file.Open(info) || Stop(LoadStr(Str::ImportFileUnreadable));
    }

    // Without the program, the file would be that of last time.
    bool StartProgram() {
        const ProgramStart program =
            RunCommand(m_definition.Programm, m_definition.Warten_nach_Programmausfuhrung, GetTitle());
        if (!program.Started) return Stop(FormatStr(LoadStr(Str::ImportProgramNotStarted), m_definition.Programm));
        return !program.Cancelled;
    }

    void ReadFile() {
        const ScopedValue importing(g_Session.g_bImport, true);
        {
            const BulkChange bulk(m_document);
            Importzeile row;
            auto result = m_file.Read(row);
            const auto copy = m_definition.CloneForPaste();
            copy->SetDocumentPointer(&m_document, m_definition.GetParent());
            auto& definition = static_cast<Definition&>(*copy);
            if (result == Importdatei::Row && !HasColumns(definition, row)) return;
            if (m_definition.Textdatei_enthalt_eine_Kopfzeile && result != Importdatei::QuoteNotClosed) {
                if (result == Importdatei::Row && !FollowColumns(definition, row)) return;
                result = m_file.Read(row);
            }
            Zeilenwerte values(definition, *m_target);
            if (result == Importdatei::Row) values.LearnDates(row, m_file), values.LearnAmounts(row, m_file);
            ReadRows(values, row, result);
            m_target->Finish(m_definition.Oben_einfugen, values, m_report);
        }
        m_summary = m_target->GetMeldung(m_start == FromMenu);
        m_document.UpdateAllViews({.What = Hint::Mark, .Entry = &m_definition});
    }

    // All columns that the import looks for in the file: the name that each had, and its number.
    using Columns = std::vector<std::pair<CString, int&>>;
    static Columns GetColumns(Definition& definition) {
        Columns columns;
        const auto add = [&](auto& entry) {
            if (entry.Spalte_in_Textdatei > 0)
                columns.emplace_back(entry.Spaltenname_in_Textdatei.Trimmed(), entry.Spalte_in_Textdatei);
        };
        for (auto& field : definition.Felder) {
            if (!field.HasSource()) continue;
            add(field);
            for (auto& extra : field.Zusatzspalten) add(extra);
            for (auto& entry : field.Importfelderganzungen)
                if (auto rule = dynamic_cast<Spaltenregel*>(&entry)) add(*rule);
        }
        return columns;
    }

    bool HasColumns(Definition& definition, const Importzeile& first) {
        const auto columns = GetColumns(definition);
        const bool needsMore = definition.Textdatei_enthalt_eine_Kopfzeile &&
                               std::ranges::any_of(columns, [](auto& column) { return column.second > 1; });
        if (first.size() == 1 && (needsMore || columns.empty()))
            return Stop(FormatStr(LoadStr(Str::ImportOneColumn), m_definition.Trennzeichen));
        return !columns.empty() || Stop(LoadStr(Str::ImportNoColumn));
    }

    // A column is found by its number. But where another column bears its name now, the bank or a spreadsheet has moved
    // or deleted columns since the import was set up, and they are found by their names. False when a column is missing
    // that the rows can't do without.
    bool FollowColumns(Definition& definition, const Importzeile& header) {
        const auto columns = GetColumns(definition);
        const int count = static_cast<int>(header.size());
        const auto isCalled = [&](int column, const CString& name) {
            return column <= count && header[column - 1].Trimmed() == name;
        };
        const bool moved = std::ranges::any_of(columns, [&](auto& column) {
            return !column.first.empty() && !isCalled(column.second, column.first) &&
                   std::ranges::find(header, column.first, &CString::Trimmed) != header.end();
        });
        CString missing;
        for (auto& [name, number] : columns) {
            if (!moved || name.empty() || isCalled(number, name)) continue;
            const auto found = std::ranges::find(header, name, &CString::Trimmed);
            number = found == header.end() ? Nowhere : static_cast<int>(found - header.begin()) + 1;
            if (number == Nowhere) missing = name;
        }
        const auto id = std::ranges::find(definition.Felder, "ID", &CImport_Feld::Importname);
        const bool hasId = id != definition.Felder.end() && id->HasSpalte();
        // Without the ID, each row would make a new entry.
        if (hasId && id->Spalte_in_Textdatei > count) return Stop(LoadStr(Str::ImportIdColumnMissing));
        // With IDs, most rows are entries that are there already, and keep what the file no longer has.
        if (!hasId && !missing.empty()) return Stop(FormatStr(LoadStr(Str::ImportColumnMissing), missing));
        if (moved) m_moved = LoadStr(Str::ImportColumnsMoved);
        return true;
    }

    void ReadRows(Zeilenwerte& values, Importzeile& row, Importdatei::Result result) {
        const auto progress = UserInterface::Current().ShowProgress(GetTitle());
        progress->SetRange(m_file.CountLines());
        progress->SetText(m_definition.Dateiname);
        auto stopAtLine = [&](StringId why) { Stop(FormatStr(LoadStr(why), IntStr(m_file.GetLine()))); };

        for (; result == Importdatei::Row; result = m_file.Read(row)) {
            if (progress->IsCancelled()) return stopAtLine(Str::ImportCancelled);
            try {
                values.Compute(row);
                auto entry = m_target->Kind.Create();
                values.WriteTo(*entry);
                m_target->Take(std::move(entry), values, row, m_file.GetLine(), m_report);
            } catch (const CException& why) {
                m_report.Ausgelassen.emplace(m_file.GetLine(), why.what());
            }
            progress->StepIt();
        }
        if (result == Importdatei::QuoteNotClosed) stopAtLine(Str::ImportQuoteNotClosed);
        if (result == Importdatei::Empty && m_file.HasMoreText()) stopAtLine(Str::ImportEmptyLine);
    }

    void PrepareDeletion() {
        const auto path = ToRealPath(m_definition.Dateiname);
        m_definition.Gelesen.erase(path);
        if (!m_read) return;
        if (HasFailed())
            m_kept = LoadStr(Str::ImportFileKept);
        else
            m_definition.Gelesen.emplace(path, *m_read);
    }

    bool HasFailed() const {
        return !m_report.Ausgelassen.empty() || !m_report.Geblieben.empty() || !m_report.Wirkungslos.empty() ||
               !m_stopped.empty();
    }

    void ShowReport() const {
        CString text;
        auto add = [&](const CString& paragraph) {
            if (!paragraph.empty()) text += text.empty() ? paragraph : "\n\n" + paragraph;
        };
        auto addLines = [&](StringId heading, const std::multimap<int, CString>& lines) {
            if (lines.empty()) return;
            CString named = FormatStr(LoadStr(heading), IntStr(static_cast<int>(lines.size())));
            for (int left = NamedRows; auto& [line, why] : lines) {
                if (left-- == 0) {
                    named += "\n...";
                    break;
                }
                named += "\n" + FormatStr(LoadStr(Str::ImportLine), {IntStr(line), why});
            }
            add(named);
        };
        add(m_summary);
        addLines(Str::ImportRowsLeftOut, m_report.Ausgelassen);
        addLines(Str::ImportRowsOfOthers, m_report.Geblieben);
        addLines(Str::ImportWithoutEffect, m_report.Wirkungslos);
        // A project that imports whenever it is opened would say so each time.
        if (m_report.Unverandert > 0 && (m_start == FromMenu || !text.empty()))
            add(FormatStr(LoadStr(Str::ImportPartsUnchanged), IntStr(m_report.Unverandert)));
        if (m_report.Ausserhalb > 0) add(FormatStr(LoadStr(Str::ImportOutsideRange), IntStr(m_report.Ausserhalb)));
        add(m_moved);
        add(m_stopped);
        add(m_kept);
        if (text.empty()) return;
        UserInterface::Current().ShowMessage(FormatStr(LoadStr(Str::ImportReport), m_report.Datei) + "\n\n" + text);
    }

    bool Stop(const CString& why) { return m_stopped = why, false; }
    CString GetTitle() const { return LoadStr(m_start == FromMenu ? Str::ImportProgress : Str::ImportWaiting); }

    Definition& m_definition;
    CTreeDocument& m_document;
    const Start m_start;
    std::unique_ptr<Importziel> m_target;
    Importdatei m_file;
    std::optional<FileVersion> m_read;  // of a file to delete
    Importbericht m_report;
    CString m_summary, m_moved, m_stopped, m_kept;
};

// Only collects the imports: a run changes the tree and asks questions. The walk stays out of groups that are not
// evaluated.
struct Cafter_Open_Project : CSpider {
    std::vector<WeakEntry<Definition>> Importe;
};

// clang-format off
const auto g_definition = Extend<Definition>()
    .command(Cmd::ImportRun, Import)
    .onSpider([](Definition& definition, Cafter_Open_Project& m) {
        if (definition.immer_beim_Offnen_des_Projektes_importieren) m.Importe.emplace_back(&definition);
        return false;
    });
// clang-format on

void ImportAtOpening(CTreeDocument& document) {
    Cafter_Open_Project opened;
    document.Spider(opened);
    for (auto& definition : opened.Importe)
        if (definition) Try([&] { Importlauf(*definition, Importlauf::AtOpening).Run(); });
}

}  // namespace

void Import(Definition& definition) {
    if (definition.GetDocument()) Importlauf(definition, Importlauf::FromMenu).Run();
}

void DeleteImportedFiles(CTreeDocument& document) {
    ForEach<Definition>(document.GetRootEntry(), [](Definition& definition) {
        for (auto& [path, version] : std::exchange(definition.Gelesen, {})) {
            if (!definition.Datei_nach_Import_loschen) continue;
            // Somebody may have written more into the file meanwhile.
            const bool isStill = version.IsStill(path);
            std::error_code error;
            if (isStill) std::filesystem::remove(path, error);
            if (!isStill || error)
                UserInterface::Current().ShowMessage(
                    FormatStr(LoadStr(Str::ImportReport), FromRealPath(path)) + "\n\n" +
                    LoadStr(isStill ? Str::ImportFileNotDeleted : Str::ImportFileKept));
        }
    });
}

void PostAutoImport(CTreeDocument& document) {
    g_Jobs.PostJob(
        "jbAutoImport", 2000, [&document] { ImportAtOpening(document); }, &document);
}
