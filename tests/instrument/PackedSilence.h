/*
 * Encodes a short stretch of silence with libvorbis, repeats its last packet until the wanted time
 * is reached, and wraps the Ogg pages in a WAV file. The time costs hardly any encoding, so hours
 * are quick to make.
 */
#pragma once

#include "SampleFiles.h"

#include <algorithm>
#include <vorbis/vorbisenc.h>

namespace files
{

/** A WAV file of silence in stereo at 44.1 kHz, as Ogg Vorbis packs it: an hour takes a few hundred kilobytes. The packet that sets
    up the decoder can be another.
*/
inline std::string packedSilence (double seconds, std::string setup = {})
{
    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state encoder;
    vorbis_block block;
    ogg_stream_state stream;
    ogg_packet packet, headers[3];
    ogg_page page;
    std::string bytes;

    vorbis_info_init (&info);
    vorbis_encode_init_vbr (&info, 2, 44100, 0.1f);
    vorbis_comment_init (&comment);
    vorbis_analysis_init (&encoder, &info);
    vorbis_block_init (&encoder, &block);
    ogg_stream_init (&stream, 1);
    vorbis_analysis_headerout (&encoder, &comment, &headers[0], &headers[1], &headers[2]);

    if (! setup.empty())
    {
        // The header just points into setup, which has to live until ogg_stream_packetin has
        // copied it.
        headers[2].packet = reinterpret_cast<unsigned char*> (setup.data());
        headers[2].bytes = (long) setup.size();
    }

    const auto write = [&] (int (*takePage) (ogg_stream_state*, ogg_page*))
    {
        while (takePage (&stream, &page) != 0)
            bytes.append ((char*) page.header, (size_t) page.header_len).append ((char*) page.body, (size_t) page.body_len);
    };

    for (auto& header : headers)
        ogg_stream_packetin (&stream, &header);

    // Flushed so that the audio starts on a page of its own, as Vorbis requires.
    write (ogg_stream_flush);
    constexpr int frames = 16384;
    float** const channels = vorbis_analysis_buffer (&encoder, frames);

    for (int i = 0; i < info.channels; ++i)
        std::fill_n (channels[i], frames, 0.0f);

    vorbis_analysis_wrote (&encoder, frames);

    // Just the last packet is kept. Its bytes belong to the block, which must not be cleared
    // before the loop below is done.
    while (vorbis_analysis_blockout (&encoder, &block) == 1)
        vorbis_analysis (&block, &packet);

    // The last packet over and over
    for (ogg_int64_t frame = 0, end = (ogg_int64_t) (44100 * seconds); frame < end; ++packet.packetno)
    {
        // The position grows by half a long block per packet, and the last is cut to the exact
        // end. With blocks of 2048, 0.2 seconds take nine packets, the ninth ending at 8820
        // instead of 9216.
        packet.granulepos = frame = std::min (end, frame + vorbis_info_blocksize (&info, 1) / 2);
        // Marking the last packet makes ogg_stream_pageout give out the remaining page even if it
        // isn't full.
        packet.e_o_s = frame == end;
        ogg_stream_packetin (&stream, &packet);
        write (ogg_stream_pageout);
    }

    ogg_stream_clear (&stream);
    vorbis_block_clear (&block);
    vorbis_dsp_clear (&encoder);
    vorbis_comment_clear (&comment);
    vorbis_info_clear (&info);

    const auto format = Bytes().number (0x6751, 2).number (2, 2).number (44100, 4).number (16000, 4).number (1, 2).number (16, 2).number (0, 2).data;
    return Bytes().chunk ("RIFF", Bytes().text ("WAVE").chunk ("fmt ", format).chunk ("data", bytes).data).data;
}

} // namespace files
