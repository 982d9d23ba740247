// A report's pages as they will be printed, one below the other. Only those in sight are drawn.
#pragma once

#include <QDialog>
#include <QPageLayout>
#include <memory>

#include "platform/CString.h"
#include "util/Jobs.h"

class CBericht;

class PrintPreview : public QDialog {
public:
    PrintPreview(const CString& title, std::shared_ptr<CBericht> bericht, const QPageLayout& layout, QWidget* parent);

private:
    // Deferred jobs wait, so that the books stay as they are shown.
    CJobList::Hold m_hold{g_Jobs};
};
