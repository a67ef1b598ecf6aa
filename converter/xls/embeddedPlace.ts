import type { Cursor } from './Cursor.ts';

/** The data of another program: the folder of the file in which it lies. */
export interface EmbeddedPlace {
  readonly program: string | undefined;
  readonly folder: string;
}

const Part = { end: 0, pictureFormula: 9 } as const;
/** The formula of what is shown from elsewhere, and what stands before the name of its program. */
const isElsewhere = 2;
const hasName = 3;

/** The parts of an object follow each other. One of them tells where its data lies, if it is of another program. */
export function readEmbedded(body: Cursor): EmbeddedPlace | undefined {
  body.pos = 0;
  while (body.left >= 4) {
    const [part, length] = [body.short(), body.short()];
    const end = body.pos + length;
    if (part === Part.end || end > body.bytes.length) return undefined;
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
      return { program, folder: `MBD${body.at(behind).long().toString(16).toUpperCase().padStart(8, '0')}` };
    }
    body.pos = end;
  }
  return undefined;
}
