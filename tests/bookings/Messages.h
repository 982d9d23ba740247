// Takes the place of the panes, and keeps the messages, the errors and the filter's text.
#pragma once

#include <ranges>

#include "tree/Panes.h"

class Messages : public Panes {
public:
    Messages() { Install(this); }
    ~Messages() override { Install(nullptr); }
    void AddMeldung(const CString& code, const CString& text, CTreeEntry* entry) override {
        Rows.push_back({code, text, entry});
    }
    void RemoveMeldung(const CString& code, CTreeEntry* entry) override {
        std::erase_if(Rows, [&](auto& row) { return row.Code == code && row.Entry == entry; });
    }
    bool AreMeldungenShown() const override { return Shown; }
    bool IsViewerInSight() const override { return ViewerInSight; }
    void ShowError(const CString& text) override { Errors.push_back(text); }
    void SetFilterText(const CString& text) override { Filter = text; }
    void Refresh() override {}

    // The codes as the pane lists the messages, the newest first.
    CString GetCodes() const {
        CString codes;
        for (auto& row : std::views::reverse(Rows)) codes += row.Code + " ";
        return codes.Trimmed();
    }
    struct Row {
        CString Code, Text;
        CTreeEntry* Entry;
    };
    std::vector<Row> Rows;
    std::vector<CString> Errors;
    CString Filter;
    bool Shown = true, ViewerInSight = true;
};
