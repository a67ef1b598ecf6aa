import { joinBytes } from '#pravik/common/base/joinBytes.ts';

// Some programs keep the pictures of embedded documents in a form of their own. A small drawing of what such a document
// begins with stands in their place, as a metafile, which all office programs show.

const Record = {
  header: 1,
  end: 14,
  backgroundMode: 18,
  selectObject: 37,
  rectangle: 43,
  clip: 30,
  font: 82,
  text: 84,
} as const;

/** Hundredths of a millimetre in a point. */
const unit = 2540 / 72;
const letterHeight = Math.round(10 * unit);
const lineHeight = Math.round(13 * unit);
const room = Math.round(4 * unit);
/** More of a line than any such picture shows. */
const mostLetters = 500;

const ints = (...values: readonly number[]): Uint8Array => new Uint8Array(Int32Array.from(values).buffer);

function record(type: number, ...parts: readonly Uint8Array[]): Uint8Array {
  const content = joinBytes(parts);
  const gap = -content.length & 3;
  return joinBytes([ints(type, 8 + content.length + gap), content, new Uint8Array(gap)]);
}

const wide = (text: string): Uint8Array =>
  new Uint8Array(Uint16Array.from({ length: text.length }, (_, at) => text.charCodeAt(at)).buffer);

/** @param lines what the document begins with, each line with its cells; sizes are points */
export function standInPicture(lines: readonly (readonly string[])[], width: number, height: number): Uint8Array {
  const [right, bottom] = [Math.max(Math.round(width * unit), 100), Math.max(Math.round(height * unit), 100)];
  const box = ints(0, 0, right, bottom);
  const columns = lines.reduce((most, cells) => Math.max(most, cells.length), 1);
  const texts = lines.flatMap((cells, row) =>
    cells.flatMap((cell, column) => {
      const top = room + row * lineHeight;
      if (!cell || top > bottom) return [];
      const place = ints(room + Math.round((column * (right - room)) / columns), top);
      const letters = cell.slice(0, mostLetters);
      const look = [ints(1), new Uint8Array(Float32Array.of(1, 1).buffer)];
      return [record(Record.text, box, ...look, place, ints(letters.length, 76, 0, 0, 0, 0, 0, 0), wide(letters))];
    }),
  );
  const font = new Uint8Array(320);
  font.set(ints(1, -letterHeight, 0, 0, 0, 400));
  font.set(wide('Arial'), 4 + 28);
  const body = [
    record(Record.backgroundMode, ints(1)),
    record(Record.rectangle, ints(0, 0, right - 1, bottom - 1)),
    record(Record.clip, box),
    record(Record.font, font),
    record(Record.selectObject, ints(1)),
    ...texts,
    record(Record.end, ints(0, 16, 20)),
  ];
  const size = body.reduce((sum, part) => sum + part.length, 88);
  // The device has as many dots as the picture has hundredths of a millimetre.
  const device = [10_000, 10_000, 100, 100];
  const signature = 0x464d4520;
  const counts = [size, body.length + 1, 2, 0, 0, 0];
  const head = record(Record.header, box, box, ints(signature, 0x10000, ...counts, ...device));
  return joinBytes([head, ...body]);
}
