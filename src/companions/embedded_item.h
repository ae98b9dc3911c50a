// The browser as the servant of one object in a publication: it shows what the object holds, and gives back the picture
// that is chosen in its place.
#pragma once

#include <string>

namespace fv::companions {

void openEmbeddedItem(const std::string& file);  // with the object's data; an empty one begins with what was open last
void updateEmbeddedItem();
bool mayCloseEmbeddedItem();  // another choice is given back, or given up, first
void endEmbeddedItem();
void dropEmbeddedItem();  // nobody is there to take it

}  // namespace fv::companions
