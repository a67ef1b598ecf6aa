import { c_oSerProp_pPrType } from '../../../common/base/codes/binary/documentProperties.ts';
import { FileStream } from '../../../common/base/memory/FT_Stream2.ts';
import { keptBytes } from '../../../common/base/records/keptItems.ts';
import type { CParaPr } from './CParaPr.ts';

// East Asian documents count indents in letters and spaces in lines, both in hundredths. Most files say beside it how long
// that is; for others it is found out.

const indents = [
  ['Left', c_oSerProp_pPrType.Ind_LeftChars],
  ['Right', c_oSerProp_pPrType.Ind_RightChars],
  ['FirstLine', c_oSerProp_pPrType.Ind_FirstLineChars],
] as const;

/** Gives compiled formatting the lengths that a paragraph's own formatting has only counted. */
export function measureCounted(
  into: CParaPr,
  { Ind, Spacing }: CParaPr,
  letter: () => number,
  line: () => number,
): void {
  for (const [name, item] of indents) {
    if (!Ind.kept || Ind[name] !== undefined) continue;
    const bytes = keptBytes(Ind, item);
    const count = bytes ? new FileStream(bytes).GetLong() : 0;
    if (count) into.Ind[name] = (count / 100) * letter();
  }
  const { Before, After, BeforeLines, AfterLines } = Spacing;
  if (BeforeLines && Before === undefined) into.Spacing.Before = (BeforeLines / 100) * line();
  if (AfterLines && After === undefined) into.Spacing.After = (AfterLines / 100) * line();
}
