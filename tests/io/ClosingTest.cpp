/*
 * A thread that has already asked for its own cancellation runs an action inside qel::quietly,
 * passes a cancellation point there unharmed, and ends at the next one outside.
 */
#include "rq_core/io/Closing.h"

#include <gtest/gtest.h>

#include <thread>

TEST(Closing, ACancelledThreadEndsBehindAQuietAction)
{
    bool isClosed = false;
    bool hasGoneOn = false;
    std::thread thread([&] {
        pthread_cancel(pthread_self());
        qel::quietly([&] {
            pthread_testcancel();
            isClosed = true;
        });
        pthread_testcancel();
        hasGoneOn = true;
    });
    thread.join();
    EXPECT_TRUE(isClosed);
    EXPECT_FALSE(hasGoneOn);
}
