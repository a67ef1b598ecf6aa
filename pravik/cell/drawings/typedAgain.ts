import { historydescription_Document_AddLetter } from '../../common/base/codes/historyDescriptions.ts';
import { para_End, para_Space } from '../../common/base/codes/paraItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { type DrawingPlace, placeInDrawings, Signs, textAt } from './drawingPlaces.ts';
import type { SheetTexts } from './SheetTexts.ts';

// Two write in the same drawing at the same moment. Drawings travel whole: who was later finds another one in the place of
// his, and types once more there what he had typed.

/** A text of a drawing, and what stood in it. */
export interface WrittenText {
  readonly sheet: Worksheet;
  readonly place: DrawingPlace;
  readonly signs: Signs;
}

/** The text with the cursor as it is now. */
export function writtenText({ layer, targetContent }: SheetTexts): WrittenText | null {
  const { sheet } = layer.view;
  const place = targetContent && placeInDrawings(layer);
  return sheet && place ? { sheet, place, signs: new Signs(targetContent) } : null;
}

/** The letters of a piece of text; null where there is more in it than letters and ends of lines. */
function linesOf(signs: readonly number[]): number[][] | null {
  const lines: number[][] = [[]];
  for (const sign of signs)
    if (sign > 0) lines.at(-1)!.push(sign);
    else if (sign === -para_Space) lines.at(-1)!.push(32);
    else if (sign === -para_End) lines.push([]);
    else return null;
  return lines;
}

/** Makes the same of a text as it is by now. False where that can't be done: its letters are gone, or others than these. */
export function typeAgain(texts: SheetTexts, { sheet, place, signs }: WrittenText, after: Signs): boolean {
  const text = texts.layer.view.sheet === sheet ? textAt(sheet, place) : null;
  const { start, removed, added } = signs.differenceTo(after);
  const lines = linesOf(added);
  if (!text || !lines) return false;
  const now = new Signs(text);
  const from = now.follow(signs, start);
  if (!now.has(removed, from)) return false;
  const type = (): void => {
    if (removed.length) {
      text.SetSelectionByContentPositions(now.positionAt(from), now.positionAt(from + removed.length));
      texts.removeAtCursor(1, false);
    } else text.SetContentPosition(now.positionAt(from), 0, 0);
    for (const [index, letters] of lines.entries()) {
      if (index > 0) texts.AddNewParagraph();
      if (letters.length) texts.EnterText(letters);
    }
  };
  const isHere = texts.targetContent === text;
  if (!isHere) texts.layer.enterText(text);
  texts.edit(historydescription_Document_AddLetter, type);
  if (!isHere) texts.stopText();
  return true;
}
