// The WebAssembly module: loading, its memory, and what happens when it traps.
import { readAsset } from '#pravik/common/base/readAsset.ts';

/** What the module offers; places in its memory are numbers. */
interface Exports {
  memory: WebAssembly.Memory;
  __heap_base: WebAssembly.Global;
  __stack_pointer: WebAssembly.Global;
  _initialize(): void;
}

/** The functions of `native/engine.c`. */
interface Native {
  result_place(): number;
  lists_place(): number;
  features_place(): number;
  reserve(list: number, bytes: number): number;
  library_new(): number;
  library_free(library: number): void;
  library_hinting(library: number, version: number): number;
  source_new(length: number): number;
  source_bytes(source: number): number;
  source_free(source: number): void;
  face_new(library: number, source: number, index: number): number;
  face_free(face: number): void;
  face_size(face: number, width: number, height: number, dpiX: number, dpiY: number): number;
  face_style(face: number, bold: number, xx: number, xy: number, yx: number, yy: number): void;
  face_info(face: number): void;
  face_text(face: number, which: number): number;
  face_name_count(face: number): number;
  face_name(face: number, index: number): number;
  face_glyph(face: number, codePoint: number): number;
  face_characters(face: number): number;
  face_load(face: number, glyph: number, flags: number, want: number): number;
  face_advance(face: number, glyph: number): number;
  face_shape(
    face: number,
    length: number,
    start: number,
    count: number,
    script: number,
    direction: number,
    language: number,
    features: number,
  ): number;
  language(text: number, length: number): number;
  script_of(codePoint: number): number;
  direction_of(script: number): number;
  math_has(face: number): number;
  math_constant(face: number, which: number): number;
  math_glyph(face: number, glyph: number): void;
  math_kerning(face: number, glyph: number, corner: number, height: number): number;
  math_variants(face: number, glyph: number, direction: number): number;
  math_assembly(face: number, glyph: number, direction: number): number;
}

/** What a function answers when it trapped, where 0 would mean success. */
const trapAnswers: Partial<Record<keyof Native, number>> = {
  library_hinting: 1,
  face_size: 1,
  face_name: 1,
  face_load: 1,
  face_shape: -1,
};

/** The functions of the module. Each answers with a failure instead of throwing. */
export let native: Native = new Proxy({} as Native, {
  get() {
    throw new Error('The font engine is not loaded');
  },
});

/** The module's memory. The views are made anew when it grows, so read them from here each time. */
export const heap = { bytes: new Uint8Array(), ints: new Int32Array(), words: new Uint32Array() };

/** Where the module puts the numbers that a call gives, as an index of `heap.ints`. */
export let resultAt = 0;

/** Counts the restarts after a trap. Places in the module's memory that were got before the last one are void. */
export let generation = 0;

/** The face that is being worked on: the one to blame for a trap. */
export const inHand: { face: { isDamaged: boolean } | undefined } = { face: undefined };

let exports: Exports | undefined;
let listsAt = 0;
/** The module's data as it was before the first call. */
let untouched = new Uint8Array();
let stackTop = 0;

export function isFontEngineLoaded(): boolean {
  return exports !== undefined;
}

function refreshHeap(): void {
  const { buffer } = exports!.memory;
  heap.bytes = new Uint8Array(buffer);
  heap.ints = new Int32Array(buffer);
  heap.words = new Uint32Array(buffer);
}

/** The lists that calls fill, in the order of `native/engine.c`. */
export const ListId = {
  Ops: 0,
  Points: 1,
  Pixels: 2,
  Text: 3,
  Glyphs: 4,
  Clusters: 5,
  AdvancesX: 6,
  AdvancesY: 7,
  OffsetsX: 8,
  OffsetsY: 9,
} as const;

type View = Uint8Array | Int32Array | Uint32Array;

/** A view of one of the module's lists, made anew only when the list has moved. */
export class ListView<T extends View> {
  private view: T;

  constructor(
    private readonly list: number,
    private readonly Type: { new (buffer: ArrayBufferLike, at: number, length: number): T; BYTES_PER_ELEMENT: number },
  ) {
    this.view = new Type(new ArrayBuffer(0), 0, 0);
  }

  get(): T {
    const at = heap.words[listsAt + 2 * this.list]!;
    const bytes = heap.words[listsAt + 2 * this.list + 1]!;
    const { buffer } = heap.bytes;
    if (this.view.buffer !== buffer || this.view.byteOffset !== at || this.view.byteLength !== bytes)
      this.view = new this.Type(buffer, at, bytes / this.Type.BYTES_PER_ELEMENT);
    return this.view;
  }
}

type NativeFunction = (...args: number[]) => number;

/** The function with its traps caught: a font so damaged that the libraries fall over it is a font with an error. */
function guarded(name: keyof Native, call: NativeFunction): NativeFunction {
  const answer = trapAnswers[name] ?? 0;
  return (a, b, c, d, e, f, g, h) => {
    try {
      const result = call(a!, b!, c!, d!, e!, f!, g!, h!);
      // Memory that grew has a new buffer, and the old one is empty.
      if (heap.bytes.length === 0) refreshHeap();
      return result;
    } catch (error) {
      restart(error);
      return answer;
    }
  };
}

/**
 * After a trap the module's data may be in any state. They are put back to what they were at the start; faces notice by
 * `generation` and open themselves again. The start of a second module would have to be waited for.
 *
 * A RangeError means that the caller has used up the stack: no font's fault, and the caller's to hear of.
 */
function restart(cause: unknown): void {
  if (!(cause instanceof WebAssembly.RuntimeError || cause instanceof RangeError)) throw cause;
  refreshHeap();
  exports!.__stack_pointer.value = stackTop;
  heap.bytes.set(untouched, stackTop);
  generation++;
  if (cause instanceof RangeError) throw cause;
  if (inHand.face) inHand.face.isDamaged = true;
}

function start(instance: WebAssembly.Instance): void {
  const all = instance.exports as unknown as Exports & Native;
  exports = all;
  all._initialize();
  refreshHeap();
  stackTop = all.__stack_pointer.value;
  untouched = heap.bytes.slice(stackTop, all.__heap_base.value);
  resultAt = all.result_place() >> 2;
  listsAt = all.lists_place() >> 2;
  const functions: Record<string, NativeFunction> = {};
  for (const [name, value] of Object.entries(instance.exports)) {
    if (typeof value === 'function') functions[name] = guarded(name as keyof Native, value as NativeFunction);
  }
  native = functions as unknown as Native;
}

let loading: Promise<void> | undefined;

/**
 * Loads the font engine once; every other function of this folder works from then on, at once and without waiting. The
 * module comes from its usual place unless its bytes or its address are given. A load that failed can be repeated.
 */
export function loadFontEngine(source?: BufferSource | URL): Promise<void> {
  loading ??= (async () => {
    const from = source ?? new URL('./generated/fontengine.wasm', import.meta.url);
    const bytes = from instanceof URL ? await readAsset(from) : from;
    const module = await WebAssembly.compile(bytes);
    start(await WebAssembly.instantiate(module));
  })().catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}
