#include <webp/decode.h>
#include <webp/demux.h>

#include <memory>

#include "platform/graphics/formats/color_profiles.h"
#include "platform/graphics/formats/picture_codecs.h"

namespace fv {

namespace {

struct End {
  void operator()(WebPDemuxer* file) const { WebPDemuxDelete(file); }
  void operator()(WebPAnimDecoder* film) const { WebPAnimDecoderDelete(film); }
};

bool readStill(Bytes file, Image& image) {
  WebPDecoderConfig config;
  if (!WebPInitDecoderConfig(&config)) return false;
  config.output.colorspace = MODE_bgrA;
  config.output.is_external_memory = 1;
  config.output.u.RGBA = {image.row(0), image.stride(), std::size_t(image.stride()) * std::size_t(image.height())};
  return WebPDecode(file.data(), file.size(), &config) == VP8_STATUS_OK;
}

// The first of its frames.
bool readFilm(const WebPData& file, Image& image) {
  WebPAnimDecoderOptions options;
  if (!WebPAnimDecoderOptionsInit(&options)) return false;
  options.color_mode = MODE_bgrA;
  const std::unique_ptr<WebPAnimDecoder, End> film(WebPAnimDecoderNew(&file, &options));
  std::uint8_t* pixels = nullptr;
  int time = 0;
  if (!film || !WebPAnimDecoderGetNext(film.get(), &pixels, &time)) return false;
  std::copy_n(pixels, std::size_t(image.stride()) * std::size_t(image.height()), image.row(0));
  return true;
}

}  // namespace

std::optional<Picture> readWebp(Bytes file, Extent extent) {
  constexpr int PixelsOfOneColor = 1'000'000;
  WebPBitstreamFeatures facts;
  if (WebPGetFeatures(file.data(), file.size(), &facts) != VP8_STATUS_OK) return std::nullopt;
  const int copies = facts.has_animation ? 4 : 2;  // that are in memory while it is unpacked
  if (!canHold(file.size(), PixelsOfOneColor, facts.width, facts.height, copies)) return std::nullopt;
  Picture picture;
  picture.info.size = {facts.width, facts.height};
  picture.info.bitsPerPixel = facts.has_alpha ? 32 : 24;
  if (extent == Extent::Info) return picture;

  const WebPData data{file.data(), file.size()};
  Image image(facts.width, facts.height, 32);
  if (!(facts.has_animation ? readFilm(data, image) : readStill(file, image))) return std::nullopt;
  const std::unique_ptr<WebPDemuxer, End> parts(WebPDemux(&data));
  WebPChunkIterator found;
  if (parts && WebPDemuxGetChunk(parts.get(), "ICCP", 1, &found)) {
    const Bytes profile(found.chunk.bytes, found.chunk.size);
    if (!isStandardProfile(profile)) toStandardColors(image, profile);
    WebPDemuxReleaseChunkIterator(&found);
  }
  picture.frames.push_back({std::move(image), 0});
  return picture;
}

}  // namespace fv
