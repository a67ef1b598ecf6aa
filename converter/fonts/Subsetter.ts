import { readAsset } from '#pravik/common/base/readAsset.ts';

/** What is used of the module's functions. Places in its memory are numbers. */
interface Module {
  memory: WebAssembly.Memory;
  _initialize(): void;
  malloc(size: number): number;
  free(place: number): void;
  hb_blob_create(data: number, length: number, mode: number, userData: number, destroy: number): number;
  hb_blob_destroy(blob: number): void;
  hb_blob_get_length(blob: number): number;
  hb_blob_get_data(blob: number, length: number): number;
  hb_face_create(blob: number, index: number): number;
  hb_face_destroy(face: number): void;
  hb_face_reference_blob(face: number): number;
  hb_set_add(set: number, value: number): void;
  hb_set_clear(set: number): void;
  hb_subset_input_create_or_fail(): number;
  hb_subset_input_destroy(input: number): void;
  hb_subset_input_glyph_set(input: number): number;
  hb_subset_input_unicode_set(input: number): number;
  hb_subset_input_set(input: number, which: number): number;
  hb_subset_input_set_flags(input: number, flags: number): void;
  hb_subset_input_pin_all_axes_to_default(input: number, face: number): number;
  hb_subset_or_fail(face: number, input: number): number;
}

const readOnlyMemory = 1;
const droppedTables = 3;
const noHints = 0x1;
/** Glyphs keep their numbers, the glyph of missing characters stays, nothing is added for shaping. */
const asIs = 0x2 | 0x40 | 0x200;

/** What a PDF has no use for: it names glyphs by their numbers and has widths and characters of its own. */
const uselessTables = [
  ...['BASE', 'CBDT', 'CBLC', 'COLR', 'CPAL', 'DSIG', 'EBDT', 'EBLC', 'GDEF', 'GPOS', 'GSUB', 'JSTF', 'LTSH', 'MATH'],
  ...['MERG', 'OS/2', 'PCLT', 'STAT', 'SVG ', 'VDMX', 'VORG', 'cmap', 'gasp', 'hdmx', 'kern', 'meta', 'name', 'post'],
  ...['sbix', 'vhea', 'vmtx'],
];
const tagNumber = (tag: string): number =>
  [...tag].reduce((number, letter) => (number << 8) | letter.charCodeAt(0), 0) >>> 0;

let compiled: Promise<WebAssembly.Module> | undefined;

export function loadSubsetter(): Promise<WebAssembly.Module> {
  compiled ??= (async () =>
    WebAssembly.compile(
      await readAsset(new URL('../../node_modules/harfbuzzjs/dist/harfbuzz-subset.wasm', import.meta.url)),
    ))().catch((error) => {
    compiled = undefined;
    throw error;
  });
  return compiled;
}

/** Cuts fonts down to the glyphs that are used. It keeps the memory that the largest font took until it is dropped. */
export class Subsetter {
  private constructor(private readonly module: Module) {}

  static async create(): Promise<Subsetter> {
    const module = (await WebAssembly.instantiate(await loadSubsetter())).exports as unknown as Module;
    module._initialize();
    return new Subsetter(module);
  }

  /** The font with these glyphs alone, under their old numbers; nothing for a font that cannot be cut. */
  subset(font: Uint8Array, index: number, glyphs: Iterable<number>): Uint8Array<ArrayBuffer> | undefined {
    const hb = this.module;
    return this.cut(font, index, (input, face) => {
      hb.hb_subset_input_set_flags(input, noHints | asIs);
      const tables = hb.hb_subset_input_set(input, droppedTables);
      for (const tag of uselessTables) hb.hb_set_add(tables, tagNumber(tag));
      const wanted = hb.hb_subset_input_glyph_set(input);
      for (const glyph of glyphs) hb.hb_set_add(wanted, glyph);
      hb.hb_subset_input_pin_all_axes_to_default(input, face);
    });
  }

  /** The font with these characters alone, for text to be set in. */
  withCharacters(font: Uint8Array, characters: Iterable<number>): Uint8Array<ArrayBuffer> | undefined {
    const hb = this.module;
    return this.cut(font, 0, (input) => {
      hb.hb_subset_input_set_flags(input, noHints);
      const wanted = hb.hb_subset_input_unicode_set(input);
      for (const character of characters) hb.hb_set_add(wanted, character);
    });
  }

  private cut(
    font: Uint8Array,
    index: number,
    choose: (input: number, face: number) => void,
  ): Uint8Array<ArrayBuffer> | undefined {
    const hb = this.module;
    const place = hb.malloc(font.length);
    if (!place) return undefined;
    new Uint8Array(hb.memory.buffer).set(font, place);
    const blob = hb.hb_blob_create(place, font.length, readOnlyMemory, 0, 0);
    const face = hb.hb_face_create(blob, index);
    const input = hb.hb_subset_input_create_or_fail();
    choose(input, face);
    const cut = hb.hb_subset_or_fail(face, input);
    let bytes: Uint8Array<ArrayBuffer> | undefined;
    if (cut) {
      const result = hb.hb_face_reference_blob(cut);
      const at = hb.hb_blob_get_data(result, 0);
      bytes = new Uint8Array(hb.memory.buffer as ArrayBuffer).slice(at, at + hb.hb_blob_get_length(result));
      hb.hb_blob_destroy(result);
      hb.hb_face_destroy(cut);
    }
    hb.hb_subset_input_destroy(input);
    hb.hb_face_destroy(face);
    hb.hb_blob_destroy(blob);
    hb.free(place);
    return bytes;
  }
}
