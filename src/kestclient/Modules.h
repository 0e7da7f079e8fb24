// Joins the layers of the engine: which class each numbered module is, and who answers what the lower layers
// ask of the higher ones.
#pragma once

class EventManager;

void startModules(EventManager& events);
