/*
 * One empty test, which passes as soon as the program runs.
 */
#include <gtest/gtest.h>
TEST(Empty, Empty) {}
