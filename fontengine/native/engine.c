// The font engine's own layer over FreeType and HarfBuzz.
//
// A file's bytes are held once (Source). Each face of it that is in use is opened once per library (Font), and every
// size of that face is a FreeType size on it (Face), so that opening one more size costs little.
//
// Results go to buffers that live as long as the module and are reused by the next call: small records to `result`,
// lists to growing arrays whose places are in `result` too.

#include <stdint.h>
#include <stdlib.h>
#include <string.h>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_DRIVER_H
#include FT_MODULE_H
#include FT_OUTLINE_H
#include FT_SFNT_NAMES_H
#include FT_SIZES_H
#include FT_TRUETYPE_TABLES_H

#include <hb-ot.h>
#include <hb.h>

#define API(name) __attribute__((export_name(#name)))

typedef struct Font Font;

typedef struct {
  uint8_t *bytes;
  uint32_t length;
  Font *fonts;
} Source;

struct Font {
  Font *next;
  Source *source;
  FT_Library library;
  FT_Long index;
  FT_Face face;
  // Character maps in the order in which they are asked.
  FT_CharMap unicode, symbol, named, roman;
  hb_font_t *shaper;
  int users;
};

typedef struct {
  Font *font;
  FT_Size size;
  FT_Matrix matrix;
  int transformed;
  int bold;
} Face;

// ---------------------------------------------------------------------------------------------------------------------
// Memory: FreeType's own system file would bring files and streams along.

static void *ft_take(FT_Memory memory, long size) { return malloc(size); }
static void ft_give(FT_Memory memory, void *block) { free(block); }
static void *ft_change(FT_Memory memory, long old_size, long size, void *block) { return realloc(block, size); }

static struct FT_MemoryRec_ ft_memory = {NULL, ft_take, ft_give, ft_change};

FT_Memory FT_New_Memory(void) { return &ft_memory; }
void FT_Done_Memory(FT_Memory memory) {}
FT_Error FT_Stream_Open(FT_Stream stream, const char *path) { return FT_Err_Cannot_Open_Resource; }

// ---------------------------------------------------------------------------------------------------------------------
// Results

static int32_t result[128];

API(result_place) int32_t *result_place(void) { return result; }

/** A list that a call fills and the next one overwrites. */
typedef struct {
  void *items;
  uint32_t bytes;
} List;

enum { OPS, POINTS, PIXELS, TEXT, GLYPHS, CLUSTERS, ADVANCES_X, ADVANCES_Y, OFFSETS_X, OFFSETS_Y, LISTS };

static List lists[LISTS];

API(lists_place) List *lists_place(void) { return lists; }

/** Makes room in a list, whose content may be lost. */
API(reserve) int reserve(int which, uint32_t bytes) {
  List *list = &lists[which];
  if (list->bytes >= bytes) return 1;
  uint32_t size = bytes < 1024 ? 1024 : (bytes + bytes / 2 + 7) & ~7u;
  free(list->items);
  list->items = malloc(size);
  list->bytes = list->items ? size : 0;
  return list->items != NULL;
}

// ---------------------------------------------------------------------------------------------------------------------
// Libraries, sources, faces

API(library_new) FT_Library library_new(void) {
  FT_Library library;
  return FT_Init_FreeType(&library) ? NULL : library;
}

API(library_free) void library_free(FT_Library library) { FT_Done_FreeType(library); }

API(library_hinting) int library_hinting(FT_Library library, FT_UInt version) {
  return FT_Property_Set(library, "truetype", "interpreter-version", &version);
}

API(source_new) Source *source_new(uint32_t length) {
  Source *source = calloc(1, sizeof *source);
  if (!source) return NULL;
  source->bytes = malloc(length ? length : 1);
  source->length = length;
  if (source->bytes) return source;
  free(source);
  return NULL;
}

API(source_bytes) uint8_t *source_bytes(Source *source) { return source->bytes; }

API(source_free) void source_free(Source *source) {
  free(source->bytes);
  free(source);
}

static void find_charmaps(Font *font) {
  FT_Face face = font->face;
  for (int i = 0; i < face->num_charmaps; i++) {
    FT_CharMap map = face->charmaps[i];
    if (map->encoding == FT_ENCODING_MS_SYMBOL && !font->symbol) font->symbol = map;
    if (map->encoding == FT_ENCODING_APPLE_ROMAN && !font->roman) font->roman = map;
  }
  // FreeType chooses the widest Unicode map, and makes one of the glyphs' names where the font has none.
  FT_CharMap chosen = face->charmap;
  if (!chosen || chosen->encoding != FT_ENCODING_UNICODE) return;
  if (FT_Get_CMap_Format(chosen) >= 0) font->unicode = chosen;
  else font->named = chosen;
}

