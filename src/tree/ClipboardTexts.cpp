// What an entry offers to the clipboard: its record, and for other programs a description as rich and as plain text.
#include "platform/CArchive.h"
#include "tree/CTreeEntry.h"
#include "tree/EntryReference.h"
#include "tree/EntryType.h"
#include "tree/Paste.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Strings.h"

TextValue::TextValue(double number, int decimals) : Kind(FieldKind::Number), Text(DoubleStr(",", decimals, number)) {}
TextValue::TextValue(const COleDateTime& date) : Kind(FieldKind::Date), Text(DateStr(date)) {}

namespace {

TextValue GetValue(const Field& field, const void* object) {
    if (field.Compute) return field.Compute(object);
    switch (field.Kind) {
        case FieldKind::Text:
            return field.In<CString>(object);
        case FieldKind::Reference:
            return field.In<EntryReferenceBase>(object).GetText();
        case FieldKind::Flag:
            return field.In<bool>(object);
        case FieldKind::Int:
            return IntStr(field.In<int>(object));
        case FieldKind::Number:
            return {field.In<double>(object), field.Decimals};
        case FieldKind::Date:
            return field.In<COleDateTime>(object);
        case FieldKind::Values:
            break;
    }
    return CString();
}

class Description {
public:
    explicit Description(const CTreeEntry& entry) : m_entry(entry), m_type(entry.GetType()) {
        Rich = RtfStart;
        Rich += "\\b\\f0\\fs28 " + m_type.GetDisplayName() + "\\b0\\fs20\\par ";
        for (auto declared : m_type.GetOrder()) {
            if (declared.What == Declared::AList) {
                OpenGroup({});
                AddChildren(m_type.GetLists()[declared.Index]);
            } else {
                auto& line = m_type.GetLine(declared);
                OpenGroup(line.Group);
                if (line.InTexts && IsShown(line)) AddLine(line.Name, GetValue(line, &entry));
            }
        }
        OpenGroup({});
        Rich += "\\par}";
    }

    CString Rich, Plain;

private:
    void OpenGroup(const CString& heading) {
        if (heading == m_group) return;
        if (!m_group.empty()) Indent(false);
        m_group = heading;
        if (heading.empty()) return;
        Rich += heading + "\\par ";
        Indent(true);
    }
    void Indent(bool on) { Rich += on ? "\\pard\\li568\\tx3408 " : "\\pard\\li0 "; }

    // A line may depend on a flag that itself depends on another one.
    bool IsShown(const Field& line) const {
        if (line.OnlyWith.empty()) return true;
        auto flag = m_type.FindProperty(line.OnlyWith);
        return flag->In<bool>(&m_entry) && IsShown(*flag);
    }

    void AddLine(const CString& label, const TextValue& value) {
        Rich += "{\\b " + label + "}:\\tab " + RtfString(value.Text);
        if (value.Kind == FieldKind::Flag && value.Text == "ja") Rich += ' ';
        Rich += "\\par ";
        Plain += label + (value.Kind == FieldKind::Text ? ":\t" : ": ") + value.Text + "\r\n";
    }

    void AddChildren(const ChildListInfo& list) {
        if (!list.Stored || list.In(m_entry).GetAll().empty()) return;
        Rich += list.Name + "\\par ";
        Indent(true);
        for (auto& child : list.In(m_entry).GetAll()) Rich += RtfString(child->GetCaption()) + "\\par ";
        Indent(false);
    }

    const CTreeEntry& m_entry;
    const EntryType& m_type;
    CString m_group;
};

}  // namespace

std::optional<COleDataSource> CTreeEntry::CreateDataSource() const {
    COleDataSource source;
    CArchive archive;
    const_cast<CTreeEntry*>(this)->Serialize(archive);
    source.CacheData(GetType().GetClipboardFormat(), archive.TakeBytes());
    if (CString scope = PasteItem(*this).Scope; !scope.empty()) source.CacheData(COleDataObject::Scope, scope);
    if (auto shown = GetShownFromAbove(); !shown.empty()) source.CacheData(COleDataObject::ShownFromAbove, shown);
    if (GetType().InTexts) {
        Description description(*this);
        source.CacheData(COleDataObject::RichText, std::move(description.Rich));
        if (!description.Plain.empty()) source.CacheData(COleDataObject::PlainText, std::move(description.Plain));
    }
    return source;
}
