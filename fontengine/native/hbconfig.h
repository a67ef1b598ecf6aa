// Read by HarfBuzz after HB_LEAN: gives back what office text needs.
#undef HB_NO_CFF
#undef HB_NO_ERRNO
#undef HB_NO_LANGUAGE_LONG
#undef HB_NO_LAYOUT_RARELY_USED
#undef HB_NO_MATH
#undef HB_NO_OT_SHAPE_FRACTIONS
#undef HB_NO_VAR
#undef HB_NO_VERTICAL