static void font_release(Font *font) {
  if (--font->users > 0) return;
  Font **link = &font->source->fonts;
  while (*link != font) link = &(*link)->next;
  *link = font->next;
  hb_font_destroy(font->shaper);
  FT_Done_Face(font->face);
  free(font);
}

static Font *font_of(FT_Library library, Source *source, FT_Long index) {
  for (Font *font = source->fonts; font; font = font->next) {
    if (font->library == library && font->index == index) {
      font->users++;
      return font;
    }
  }
  Font *font = calloc(1, sizeof *font);
  if (!font) return NULL;
  FT_Open_Args args = {.flags = FT_OPEN_MEMORY, .memory_base = source->bytes, .memory_size = source->length};
  result[0] = FT_Open_Face(library, &args, index, &font->face);
  if (result[0]) {
    free(font);
    return NULL;
  }
  font->source = source;
  font->library = library;
  font->index = index;
  font->users = 1;
  font->next = source->fonts;
  source->fonts = font;
  find_charmaps(font);
  return font;
}

API(face_new) Face *face_new(FT_Library library, Source *source, FT_Long index) {
  result[0] = FT_Err_Out_Of_Memory;
  Face *face = calloc(1, sizeof *face);
  if (!face) return NULL;
  face->matrix.xx = face->matrix.yy = 0x10000;
  face->font = font_of(library, source, index);
  if (face->font) {
    result[0] = FT_New_Size(face->font->face, &face->size);
    if (!result[0]) return face;
    font_release(face->font);
  }
  free(face);
  return NULL;
}

API(face_free) void face_free(Face *face) {
  FT_Done_Size(face->size);
  font_release(face->font);
  free(face);
}

API(face_size) int face_size(Face *face, int width, int height, int dpi_x, int dpi_y) {
  FT_Activate_Size(face->size);
  return FT_Set_Char_Size(face->font->face, width, height, dpi_x, dpi_y);
}

/** The matrix, in 1/65536, applies to outlines; `bold` thickens them by 1/24 of the em first. */
API(face_style) void face_style(Face *face, int bold, int xx, int xy, int yx, int yy) {
  face->bold = bold;
  face->matrix = (FT_Matrix){xx, xy, yx, yy};
  face->transformed = xx != 0x10000 || xy || yx || yy != 0x10000;
}

// ---------------------------------------------------------------------------------------------------------------------
// Facts

API(face_info) void face_info(Face *handle) {
  FT_Face face = handle->font->face;
  int32_t *at = result;
  *at++ = face->num_faces;
  *at++ = face->num_glyphs;
  *at++ = face->face_flags;
  *at++ = face->style_flags;
  *at++ = face->units_per_EM;
  *at++ = face->ascender;
  *at++ = face->descender;
  *at++ = face->height;
  *at++ = face->max_advance_width;
  *at++ = face->underline_position;
  *at++ = face->underline_thickness;
  *at++ = face->bbox.xMin;
  *at++ = face->bbox.yMin;
  *at++ = face->bbox.xMax;
  *at++ = face->bbox.yMax;
  *at++ = (handle->font->unicode != NULL) | (handle->font->symbol != NULL) << 1;

  TT_HoriHeader *hhea = FT_Get_Sfnt_Table(face, FT_SFNT_HHEA);
  *at++ = hhea != NULL;
  *at++ = hhea ? hhea->Ascender : 0;
  *at++ = hhea ? hhea->Descender : 0;
  *at++ = hhea ? hhea->Line_Gap : 0;

  TT_Postscript *post = FT_Get_Sfnt_Table(face, FT_SFNT_POST);
  *at++ = post ? post->italicAngle : 0;

  TT_OS2 *os2 = FT_Get_Sfnt_Table(face, FT_SFNT_OS2);
  if (os2 && os2->version == 0xFFFF) os2 = NULL;
  *at++ = os2 != NULL;
  if (!os2) {
    memset(at, 0, (char *)(result + sizeof result / sizeof *result) - (char *)at);
    return;
  }
  *at++ = os2->version;
  *at++ = os2->xAvgCharWidth;
  *at++ = os2->usWeightClass;
  *at++ = os2->usWidthClass;
  *at++ = os2->fsType;
  *at++ = os2->ySubscriptXSize;
  *at++ = os2->ySubscriptYSize;
  *at++ = os2->ySubscriptXOffset;
  *at++ = os2->ySubscriptYOffset;
  *at++ = os2->ySuperscriptXSize;
  *at++ = os2->ySuperscriptYSize;
  *at++ = os2->ySuperscriptXOffset;
  *at++ = os2->ySuperscriptYOffset;
  *at++ = os2->yStrikeoutSize;
  *at++ = os2->yStrikeoutPosition;
  *at++ = os2->sFamilyClass;
  *at++ = os2->ulUnicodeRange1;
  *at++ = os2->ulUnicodeRange2;
  *at++ = os2->ulUnicodeRange3;
  *at++ = os2->ulUnicodeRange4;
  *at++ = os2->fsSelection;
  *at++ = os2->usFirstCharIndex;
  *at++ = os2->usLastCharIndex;
  *at++ = os2->sTypoAscender;
  *at++ = os2->sTypoDescender;
  *at++ = os2->sTypoLineGap;
  *at++ = os2->usWinAscent;
  *at++ = os2->usWinDescent;
  *at++ = os2->ulCodePageRange1;
  *at++ = os2->ulCodePageRange2;
  *at++ = os2->sxHeight;
  *at++ = os2->sCapHeight;
  for (int i = 0; i < 10; i++) *at++ = os2->panose[i];
}

