// The module's memory, in place of the compiler's own malloc, which rounds every block up to a power of two and counts
// from the end of all memory. This one keeps large fonts at their size, and its state lies in the module's data: a
// restart, which puts these back, uses the same memory again.
//
// Blocks lie one after the other. Free ones never touch each other, and stand in lists by size: one for each multiple
// of 8 below 256, above that 8 for each power of two. A bit for each list says whether it has blocks.

#include <stddef.h>
#include <stdint.h>
#include <string.h>

#ifdef __wasm__
extern char __heap_base;
#define MEMORY_START ((uintptr_t)&__heap_base)
#define memory_end() ((uintptr_t)__builtin_wasm_memory_size(0) << 16)
#define grow_memory(pages) (__builtin_wasm_memory_grow(0, pages) != -1)
#endif

typedef struct Block Block;

struct Block {
  uint32_t before;  // The size of the block that lies before this one, or 0.
  uint32_t size;    // Without this head; the lowest bit says that the block is free.
  Block *next, *previous;  // In the list of free blocks; in a used block its content begins here.
};

enum { HEAD = 8, SMALLEST = sizeof(Block) - HEAD, FREE = 1, LISTS = 32 + 24 * 8, STEP = 1 << 20 };

static Block *lists[LISTS];
static uint32_t filled[LISTS / 32];
/** The block without content that ends the memory in use. */
static Block *last;

static Block *after(Block *block) { return (Block *)((char *)block + HEAD + (block->size & ~FREE)); }
static Block *before(Block *block) { return (Block *)((char *)block - HEAD - block->before); }

static int list_of(uint32_t size) {
  if (size < 256) return size >> 3;
  int power = 31 - __builtin_clz(size);
  return 32 + (power - 8) * 8 + ((size >> (power - 3)) & 7);
}

static void put(Block *block, uint32_t size) {
  int list = list_of(size);
  block->size = size | FREE;
  after(block)->before = size;
  block->previous = NULL;
  block->next = lists[list];
  if (block->next) block->next->previous = block;
  lists[list] = block;
  filled[list >> 5] |= 1u << (list & 31);
}

static void take(Block *block) {
  block->size &= ~FREE;
  if (block->next) block->next->previous = block->previous;
  if (block->previous) {
    block->previous->next = block->next;
    return;
  }
  int list = list_of(block->size);
  lists[list] = block->next;
  if (!block->next) filled[list >> 5] &= ~(1u << (list & 31));
}

/** Cuts a block in use to a size and frees the rest. */
static void cut(Block *block, uint32_t size) {
  uint32_t rest = block->size - size;
  if (rest < HEAD + SMALLEST) return;
  block->size = size;
  Block *other = after(block);
  other->before = size;
  other->size = rest - HEAD;
  Block *next = after(other);
  if (next->size & FREE) {
    take(next);
    other->size += HEAD + next->size;
  }
  put(other, other->size);
}

/** Finds a free block: any of the lists above that of the size will do, and in its own list the blocks that are enough. */
static Block *find(uint32_t size) {
  int list = list_of(size);
  if (size < 256 && lists[list]) return lists[list];
  int above = list + 1;
  uint32_t bits = above < LISTS ? filled[above >> 5] & (~0u << (above & 31)) : 0;
  for (int word = above >> 5; word < LISTS / 32; bits = ++word < LISTS / 32 ? filled[word] : 0)
    if (bits) return lists[word * 32 + __builtin_ctz(bits)];
  Block *block = lists[list];
  while (block && block->size < size) block = block->next;
  return block;
}

/** Adds a free block of at least this size at the end. */
static int extend(uint32_t size) {
  if (!last) {
    last = (Block *)((MEMORY_START + 7) & ~(uintptr_t)7);
    last->before = last->size = 0;
  }
  uintptr_t end = (uintptr_t)last + HEAD;
  uint64_t need = (uint64_t)end + size + HEAD;
  uintptr_t have = memory_end();
  if (need > have) {
    // By whole steps: all views of the memory are made anew each time.
    uint64_t more = (need - have + STEP - 1) / STEP * STEP;
    if (need > UINT32_MAX - STEP || !grow_memory(more >> 16)) return 0;
    have += more;
  }
  Block *block = last;
  block->size = (uint32_t)(have - end - HEAD) & ~7u;
  last = after(block);
  last->size = 0;
  Block *other = before(block);
  if (block->before && other->size & FREE) {
    take(other);
    other->size += HEAD + block->size;
    block = other;
  }
  put(block, block->size);
  return 1;
}

void *malloc(size_t wanted) {
  if (wanted > INT32_MAX) return NULL;
  uint32_t size = wanted < SMALLEST ? SMALLEST : (wanted + 7) & ~7u;
  Block *block = find(size);
  if (!block) {
    if (!extend(size)) return NULL;
    block = find(size);
  }
  take(block);
  cut(block, size);
  return &block->next;
}

void free(void *content) {
  if (!content) return;
  Block *block = (Block *)((char *)content - HEAD);
  uint32_t size = block->size;
  Block *next = after(block);
  if (next->size & FREE) {
    take(next);
    size += HEAD + next->size;
  }
  if (block->before && before(block)->size & FREE) {
    block = before(block);
    take(block);
    size += HEAD + block->size;
  }
  put(block, size);
}

void *calloc(size_t count, size_t each) {
  size_t size;
  void *content = __builtin_mul_overflow(count, each, &size) ? NULL : malloc(size);
  return content ? memset(content, 0, size) : NULL;
}

void *realloc(void *content, size_t wanted) {
  if (!content) return malloc(wanted);
  if (wanted > INT32_MAX) return NULL;
  Block *block = (Block *)((char *)content - HEAD);
  uint32_t size = wanted < SMALLEST ? SMALLEST : (wanted + 7) & ~7u;
  Block *next = after(block);
  if (block->size < size && next->size & FREE && block->size + HEAD + (next->size & ~FREE) >= size) {
    take(next);
    block->size += HEAD + next->size;
    after(block)->before = block->size;
  }
  if (block->size >= size) {
    cut(block, size);
    return content;
  }
  void *other = malloc(wanted);
  if (!other) return NULL;
  memcpy(other, content, block->size);
  free(content);
  return other;
}
