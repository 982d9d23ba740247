#include "controls/CDialogEx.h"

#include "controls/DesktopUser.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "util/Jobs.h"

CDialogEx::CDialogEx(const CString& title, QWidget* parent)
    : QDialog(parent ? parent : GetDialogParent()),
      m_contents(new QVBoxLayout),
      m_buttons(new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel)) {
    setWindowTitle(ToQt(title));
    auto* layout = new QVBoxLayout(this);
    layout->setSpacing(FormMargin);
    layout->addLayout(m_contents);
    layout->addWidget(m_buttons);
    connect(m_buttons, &QDialogButtonBox::accepted, this, &CDialogEx::accept);
    connect(m_buttons, &QDialogButtonBox::rejected, this, &CDialogEx::reject);
}

void CDialogEx::accept() {
    if (IsInputValid()) QDialog::accept();
}

QSize CDialogEx::GetPreferredSize() const {
    const QSize least = layout()->totalMinimumSize(), most = layout()->totalMaximumSize();
    return ((least + most) / 2).boundedTo({500, 600}).expandedTo(least);
}

CDialogEx::Result CDialogEx::DoModal() {
    InitValues();
    // The Tab key follows the order in which widgets were added, and the contents came after the buttons.
    m_buttons->setParent(nullptr);
    layout()->addWidget(m_buttons);
    resize(GetPreferredSize());
    const CJobList::Hold hold(g_Jobs);
    return exec() == Accepted ? Ok : Cancel;
}
