import { c_oSerProp_rPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { FileStream } from '../../common/base/memory/FT_Stream2.ts';
import { keptBytes } from '../../common/base/records/keptItems.ts';
import { TwipsToMM } from '../../common/base/units.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CRunSpace } from './elements/CRunSpace.ts';
import { CRunText } from './elements/CRunText.ts';
import type { ParaRun } from './ParaRun.ts';

// Text can be made as wide as a length, whatever it says: its letters stand farther apart then, or closer together. Forms of
// East Asia set names and headings so.

/** Neighbouring runs that share a length, in millimetres. */
export interface FittedText {
  readonly id: number;
  readonly width: number;
  readonly runs: ParaRun[];
}

const numberOf = (textPr: CTextPr, item: number): number => {
  const bytes = keptBytes(textPr, item);
  return bytes ? new FileStream(bytes).GetLong() : 0;
};

/** Takes a run to the fitted texts of a paragraph: with the run before it, or as a new one. */
export function noteFittedText(texts: FittedText[], run: ParaRun): void {
  const textPr = run.Get_CompiledPr(false);
  const last = texts.at(-1);
  const width = textPr.kept ? TwipsToMM(numberOf(textPr, c_oSerProp_rPrType.FitText)) : 0;
  if (!(width > 0) || run.IsParaEndRun() || last?.runs.includes(run)) return;
  const id = numberOf(textPr, c_oSerProp_rPrType.FitTextId);
  if (last && id !== 0 && last.id === id) last.runs.push(run);
  else texts.push({ id, width, runs: [run] });
}

/**
 * Spreads letters over a width, the last one up to its end. Where they have no room, they become narrower. What else stands
 * between them has its size later, and stays as it is.
 */
export function fitLetters(runs: readonly ParaRun[], width: number): void {
  const elements = runs.flatMap(({ Content }) => Content);
  const letters = elements.filter(
    (element): element is CRunText | CRunSpace =>
      (element instanceof CRunText || element instanceof CRunSpace) && element.GetWidth() > 0,
  );
  const own = letters.reduce((sum, letter) => sum + letter.GetWidth(), 0);
  if (own <= width) {
    for (const letter of letters.slice(0, -1)) letter.Widen((width - own) / (letters.length - 1));
    return;
  }
  const scale = width / own;
  if (!(scale > 0)) return;
  for (const letter of letters) letter.Widen(letter.GetWidth() * (scale - 1));
  for (const run of runs) run.pressed = scale;
}
