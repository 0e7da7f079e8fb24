// The text that an element of a container stands for.
#pragma once

#include <string>

class Object;

/// The text of a String or ByteStream, the decimal number of an Integer, else nothing.
std::string textOf(const Object* object);
