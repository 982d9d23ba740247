#include "vouchers/CTwain.h"

#include <pthread.h>
#include <sane/sane.h>

#include <atomic>
#include <cstring>
#include <future>
#include <set>

#include "platform/Exceptions.h"
#include "platform/Resources.h"
#include "platform/UserInterface.h"
#include "resources/strings/scanner.h"
#include "util/Numbers.h"
#include "util/Strings.h"

// Takes the place of the system's function. Scanner drivers end the thread that reads by cancelling it, and want that
// to happen at any instruction. Inside the loader it would leave a lock behind, and no thread could start from then on.
// So a thread is cancelled only where it waits.
extern "C" int pthread_setcanceltype(int, int* before) {
    if (before) *before = PTHREAD_CANCEL_DEFERRED;
    return 0;
}

namespace {

[[noreturn]] void Fail(const CString& reason) { throw CException(FormatStr(LoadStr(Str::ScannerFailed), reason)); }

void Check(SANE_Status status) {
    if (status != SANE_STATUS_GOOD) Fail(FromUtf8(sane_strstatus(status)));
}

// SANE stays in use for the rest of the program's life: only the scanner is closed after its use.
void InitTwain() {
    static const SANE_Status status = sane_init(nullptr, nullptr);
    Check(status);
}

// The work goes on to its end; Cancel can only ask it to hurry.
template <class Work>
auto WaitFor(
    Work work, Progress& progress, const CString& text, const std::function<void()>& cancel = [] {}) {
    progress.SetRange(0);
    auto result = std::async(std::launch::async, work);
    for (bool cancelled = false; result.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready;) {
        progress.SetText(text);
        if (progress.IsCancelled() && !std::exchange(cancelled, true)) cancel();
    }
    return result.get();
}

template <class Work>
auto Search(Work work) {
    const auto progress = UserInterface::Current().ShowProgress(LoadStr(Str::ScanTitle));
    return WaitFor([&] { return InitTwain(), work(); }, *progress, LoadStr(Str::SearchingScanners));
}

struct Option {
    Option(SANE_Handle handle, const char* name) {
        for (Number = 1; (Descriptor = sane_get_option_descriptor(handle, Number)); ++Number) {
            if (!Descriptor->name || std::strcmp(Descriptor->name, name) != 0) continue;
            const bool isNumber = Descriptor->type == SANE_TYPE_INT || Descriptor->type == SANE_TYPE_FIXED;
            const bool isSimple = isNumber ? Descriptor->size == sizeof(SANE_Word) : IsText();
            if (!isSimple || !SANE_OPTION_IS_ACTIVE(Descriptor->cap) || !SANE_OPTION_IS_SETTABLE(Descriptor->cap))
                Descriptor = nullptr;
            return;
        }
    }
    bool IsText() const { return Descriptor->type == SANE_TYPE_STRING; }
    int GetUnit() const { return Descriptor->type == SANE_TYPE_FIXED ? SANE_FIX(1) : 1; }
    // With room for a closing zero.
    std::vector<SANE_Word> MakeBuffer() const {
        return std::vector<SANE_Word>(Descriptor->size / sizeof(SANE_Word) + 2);
    }

    int Number;
    const SANE_Option_Descriptor* Descriptor;  // null where there is none that can be set now
};

// Sample x of a row, in one of the channels that the frame holds.
uint8_t GetSample(const SANE_Parameters& frame, const uint8_t* row, int x, int channel, int channels) {
    if (frame.depth == 8) return row[x * channels + channel];
    if (frame.depth == 16) {
        uint16_t wide;
        std::memcpy(&wide, row + 2 * (x * channels + channel), 2);
        return static_cast<uint8_t>(wide >> 8);
    }
    // A set bit is black, but in colour it is full light.
    const bool set = row[x / 8 * channels + channel] >> (7 - x % 8) & 1;
    return set == (frame.format == SANE_FRAME_GRAY) ? 0 : 255;
}

// A frame is the whole sheet, or one of its three colours. Its rows are padded, and may be fewer than announced.
void AddFrame(ScannedSheet& sheet, const SANE_Parameters& frame, const std::vector<uint8_t>& bytes) {
    const int width = frame.pixels_per_line, channels = frame.format == SANE_FRAME_RGB ? 3 : 1;
    const bool known = frame.format <= SANE_FRAME_BLUE && (frame.depth == 1 || frame.depth == 8 || frame.depth == 16);
    if (!known || width < 1 || frame.bytes_per_line < (int64_t{width} * frame.depth + 7) / 8 * channels ||
        std::cmp_less(bytes.size(), frame.bytes_per_line))
        Fail(LoadStr(Str::ScanHasNoPicture));
    const int height = static_cast<int>(bytes.size() / frame.bytes_per_line);
    const int all = frame.format == SANE_FRAME_GRAY ? 1 : 3;
    if (sheet.Samples.empty()) {
        sheet = {width, height, all, all == 1 && frame.depth == 1, 0, {}};
        sheet.Samples.assign(size_t{1} * width * height * all, 255);
    }
    if (sheet.Width != width || sheet.Channels != all) Fail(LoadStr(Str::ScanHasNoPicture));

    const int first = frame.format >= SANE_FRAME_RED ? frame.format - SANE_FRAME_RED : 0;
    for (size_t y = 0; std::cmp_less(y, std::min(height, sheet.Height)); ++y)
        for (int x = 0; x < width; ++x)
            for (int channel = 0; channel < channels; ++channel)
                sheet.Samples[(y * width + x) * all + first + channel] =
                    GetSample(frame, &bytes[y * frame.bytes_per_line], x, channel, channels);
}

SANE_Status ReadSheet(SANE_Handle handle, ScannedSheet& sheet, const std::atomic<bool>& cancelled) {
    for (SANE_Parameters frame{}; !frame.last_frame;) {
        SANE_Status status = sane_start(handle);
        // A feeder is empty between sheets, never between the colours of one.
        if (status == SANE_STATUS_NO_DOCS && !sheet.Samples.empty()) return SANE_STATUS_IO_ERROR;
        if (status == SANE_STATUS_GOOD) status = sane_get_parameters(handle, &frame);
        std::vector<uint8_t> bytes, piece(1 << 16);
        for (SANE_Int length = 0; status == SANE_STATUS_GOOD;) {
            if (cancelled) return SANE_STATUS_CANCELLED;
            status = sane_read(handle, piece.data(), static_cast<SANE_Int>(piece.size()), &length);
            if (status == SANE_STATUS_GOOD) bytes.insert(bytes.end(), piece.begin(), piece.begin() + length);
        }
        // Some scanners end a cancelled sheet as they end a whole one.
        if (cancelled) return SANE_STATUS_CANCELLED;
        if (status == SANE_STATUS_NO_DOCS && !bytes.empty()) return SANE_STATUS_IO_ERROR;
        if (status != SANE_STATUS_EOF) return status;
        AddFrame(sheet, frame, bytes);
    }
    return SANE_STATUS_GOOD;
}

}  // namespace

