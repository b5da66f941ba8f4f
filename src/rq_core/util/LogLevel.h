#pragma once

/// How grave a message is; a lower level is graver.
enum tagUQLOGLEVEL : int {
    UQLOGLEVEL_ERROR = 0,
    UQLOGLEVEL_WARNING = 1,
    UQLOGLEVEL_INFO = 2,
};