/** A zero-terminated text that the face itself gives: 0 family, 1 style, 2 PostScript name. */
API(face_text) const char *face_text(Face *handle, int which) {
  FT_Face face = handle->font->face;
  const char *text = which == 0 ? face->family_name : which == 1 ? face->style_name : FT_Get_Postscript_Name(face);
  return text ? text : "";
}

API(face_name_count) int face_name_count(Face *face) { return FT_Get_Sfnt_Name_Count(face->font->face); }

/** One record of the name table: platform, encoding, language, kind, place and length of its text. */
API(face_name) int face_name(Face *face, int index) {
  FT_SfntName name;
  int error = FT_Get_Sfnt_Name(face->font->face, index, &name);
  if (error) return error;
  result[0] = name.platform_id;
  result[1] = name.encoding_id;
  result[2] = name.language_id;
  result[3] = name.name_id;
  result[4] = (int32_t)name.string;
  result[5] = name.string_len;
  return 0;
}

// ---------------------------------------------------------------------------------------------------------------------
// Characters

static FT_UInt look_up(FT_Face face, FT_CharMap map, FT_ULong code) {
  if (!map) return 0;
  face->charmap = map;
  return FT_Get_Char_Index(face, code);
}

static FT_UInt glyph_of(Font *font, FT_ULong code) {
  FT_Face face = font->face;
  FT_UInt glyph = look_up(face, font->unicode, code);
  if (glyph) return glyph;
  if (font->symbol) {
    glyph = look_up(face, font->symbol, code);
    // Symbol fonts keep their glyphs at U+F000 and up, while texts often name them by the low byte alone.
    if (!glyph && code < 0x100) glyph = look_up(face, font->symbol, 0xF000 + code);
    if (glyph) return glyph;
  }
  glyph = look_up(face, font->named, code);
  if (!glyph && code < 0x80) glyph = look_up(face, font->roman, code);
  return glyph;
}

API(face_glyph) FT_UInt face_glyph(Face *face, FT_ULong code) { return glyph_of(face->font, code); }

/** Lists the characters of the face's first character map and returns their number. */
API(face_characters) int face_characters(Face *handle) {
  Font *font = handle->font;
  FT_Face face = font->face;
  face->charmap = font->unicode ? font->unicode : font->symbol ? font->symbol : font->named;
  if (!face->charmap) return 0;
  int count = 0;
  FT_UInt glyph;
  for (FT_ULong code = FT_Get_First_Char(face, &glyph); glyph; code = FT_Get_Next_Char(face, code, &glyph)) count++;
  if (!reserve(TEXT, count * sizeof(uint32_t))) return 0;
  uint32_t *codes = lists[TEXT].items;
  int i = 0;
  for (FT_ULong code = FT_Get_First_Char(face, &glyph); glyph && i < count; code = FT_Get_Next_Char(face, code, &glyph))
    codes[i++] = code;
  return i;
}

// ---------------------------------------------------------------------------------------------------------------------
// Glyphs

enum { MOVE, LINE, CONIC, CUBIC };

typedef struct {
  uint8_t *op;
  int32_t *point;
} Pen;

