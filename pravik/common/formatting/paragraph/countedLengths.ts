import type { Fields, Indents } from '../../../word/paragraph/paragraphFormatting.ts';
import { c_oSerProp_pPrType } from '../../base/codes/binary/documentProperties.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { type KeptItem, keptBytes, mergeKept } from '../../base/records/keptItems.ts';
import type { CParaInd } from './CParaInd.ts';
import type { CParaPr } from './CParaPr.ts';
import type { ParaSpacing } from './ParaSpacing.ts';

// East Asian documents count indents in letters and spaces in lines, both in hundredths. Most files say beside it how long
// that is; for others it is found out.

const indents = [
  ['Left', c_oSerProp_pPrType.Ind_LeftChars],
  ['Right', c_oSerProp_pPrType.Ind_RightChars],
  ['FirstLine', c_oSerProp_pPrType.Ind_FirstLineChars],
] as const;

/** A number of letters, with the length that it stood beside: it holds while that stays the same. */
export function countOfLetters(count: number, length: number): Uint8Array {
  const bytes = new DataView(new ArrayBuffer(12));
  bytes.setInt32(0, count, true);
  bytes.setFloat64(4, length, true);
  return new Uint8Array(bytes.buffer);
}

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

/**
 * Other programs follow what is counted before any length, also where only a style says it: lengths that somebody chose,
 * and those of a chosen list, say that nothing is counted any more. Where indents are given up, their letters go as well.
 * Null where nothing was counted.
 */
export function withoutLetters(
  own: CParaInd,
  chosen: readonly (Indents | CParaInd | undefined)[],
  shown: CParaInd,
  isDeleting = false,
): CParaInd | null {
  const counted = indents.map(([name, item]) => {
    const isChosen = chosen.some((lengths) => typeof lengths?.[name] === 'number');
    return { name, item, isEnded: isChosen && keptBytes(shown, item), isGone: isDeleting && keptBytes(own, item) };
  });
  const gone = counted.flatMap(({ item, isGone }) => (isGone ? item : []));
  const ended = counted.flatMap(({ name, item, isEnded }): KeptItem[] =>
    isEnded ? [{ item, bytes: countOfLetters(0, own[name] ?? 0) }] : [],
  );
  if (!ended.length && !gone.length) return null;
  const result = own.Copy();
  const kept = mergeKept(
    own.kept?.filter(({ item }) => !(gone as readonly number[]).includes(item)),
    ended,
  );
  result.kept = kept.length ? kept : undefined;
  return result;
}

/** The same for the space before and after a paragraph, which can be automatic, too. */
export function endOtherSpaces(
  own: ParaSpacing,
  chosen: Fields<ParaSpacing>,
  before: ParaSpacing,
  shown: ParaSpacing,
): void {
  for (const side of ['Before', 'After'] as const) {
    if (typeof chosen[side] !== 'number') continue;
    const [automatic, counted] = [`${side}AutoSpacing`, `${side}Lines`] as const;
    if (shown[automatic] || before[automatic] !== undefined) own[automatic] = chosen[automatic] ?? false;
    if (shown[counted] || before[counted] !== undefined) own[counted] = chosen[counted] ?? 0;
  }
}
