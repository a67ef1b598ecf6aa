import type { WorksheetRange } from '../sheet/ranges/WorksheetRange.ts';
import { getStringFromMultiText } from '../strings/CMultiTextElem.ts';
import { retypePieces } from '../strings/editedPieces.ts';
import { Font } from '../styles/Font.ts';

/** Gives some letters of a cell a look, or the whole cell. */
export type Dress = (range: WorksheetRange, letters: { readonly start: number; readonly end: number } | null) => void;

/** What the letters look like that are typed next, and the text into which they come. */
export interface NextLook {
  readonly text: string;
  readonly caret: number;
  readonly change: (font: Font) => void;
  readonly dress: Dress;
  /** Takes the look from the cell, which had it as long as nothing more was typed. */
  undress?: ((range: WorksheetRange) => void) | undefined;
  isWorn?: boolean;
}

const inTurn =
  <Args extends unknown[]>(first: (...args: Args) => void, second: (...args: Args) => void) =>
  (...args: Args): void => {
    first(...args);
    second(...args);
  };

/** Who chooses several looks, one after the other, means them all. */
export const nextLook = (
  text: string,
  caret: number,
  change: NextLook['change'],
  dress: Dress,
  former: NextLook | null,
): NextLook => ({
  text,
  caret,
  change: former ? inTurn(former.change, change) : change,
  dress: former ? inTurn(former.dress, dress) : dress,
  undress: former?.undress,
});

/** Whether a text has more letters where a look was chosen. */
export const isTypedOn = ({ text: before, caret }: NextLook, text: string): boolean =>
  text.length > before.length && text.startsWith(before.slice(0, caret)) && text.endsWith(before.slice(caret));

/** Whether letters with this look stand above or below the line. */
export function isRaising({ change }: NextLook): boolean {
  const font = new Font();
  change(font);
  return font.isSuperOrSubscript();
}

/** Gives letters the look back that they have now, also with others among them. */
export function lookKeeper(range: WorksheetRange): (range: WorksheetRange) => void {
  const [font, pieces] = range.ofFirstCell((cell) => [cell.getStyle()?.font ?? null, cell.textPieces() ?? []] as const);
  return (dressed) =>
    dressed._foreach((cell) => {
      cell.setFont(font);
      const text = cell.textPieces();
      if (text) cell.setTextPieces(retypePieces(pieces, getStringFromMultiText(text)));
    });
}
