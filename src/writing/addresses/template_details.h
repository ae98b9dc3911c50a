#pragma once

namespace fv {

// The wizard page on which a template asks for names, addresses and the like, group by group.
void registerTemplateDetails();

}  // namespace fv
