// Mails are small file systems. This part of the program lies in a library of its own.
#include <gsf/gsf.h>

#include <algorithm>
#include <memory>
#include <string>

template <class T>
using Owned = std::unique_ptr<T, decltype([](T* object) { g_object_unref(object); })>;

// False where the mail has no such stream, or is damaged there.
extern "C" bool ReadMailStream(const std::string& mail, const std::string& name, std::string& bytes) {
    const Owned<GsfInput> input(gsf_input_memory_new(reinterpret_cast<const guint8*>(mail.data()), mail.size(), false));
    const Owned<GsfInfile> folder(gsf_infile_msole_new(input.get(), nullptr));
    if (!folder) return false;
    const Owned<GsfInput> stream(gsf_infile_child_by_name(folder.get(), name.c_str()));
    if (!stream) return false;
    // The stream is read piece by piece: the length that a damaged file states may be anything.
    while (const auto size = std::min<gsf_off_t>(gsf_input_remaining(stream.get()), 4096)) {
        const guint8* piece = gsf_input_read(stream.get(), size, nullptr);
        if (!piece) return false;
        bytes.append(reinterpret_cast<const char*>(piece), size);
    }
    return true;
}
