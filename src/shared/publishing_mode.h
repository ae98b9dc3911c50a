// A publication is made for paper or for the Web; each way keeps units and page sizes of its own.
#pragma once

namespace fv {

enum class PublishingMode { Paper, Web };

}  // namespace fv
