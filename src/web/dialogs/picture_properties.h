// Web Picture Properties: how objects that become pictures on a Web page are saved, and what stands for them while they
// load. A wizard asks for the pages; then each picture on them is shown in turn.
#pragma once

namespace fv {

void registerPictureProperties();

}  // namespace fv
