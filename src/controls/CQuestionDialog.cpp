#include "controls/CQuestionDialog.h"

#include <QAbstractButton>

#include "controls/Exchange.h"
#include "controls/QtText.h"
#include "platform/Exceptions.h"
#include "platform/Try.h"

CQuestionDialog::CQuestionDialog(DialogId dialog, const TypeTable& table, void* question)
    : CDialogEx({}), m_table(table), m_question(question), m_sheet(new ControlSheet(dialog)) {
    setWindowTitle(ToQt(m_sheet->GetTitle()));
    // The sheet is as high as the question needs, whatever its width.
    m_sheet->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    GetContents().addWidget(m_sheet);
}

void CQuestionDialog::ShowOnlyWith(int box, const std::vector<int>& controls) {
    m_sheet->ShowOnlyWith(box, controls);
    auto fit = [this] {
        // The layouts remember the height from before the box was clicked.
        m_sheet->updateGeometry();
        layout()->activate();
        resize(width(), GetPreferredSize().height());
    };
    connect(m_sheet->Get<QAbstractButton>(box), &QAbstractButton::toggled, this, fit);
    fit();
}

const Field* CQuestionDialog::GetField(const ControlSpec& spec) const {
    if (spec.Field.empty()) return nullptr;
    auto field = m_table.FindFileName(spec.Field);
    if (!field) throw std::logic_error(m_table.GetClassName() + " has no field " + spec.Field);
    return field;
}

void CQuestionDialog::InitValues() {
    for (auto& spec : m_sheet->GetSpecs())
        if (auto field = GetField(spec)) m_sheet->SetText(spec.Id, ShowField(*field, m_question));
}

void CQuestionDialog::accept() {
    const bool valid = Try([this] {
        if (!IsInputValid()) throw CUserException();
        for (auto& spec : m_sheet->GetSpecs()) m_sheet->CheckValue(spec.Id);
    });
    if (!valid) return;
    for (auto& spec : m_sheet->GetSpecs())
        if (auto field = GetField(spec))
            if (auto value = m_sheet->GetValue(spec.Id)) TakeField(*field, m_question, *value);
    QDialog::accept();
}
