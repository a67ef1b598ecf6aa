import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { roundOf } from '../timing/EffectSequences.ts';

/** Text comes or goes letter by letter, or word by word. */
export interface Pace {
  /** Milliseconds from one piece to the next. */
  readonly gap: number;
  readonly isByWord: boolean;
  /** The last piece comes first. */
  readonly isBackwards: boolean;
}

/** How the text of an effect comes; null where all of it comes at once. */
export function paceOf(effect: string): Pace | null {
  const [, tag = '', rest = ''] = /<p:iterate\b([^>]*)>([\s\S]*?)<\/p:iterate>/.exec(effect) ?? [];
  const type = /\btype="(lt|wd)"/.exec(tag)?.[1];
  const [, unit, value] = /<p:tm(Abs|Pct)\b[^>]*\bval="(\d+)"/.exec(rest) ?? [];
  // Shares of the effect count in thousandths of a hundredth.
  const gap = unit === 'Pct' ? (roundOf(effect) * Number(value)) / 100_000 : Number(value ?? 0);
  if (!type || !gap) return null;
  return { gap, isByWord: type === 'wd', isBackwards: /\bbackwards="(?:1|true)"/.test(tag) };
}

export interface PacedText {
  CheckRunContent(check: (run: ParaRun) => boolean): boolean;
}

/** What comes together, in the order in which it comes. */
export function piecesOf(texts: readonly PacedText[], { isByWord, isBackwards }: Pace): CRunElementBase[][] {
  const pieces: CRunElementBase[][] = [];
  for (const text of texts) {
    let isNew = true;
    text.CheckRunContent(({ Content }) => {
      for (const element of Content) {
        // Spaces belong to what stands before them.
        const isSpace = !element.IsText() && !element.IsDrawing();
        if (!isSpace && (isNew || !isByWord)) pieces.push([]);
        isNew = isSpace;
        pieces.at(-1)?.push(element);
      }
      return false;
    });
  }
  return isBackwards ? pieces.reverse() : pieces;
}
