// The Startup Wizard: at a start without a file, with New and with Open Template.
#pragma once

namespace fv {

bool isStartupWizardOffered();
// What the user had open stays when he cancels; otherwise a publication is open in any case.
void runStartupWizard();
void runWizardFromTemplates();  // the same from the categories of templates on

// How it ends when it was cancelled, but a template had taken the place of what was open.
inline constexpr int StartupLeftTemplate = 11;

}  // namespace fv
