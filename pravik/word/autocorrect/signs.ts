import { reviewtype_Add } from '../../common/base/codes/textFormatting.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { createTextElement } from '../run/runContent.ts';
import type { CRunWithPosition } from '../run/runRecords.ts';

/** Where something stands in a paragraph; null when it is gone. */
export function placeOf(paragraph: Paragraph, sign: CRunElementBase | null): CRunWithPosition | null {
  let place: CRunWithPosition | null = null;
  if (!sign) return place;
  paragraph.CheckRunContent((run) => {
    const at = run.Content.indexOf(sign);
    if (at >= 0) place = { Run: run, Pos: at };
    return at >= 0;
  });
  return place;
}

const isWritable = (run: ParaRun): boolean => !run.isTracked() || run.CanDeleteInReviewMode();

/** What the person did not just write is struck out, and the new text stands behind it. */
function createRunBehind(paragraph: Paragraph, { Run: struck }: CRunWithPosition): CRunWithPosition {
  const run = paragraph.createRun();
  run.Set_Pr(struck.Pr.Copy());
  run.SetReviewType(reviewtype_Add);
  struck.Parent!.AddToContent(struck.GetPosInParent() + 1, run);
  return { Run: run, Pos: 0 };
}

/** Changes the text of a paragraph. The cursor stays behind the sign that it was behind, or behind what replaced that. */
export function keepCursor(paragraph: Paragraph, change: () => CRunElementBase | null | undefined): void {
  const before = paragraph.GetPrevRunElement();
  const last = change();
  paragraph.RemoveSelection();
  const place = placeOf(paragraph, before) ?? placeOf(paragraph, last ?? null);
  if (!place) {
    paragraph.MoveCursorToStartPos(false);
    return;
  }
  paragraph.finishRemoval(place.Run, place.Pos + 1);
}

/** Puts characters in the place of signs that follow one another. They look as the first of these did. */
export function replaceSigns(
  paragraph: Paragraph,
  signs: readonly CRunElementBase[],
  codePoints: readonly number[],
): void {
  keepCursor(paragraph, () => {
    const added = codePoints.flatMap((codePoint) => createTextElement(codePoint) ?? []);
    const insert = ({ Run, Pos }: CRunWithPosition): void => {
      for (const [index, element] of added.entries()) Run.Add_ToContent(Pos + index, element, true);
    };
    const places = signs.flatMap((sign) => placeOf(paragraph, sign) ?? []);
    const own = places.find(({ Run }) => isWritable(Run));
    if (own) insert(own);
    let behind: CRunWithPosition | null = null;
    for (const sign of signs) {
      const place = placeOf(paragraph, sign);
      if (place) behind = place.Run.removeElements(place.Pos, 1);
    }
    if (!own && behind && added.length) insert(createRunBehind(paragraph, behind));
    return added.at(-1);
  });
}
