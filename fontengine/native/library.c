// What FreeType and HarfBuzz need of a C library. Compiled without built-in functions: else the compiler makes of a loop
// the call of the function that it stands in.

#include <stddef.h>
#include <stdlib.h>
#include <string.h>
#include <wchar.h>

extern void __wasm_call_ctors(void);

/** The page calls this first. */
__attribute__((export_name("_initialize"))) void initialize(void) { __wasm_call_ctors(); }

size_t strlen(const char *text) {
  const char *end = text;
  while (*end) end++;
  return end - text;
}

size_t wcslen(const wchar_t *text) {
  const wchar_t *end = text;
  while (*end) end++;
  return end - text;
}

int memcmp(const void *one, const void *other, size_t length) {
  const unsigned char *a = one, *b = other;
  for (; length; length--, a++, b++)
    if (*a != *b) return *a - *b;
  return 0;
}

int strncmp(const char *one, const char *other, size_t length) {
  const unsigned char *a = (const void *)one, *b = (const void *)other;
  for (; length; length--, a++, b++)
    if (*a != *b || !*a) return *a - *b;
  return 0;
}

int strcmp(const char *one, const char *other) { return strncmp(one, other, (size_t)-1); }

char *strchr(const char *text, int letter) {
  for (; *text != (char)letter; text++)
    if (!*text) return NULL;
  return (char *)text;
}

char *strstr(const char *text, const char *part) {
  size_t length = strlen(part);
  for (; strncmp(text, part, length); text++)
    if (!*text) return NULL;
  return (char *)text;
}

char *strcpy(char *target, const char *text) {
  for (char *next = target; (*next = *text); next++, text++);
  return target;
}

static void swap(char *one, char *other, size_t size) {
  for (; size; size--, one++, other++) {
    char byte = *one;
    *one = *other;
    *other = byte;
  }
}

/** Sorts by a heap: no order of the items makes it slow. */
void qsort(void *items, size_t count, size_t size, int (*compare)(const void *, const void *)) {
  char *first = items;
  size_t start = count / 2;
  while (count > 1) {
    if (start) start--;
    else swap(first, first + --count * size, size);
    for (size_t parent = start, child; (child = 2 * parent + 1) < count; parent = child) {
      if (child + 1 < count && compare(first + child * size, first + (child + 1) * size) < 0) child++;
      if (compare(first + parent * size, first + child * size) >= 0) break;
      swap(first + parent * size, first + child * size, size);
    }
  }
}
