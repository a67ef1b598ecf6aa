import type { KeptItems } from '../../common/base/records/keptItems.ts';
import type { OpenXf } from '../binary/styleItems.ts';
import type { CellXfs } from './CellXfs.ts';
import { usualNum } from './Num.ts';
import { aStandartNumFormatsId } from './standardNumFormats.ts';

/** What a file says of its styles besides the formats in use. */
export class FileStyles {
  /** The formats of named styles by their places; `CCellStyle.XfId` and `CellXfs.XfId` name them. */
  styleXfs: { open: OpenXf; xfs: CellXfs }[] = [];
  /** The codes of number formats by the numbers that the file gave them. What is kept of it may name these. */
  readonly numbers = new Map<number, string>();
  kept: KeptItems | undefined;

  /** The number by which what is kept can name a format; those of the file stay. */
  numberOf(code: string): number {
    const standard = usualNum(code).id ?? aStandartNumFormatsId[code];
    if (standard !== undefined) return standard;
    for (const [id, known] of this.numbers) if (known === code) return id;
    const id = Math.max(lastStandard, ...this.numbers.keys()) + 1;
    this.numbers.set(id, code);
    return id;
  }
}
const lastStandard = 163;
