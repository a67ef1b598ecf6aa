// Gives letters of a font file the widths of the office font whose place it takes, where its own differ.
import { readFileSync, writeFileSync } from 'node:fs';
import { FT_CreateLibrary, FT_Done_Library, FT_Open_Face, loadFontEngine } from '#fontengine/index.ts';

function findTable(view: DataView, name: string): number {
  for (let i = 0; i < view.getUint16(4); i++) {
    const record = 12 + 16 * i;
    const tag = String.fromCharCode(...[0, 1, 2, 3].map((at) => view.getUint8(record + at)));
    if (tag === name) return view.getUint32(record + 8);
  }
  throw new Error(`no table ${name}`);
}

/** `widths` are thousandths of the em, by letter. Letters with accents get the width of the plain one. */
export async function adjustWidths(path: string, widths: Readonly<Record<string, number>>): Promise<void> {
  await loadFontEngine();
  const bytes = new Uint8Array(readFileSync(path));
  const view = new DataView(bytes.buffer);
  const library = FT_CreateLibrary();
  const face = library && FT_Open_Face(library, { data: bytes.slice(), size: bytes.length }, 0);
  if (!face) throw new Error(`${path} is no font`);
  const metrics = findTable(view, 'hmtx');
  const metricsCount = view.getUint16(findTable(view, 'hhea') + 34);
  for (const code of face.getCharacters()) {
    const plain = String.fromCodePoint(code).normalize('NFD')[0]!;
    const glyph = face.getGlyph(code);
    const width = widths[plain];
    if (width === undefined || glyph >= metricsCount) continue;
    const old = face.getAdvance(glyph);
    // A letter that differs from the plain one by more than a mark keeps its width.
    if (old !== face.getAdvance(face.getGlyph(plain.charCodeAt(0)))) continue;
    const advance = Math.round((width * face.info.units_per_EM) / 1000);
    const at = metrics + 4 * glyph;
    view.setUint16(at, advance);
    view.setInt16(at + 2, view.getInt16(at + 2) + Math.round((advance - old) / 2));
  }
  face.close();
  FT_Done_Library(library);
  writeFileSync(path, bytes);
}
