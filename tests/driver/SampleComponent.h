// A small native component, as a program around the client would bring one:
// <nativecomponent factoryname="sample" type="counter" caption="Taps" onchange="changed()"/> is a button that
// counts its taps. get("log") tells what its host has said to it. The link "onready" is opened as it is made.
#pragma once

void registerSampleComponents();
