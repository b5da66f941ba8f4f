// The at-rules of CSS. Their numbers count from 1 and are known elsewhere: new names go to the end.

NAME(CHARSET, "charset")
NAME(FONT_FACE, "font-face")
NAME(IMPORT, "import")
NAME(MEDIA, "media")
NAME(NAMESPACE, "namespace")
NAME(PAGE, "page")

#undef NAME
