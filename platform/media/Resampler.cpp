#include "platform/media/Resampler.h"

#include <algorithm>

extern "C" {
#include <libswresample/swresample.h>
}

Resampler::Resampler(int fromRate, int toRate) {
    AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
    if (swr_alloc_set_opts2(&m_context, &stereo, AV_SAMPLE_FMT_S16, toRate, &stereo, AV_SAMPLE_FMT_S16, fromRate, 0,
                            nullptr) < 0 ||
        swr_init(m_context) < 0) {
        swr_free(&m_context);
    }
}

Resampler::~Resampler() {
    swr_free(&m_context);
}

bool Resampler::Convert(const std::vector<std::int16_t>& pairs, std::vector<std::int16_t>& result) {
    const int count = static_cast<int>(pairs.size() / 2);
    const int most = m_context ? swr_get_out_samples(m_context, count) : -1;
    if (most < 0) {
        return false;
    }
    const std::size_t before = result.size();
    result.resize(before + static_cast<std::size_t>(most) * 2);
    auto* to = reinterpret_cast<std::uint8_t*>(result.data() + before);
    const auto* from = reinterpret_cast<const std::uint8_t*>(pairs.data());
    const int made = swr_convert(m_context, &to, most, &from, count);
    result.resize(before + static_cast<std::size_t>(std::max(made, 0)) * 2);
    return made >= 0;
}