std::vector<CTwain::Source> CTwain::FindSources() {
    const SANE_Device** devices = nullptr;
    Check(Search([&] { return sane_get_devices(&devices, false); }));
    std::vector<Source> sources;
    for (; *devices; ++devices) {
        const CString name = (*devices)->name;
        sources.push_back(
            {name, FromUtf8(std::string((*devices)->vendor) + " " + (*devices)->model + " (" + name + ")")});
    }
    return sources;
}

CTwain::CTwain(const CString& name) {
    Check(Search([&] { return sane_open(name.c_str(), &m_handle); }));
}

CTwain::~CTwain() { sane_close(m_handle); }

CString CTwain::GetOption(const char* name) const {
    const Option option(m_handle, name);
    if (!option.Descriptor) return {};
    auto value = option.MakeBuffer();
    Check(sane_control_option(m_handle, option.Number, SANE_ACTION_GET_VALUE, value.data(), nullptr));
    return option.IsText() ? CString(reinterpret_cast<const char*>(value.data())) : IntStr(value[0] / option.GetUnit());
}

std::vector<CString> CTwain::GetChoices(const char* name) const {
    const Option option(m_handle, name);
    if (!option.Descriptor) return {};
    const auto type = option.Descriptor->constraint_type;
    const auto& offered = option.Descriptor->constraint;
    std::vector<CString> choices;
    if (option.IsText()) {
        if (type == SANE_CONSTRAINT_STRING_LIST)
            for (auto text = offered.string_list; *text; ++text) choices.emplace_back(*text);
        return choices;
    }
    std::set<int> numbers = {StrToInt(GetOption(name))};
    if (type == SANE_CONSTRAINT_WORD_LIST)
        for (int i = 1; i <= offered.word_list[0]; ++i) numbers.insert(offered.word_list[i] / option.GetUnit());
    if (type == SANE_CONSTRAINT_RANGE)
        for (const int usual : {75, 100, 150, 200, 300, 400, 600})
            if (const int word = usual * option.GetUnit(); offered.range->min <= word && word <= offered.range->max)
                numbers.insert(usual);
    for (const int number : numbers) choices.push_back(IntStr(number));
    return choices;
}

void CTwain::SetOption(const char* name, const CString& value) {
    if (const auto choices = GetChoices(name); std::ranges::find(choices, value) == choices.end()) return;
    const Option option(m_handle, name);
    auto buffer = option.MakeBuffer();
    if (option.IsText())
        value.copy(reinterpret_cast<char*>(buffer.data()), option.Descriptor->size);
    else
        buffer[0] = StrToInt(value) * option.GetUnit();
    Check(sane_control_option(m_handle, option.Number, SANE_ACTION_SET_VALUE, buffer.data(), nullptr));
}

void CTwain::Acquire(const std::function<bool(const ScannedSheet&)>& CopyImage) {
    // A flatbed never runs out of sheets, and only its name tells a feeder.
    const CString source = GetOption("source").Upper();
    const bool feeder = source.Contains("FEEDER") || source.Contains("ADF") || source.Contains("DUPLEX");
    const int resolution = StrToInt(GetOption("resolution"));
    const std::unique_ptr<void, void (*)(SANE_Handle)> ending(m_handle, sane_cancel);
    const auto progress = UserInterface::Current().ShowProgress(LoadStr(Str::ScanTitle));
    for (int number = 1; !progress->IsCancelled(); ++number) {
        ScannedSheet sheet;
        std::atomic<bool> cancelled = false;
        const SANE_Status status = WaitFor([&] { return ReadSheet(m_handle, sheet, cancelled); }, *progress,
                                           FormatStr(LoadStr(Str::ScanningSheet), IntStr(number)),
                                           [&] { cancelled = true, sane_cancel(m_handle); });
        if (status == SANE_STATUS_CANCELLED && cancelled) return;
        if (status == SANE_STATUS_NO_DOCS && number > 1) return;
        Check(status);
        sheet.Resolution = resolution;
        if (!CopyImage(sheet) || !feeder) return;
        progress->StepIt();
    }
}
