import type { ControlCells } from '../package/embeddedPart.ts';
import type { Cursor } from './Cursor.ts';

/** The data of another program: the folder of the file in which it lies. */
export interface EmbeddedPlace {
  readonly program: string | undefined;
  readonly folder: string;
  /** Controls lie one behind the other in a stream of their own. */
  readonly control?: ControlCells & { readonly start: number; readonly length: number };
}

const Part = { end: 0, flags: 8, pictureFormula: 9 } as const;
const isInStream = 0x20;
/** The formula of what is shown from elsewhere, and what stands before the name of its program. */
const isElsewhere = 2;
const hasName = 3;

/**
 * The parts of an object follow each other. One of them tells where its data lies, if it is of another program. `textOf`
 * gives the text of the formula before which a cursor stands.
 */
export function readEmbedded(
  body: Cursor,
  textOf: (formula: Cursor) => string | undefined = () => undefined,
): EmbeddedPlace | undefined {
  let isControl = false;
  body.pos = 0;
  while (body.left >= 4) {
    const [part, length] = [body.short(), body.short()];
    const end = body.pos + length;
    if (part === Part.end || end > body.bytes.length) return undefined;
    if (part === Part.flags && length >= 2) isControl = (body.at(body.pos).short() & isInStream) !== 0;
    if (part === Part.pictureFormula && length > 10) {
      const behind = body.short() + body.pos;
      const formula = body.short() & 0x7fff;
      body.skip(4);
      const next = body.at(body.pos + formula);
      if (body.byte() !== isElsewhere || behind + 4 > end) return undefined;
      let program: string | undefined;
      if (next.pos + 4 < behind && next.byte() === hasName) {
        const count = next.byte();
        next.skip(1);
        program = next.letters(count).text;
      }
      const place = body.at(behind);
      const start = place.long();
      const folder = `MBD${start.toString(16).toUpperCase().padStart(8, '0')}`;
      if (!isControl || place.pos + 8 > end) return { program, folder };
      const size = place.long();
      place.skip(place.long());
      const [linkedCell, listFillRange] = [0, 1].map(() => {
        if (place.pos + 2 > end) return undefined;
        const text = textOf(place.at(place.pos));
        place.skip(place.short());
        return text;
      });
      return { program, folder, control: { start, length: size, linkedCell, listFillRange } };
    }
    body.pos = end;
  }
  return undefined;
}
