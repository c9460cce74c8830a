#pragma once

// For what is only seen. The game has a chance of its own, and goes on alike whether somebody looks or not.
float LookChance(float low, float high);