static void put(Pen *pen, const FT_Vector *point) {
  *pen->point++ = point->x;
  *pen->point++ = point->y;
}

static int move_to(const FT_Vector *to, void *pen) {
  *((Pen *)pen)->op++ = MOVE;
  put(pen, to);
  return 0;
}

static int line_to(const FT_Vector *to, void *pen) {
  *((Pen *)pen)->op++ = LINE;
  put(pen, to);
  return 0;
}

static int conic_to(const FT_Vector *control, const FT_Vector *to, void *pen) {
  *((Pen *)pen)->op++ = CONIC;
  put(pen, control);
  put(pen, to);
  return 0;
}

static int cubic_to(const FT_Vector *first, const FT_Vector *second, const FT_Vector *to, void *pen) {
  *((Pen *)pen)->op++ = CUBIC;
  put(pen, first);
  put(pen, second);
  put(pen, to);
  return 0;
}

static int list_outline(FT_Outline *outline) {
  static const FT_Outline_Funcs steps = {move_to, line_to, conic_to, cubic_to, 0, 0};
  // A point gives at most one step of its own and one point that lies between two curves; a contour a start and an end.
  uint32_t most = 2 * (outline->n_points + 2 * outline->n_contours) + 4;
  if (!reserve(OPS, most) || !reserve(POINTS, most * 2 * sizeof(int32_t))) return FT_Err_Out_Of_Memory;
  Pen pen = {lists[OPS].items, lists[POINTS].items};
  int error = FT_Outline_Decompose(outline, &steps, &pen);
  result[10] = error ? 0 : pen.op - (uint8_t *)lists[OPS].items;
  return error;
}

/** The largest bitmap made, in pixels a side: what is larger is drawn from its outline. */
enum { LARGEST = 4096 };

static int list_pixels(FT_GlyphSlot slot, int mono) {
  if (slot->format == FT_GLYPH_FORMAT_OUTLINE) {
    FT_BBox box;
    FT_Outline_Get_CBox(&slot->outline, &box);
    if ((box.xMax - box.xMin) >> 6 >= LARGEST || (box.yMax - box.yMin) >> 6 >= LARGEST) return FT_Err_Raster_Overflow;
  }
  int error = FT_Render_Glyph(slot, mono ? FT_RENDER_MODE_MONO : FT_RENDER_MODE_NORMAL);
  if (error) return error;

  FT_Bitmap *bitmap = &slot->bitmap;
  int width = bitmap->width, rows = bitmap->rows;
  int bits = bitmap->pixel_mode == FT_PIXEL_MODE_MONO    ? 1
             : bitmap->pixel_mode == FT_PIXEL_MODE_GRAY2 ? 2
             : bitmap->pixel_mode == FT_PIXEL_MODE_GRAY4 ? 4
             : bitmap->pixel_mode == FT_PIXEL_MODE_GRAY  ? 8
                                                         : 0;
  if (!bits && width && rows) return FT_Err_Unimplemented_Feature;
  if (!reserve(PIXELS, width * rows)) return FT_Err_Out_Of_Memory;
  uint8_t *to = lists[PIXELS].items;
  const uint8_t *from = bitmap->buffer;
  if (bitmap->pitch < 0) from -= bitmap->pitch * (rows - 1);
  for (int y = 0; y < rows; y++, from += bitmap->pitch, to += width) {
    if (bits == 8) {
      memcpy(to, from, width);
      continue;
    }
    int full = (1 << bits) - 1;
    for (int x = 0; x < width; x++) {
      int at = x * bits;
      to[x] = (from[at >> 3] >> (8 - bits - (at & 7)) & full) * 255 / full;
    }
  }
  result[11] = slot->bitmap_left;
  result[12] = slot->bitmap_top;
  result[13] = width;
  result[14] = rows;
  return 0;
}

/**
 * Loads a glyph. `want` says what else is listed: 1 its outline, 2 its pixels in grey, 4 its pixels in black and white.
 */
