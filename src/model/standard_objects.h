// Prototypes, from which new objects take their attributes, and named styles: one list holds both.
#pragma once

#include "model/publication.h"

namespace fv {

inline constexpr int MaxStyleName = 23;

PageObject* FindObjectOfType(ObjectKindCode kind);
bool IsObjectMarked(const PageObject* object);
void MarkObject(PageObject* object);
PageObject* FindMarkedObject(const std::string& name, const PageObject* skipped = nullptr);
PageObject* AddStyle(ObjectKindCode kind, const std::string& name);
PageObject* AddStyle(OwnedObject style);
void EnsureStandardStyles(Publication& publication);
void makeStandardObjects(Publication& publication);    // the prototypes, as far as they are missing
void numberStandardObjects(Publication& publication);  // after they were read: downwards to 1

void PurgeDeadObjects(ObjectChain& list);
bool ImportTextStyles(const std::string& file);  // false when it cannot be read
int FindPortfolioDesign(int start, const std::string& text);

}  // namespace fv
