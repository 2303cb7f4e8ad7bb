#pragma once

#include <memory>

class Model;

/** What boards expect of the program around them, apart from their windows. */
namespace HostServices {

/** Makes the key that enciphers this user's documents, unless an earlier start has done so. */
void prepareDocumentKey();
/**
 * A classroom with only a teacher in it, who is signed in. Boards open and restore documents only in a classroom. In a
 * shared one they also send what is drawn.
 */
std::unique_ptr<Model> openClassroom(bool shared);

} // namespace HostServices