API(face_load) int face_load(Face *handle, FT_UInt glyph, int flags, int want) {
  FT_Face face = handle->font->face;
  FT_Activate_Size(handle->size);
  int error = FT_Load_Glyph(face, glyph, flags | FT_LOAD_LINEAR_DESIGN);
  if (error) return error;
  FT_GlyphSlot slot = face->glyph;
  int extra = 0;
  FT_BBox box = {0, 0, 0, 0};
  if (slot->format == FT_GLYPH_FORMAT_OUTLINE) {
    if (handle->bold) {
      extra = FT_MulFix(face->units_per_EM, face->size->metrics.y_scale) / 24;
      FT_Outline_EmboldenXY(&slot->outline, extra, extra);
    }
    if (handle->transformed) FT_Outline_Transform(&slot->outline, &handle->matrix);
    if (slot->outline.n_points) FT_Outline_Get_CBox(&slot->outline, &box);
  } else {
    box.xMin = slot->bitmap_left * 64;
    box.yMax = slot->bitmap_top * 64;
    box.xMax = box.xMin + slot->bitmap.width * 64;
    box.yMin = box.yMax - slot->bitmap.rows * 64;
  }
  result[0] = slot->advance.x;
  result[1] = slot->linearHoriAdvance;
  result[2] = slot->metrics.vertAdvance;
  result[3] = box.xMin;
  result[4] = box.yMin;
  result[5] = box.xMax;
  result[6] = box.yMax;
  result[7] = extra;
  result[8] = slot->format == FT_GLYPH_FORMAT_OUTLINE;
  result[10] = result[11] = result[12] = result[13] = result[14] = 0;
  if ((want & 1) && slot->format == FT_GLYPH_FORMAT_OUTLINE) error = list_outline(&slot->outline);
  if ((want & 6) && !error) error = list_pixels(slot, want & 4);
  return error;
}

// ---------------------------------------------------------------------------------------------------------------------
// Shaping: all lengths in units of the font.

static hb_bool_t shaper_glyph(hb_font_t *shaper, void *font, hb_codepoint_t code, hb_codepoint_t *glyph, void *unused) {
  return (*glyph = glyph_of(font, code)) != 0;
}

static hb_font_t *shaper_of(Face *face) {
  Font *font = face->font;
  if (font->shaper) return font->shaper;
  static hb_font_funcs_t *own;
  if (!own) {
    own = hb_font_funcs_create();
    hb_font_funcs_set_nominal_glyph_func(own, shaper_glyph, NULL, NULL);
    hb_font_funcs_make_immutable(own);
  }
  hb_blob_t *blob =
      hb_blob_create((const char *)font->source->bytes, font->source->length, HB_MEMORY_MODE_READONLY, NULL, NULL);
  hb_face_t *whole = hb_face_create(blob, font->index);
  hb_font_t *base = hb_font_create(whole);
  font->shaper = hb_font_create_sub_font(base);
  hb_font_set_funcs(font->shaper, own, font, NULL);
  hb_font_destroy(base);
  hb_face_destroy(whole);
  hb_blob_destroy(blob);
  return font->shaper;
}

enum { MOST_FEATURES = 32 };

static hb_feature_t features[MOST_FEATURES];

API(features_place) hb_feature_t *features_place(void) { return features; }

API(language) hb_language_t language(const char *tag, int length) { return hb_language_from_string(tag, length); }

/**
 * Shapes part of the code points in the list TEXT; the others are its context. Script 0 and direction 0 are guessed.
 * Returns the number of glyphs, or -1.
 */
API(face_shape) int face_shape(Face *face, int length, int start, int count, hb_script_t script,
                               hb_direction_t direction, hb_language_t language, int feature_count) {
  static hb_buffer_t *buffer;
  if (!buffer) buffer = hb_buffer_create();
  hb_buffer_clear_contents(buffer);
  hb_buffer_add_codepoints(buffer, lists[TEXT].items, length, start, count);
  hb_buffer_set_script(buffer, script);
  hb_buffer_set_direction(buffer, direction);
  hb_buffer_set_language(buffer, language);
  hb_buffer_guess_segment_properties(buffer);
  hb_shape(shaper_of(face), buffer, features, feature_count);
  if (!hb_buffer_allocation_successful(buffer)) {
    hb_buffer_destroy(buffer);
    buffer = NULL;
    return -1;
  }
  unsigned glyph_count;
  hb_glyph_info_t *infos = hb_buffer_get_glyph_infos(buffer, &glyph_count);
  hb_glyph_position_t *positions = hb_buffer_get_glyph_positions(buffer, &glyph_count);
  for (int list = GLYPHS; list <= OFFSETS_Y; list++)
    if (!reserve(list, glyph_count * sizeof(int32_t))) return -1;
  uint32_t *glyphs = lists[GLYPHS].items, *clusters = lists[CLUSTERS].items;
  int32_t *advances_x = lists[ADVANCES_X].items, *advances_y = lists[ADVANCES_Y].items;
  int32_t *offsets_x = lists[OFFSETS_X].items, *offsets_y = lists[OFFSETS_Y].items;
  for (unsigned i = 0; i < glyph_count; i++) {
    glyphs[i] = infos[i].codepoint;
    clusters[i] = infos[i].cluster;
    advances_x[i] = positions[i].x_advance;
    advances_y[i] = positions[i].y_advance;
    offsets_x[i] = positions[i].x_offset;
    offsets_y[i] = positions[i].y_offset;
  }
  return glyph_count;
}

