import { KweWord } from '../../base/namespaces.ts';
import { bare, given, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { WordRecord } from '../../base/records/wordRecord.ts';
import type { CParaPr } from '../../formatting/paragraph/CParaPr.ts';
import { formatRecord } from '../base/formatRecord.ts';

/** The levels of a list, and behind them what holds for text outside of lists. */
const levelCount = 10;

type Levels = (CParaPr | null)[];

const emptyLevels = (): Levels => new Array<CParaPr | null>(levelCount).fill(null);

function overlaid(own: CParaPr | null, other: CParaPr | null | undefined): CParaPr | null {
  if (!own || !other) return other?.Copy() ?? own;
  own.Merge(other);
  return own;
}

/** Paragraphs of text documents do not compare what only drawings have: here everything counts. */
const isEqualLevel = (first: CParaPr | null, second: CParaPr | null): boolean =>
  first && second ? WordRecord.prototype.Is_Equal.call(first, second) : first === second;

/** A present flag for each level, and the level's formatting where there is one. */
const levelList: FieldKind<Levels> = {
  copy: (levels) => levels.map((level) => level?.Copy() ?? null),
  isEqual: (first, second) => first.every((level, i) => isEqualLevel(level, second[i] ?? null)),
  common: (first, second) =>
    first.map((level, i) => {
      const other = second[i];
      return level && other ? level.Copy().Compare(other) : null;
    }),
  overlay: (own, others) => own.map((level, i) => overlaid(level, others[i])),
  write(writer, levels) {
    for (let i = 0; i < levelCount; i++) {
      writer.WriteBool(!!levels[i]);
      levels[i]?.Write_ToBinary(writer);
    }
  },
  read(reader) {
    const paraPr = nested<CParaPr>(() => KweWord.CParaPr);
    return emptyLevels().map(() => (reader.GetBool() ? paraPr.read(reader, reader) : null));
  },
};

/** The paragraph formatting of a text in drawings, for each level of a list; each has the formatting of its text. */
export class TextListStyle extends formatRecord({ levels: given(bare(levelList), emptyLevels) }) {}

export const textListStyle: FieldKind<TextListStyle> = nested<TextListStyle>(() => TextListStyle);