/** The advance of a glyph as the font gives it, in its units. */
API(face_advance) int face_advance(Face *face, uint32_t glyph) {
  return hb_font_get_glyph_h_advance(shaper_of(face), glyph);
}

API(script_of) hb_script_t script_of(uint32_t code) { return hb_unicode_script(hb_unicode_funcs_get_default(), code); }

API(direction_of) hb_direction_t direction_of(hb_script_t script) { return hb_script_get_horizontal_direction(script); }

// ---------------------------------------------------------------------------------------------------------------------
// Mathematics: the MATH table, all lengths in units of the font.

API(math_has) int math_has(Face *face) { return hb_ot_math_has_data(hb_font_get_face(shaper_of(face))); }

API(math_constant) int math_constant(Face *face, int which) { return hb_ot_math_get_constant(shaper_of(face), which); }

API(math_glyph) void math_glyph(Face *face, uint32_t glyph) {
  hb_font_t *shaper = shaper_of(face);
  result[0] = hb_ot_math_get_glyph_italics_correction(shaper, glyph);
  result[1] = hb_ot_math_get_glyph_top_accent_attachment(shaper, glyph);
  result[2] = hb_ot_math_is_glyph_extended_shape(hb_font_get_face(shaper), glyph);
}

API(math_kerning) int math_kerning(Face *face, uint32_t glyph, int corner, int height) {
  return hb_ot_math_get_glyph_kerning(shaper_of(face), glyph, corner, height);
}

/** Lists the larger forms of a glyph in GLYPHS and their sizes in ADVANCES_X. */
API(math_variants) int math_variants(Face *face, uint32_t glyph, hb_direction_t direction) {
  hb_font_t *shaper = shaper_of(face);
  unsigned total = hb_ot_math_get_glyph_variants(shaper, glyph, direction, 0, NULL, NULL);
  if (!reserve(GLYPHS, total * sizeof(int32_t)) || !reserve(ADVANCES_X, total * sizeof(int32_t))) return 0;
  for (unsigned i = 0; i < total; i++) {
    hb_ot_math_glyph_variant_t variant;
    unsigned one = 1;
    hb_ot_math_get_glyph_variants(shaper, glyph, direction, i, &one, &variant);
    ((uint32_t *)lists[GLYPHS].items)[i] = variant.glyph;
    ((int32_t *)lists[ADVANCES_X].items)[i] = variant.advance;
  }
  return total;
}

/**
 * Lists the parts from which a glyph of any size is built: GLYPHS, their lengths in ADVANCES_X, the lengths of their
 * connectors in OFFSETS_X and OFFSETS_Y, and in CLUSTERS 1 for a part that may be repeated.
 */
API(math_assembly) int math_assembly(Face *face, uint32_t glyph, hb_direction_t direction) {
  hb_font_t *shaper = shaper_of(face);
  hb_position_t correction = 0;
  unsigned total = hb_ot_math_get_glyph_assembly(shaper, glyph, direction, 0, NULL, NULL, &correction);
  for (int list = GLYPHS; list <= OFFSETS_Y; list++)
    if (!reserve(list, total * sizeof(int32_t))) return 0;
  for (unsigned i = 0; i < total; i++) {
    hb_ot_math_glyph_part_t part;
    unsigned one = 1;
    hb_ot_math_get_glyph_assembly(shaper, glyph, direction, i, &one, &part, &correction);
    ((uint32_t *)lists[GLYPHS].items)[i] = part.glyph;
    ((uint32_t *)lists[CLUSTERS].items)[i] = part.flags & HB_MATH_GLYPH_PART_FLAG_EXTENDER;
    ((int32_t *)lists[ADVANCES_X].items)[i] = part.full_advance;
    ((int32_t *)lists[OFFSETS_X].items)[i] = part.start_connector_length;
    ((int32_t *)lists[OFFSETS_Y].items)[i] = part.end_connector_length;
  }
  result[0] = correction;
  result[1] = hb_ot_math_get_min_connector_overlap(shaper, direction);
  return total;
}
