import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import type { DocumentPosition } from '../../word/sections/CompareDocumentPositions.ts';
import type { DrawingObjects } from './DrawingObjects.ts';
import { partsOf, Signs, textsIn } from './drawingPlaces.ts';

// A drawing that others have changed is read anew: its objects are other ones, and its text may be longer or shorter. What
// somebody has selected is found again by the numbers that drawings have in the file, and the cursor by the letters around it.

/** Remembers the cursor, or the selection, of the former text. The answer puts it there in another one. */
function holdCursor(former: CDocumentContentBase): (next: CDocumentContentBase) => void {
  const isSelected = former.IsSelectionUse();
  const areWords = former.GetCurrentParagraph()?.areWordsChosen();
  const before = new Signs(former);
  const [start, end] = [true, false].map((isStart) =>
    before.placeOf(former.GetContentPosition(isSelected, isStart)),
  ) as [number, number];
  return (next) => {
    const now = new Signs(next);
    const placeOf = (place: number): DocumentPosition => now.positionAt(now.follow(before, place));
    if (isSelected) next.SetSelectionByContentPositions(placeOf(start), placeOf(end));
    else next.SetContentPosition(placeOf(start), 0, 0);
    if (areWords) next.GetCurrentParagraph()?.keepWordsChosen();
  };
}

/**
 * Called after changes that may have put other objects in the place of selected drawings: selects these, and goes on in the same
 * text. False where somebody was in a text that is gone.
 */
export function followDrawings(layer: DrawingObjects): boolean {
  const { controller, texts, view } = layer;
  const { selectedObjects: selected, selection } = controller;
  const { groupSelection: group } = selection;
  const text = texts.targetContent;
  if (selected.every((drawing) => layer.hasDrawing(drawing))) return true;
  const now = layer.getDrawingObjects();
  const successorOf = (part: CGraphicObjectBase): CGraphicObjectBase | undefined => {
    const top = part.group?.getMainGroup() ?? part;
    const number = top.getFormatId();
    const isHere = top.worksheet === view.sheet;
    const next = now.includes(top) ? top : now.find((one) => isHere && one.getFormatId() === number);
    if (next || !isHere) return next && partsOf(next)[partsOf(top).indexOf(part)];
    // It has come into a group, or out of one.
    const own = part.getFormatId();
    return own === null ? undefined : now.flatMap(partsOf).find((one) => one.getFormatId() === own);
  };
  const owner = text && drawingOfText(text);
  const nextOwner = owner && successorOf(owner);
  const nextText = nextOwner && textsIn(nextOwner)[textsIn(owner).indexOf(text)];
  const next = [...selected, ...(group?.selectedObjects ?? [])].flatMap((one) => successorOf(one) ?? []);
  // Nothing is selected in a text that people have left.
  const placeCursor = text && holdCursor(text);
  texts.stopText();
  controller.resetSelectionState();
  if (nextText) {
    layer.enterText(nextText);
    controller.selectText(nextText, 0);
    placeCursor?.(nextText);
    return true;
  }
  for (const drawing of next) controller.selectMember(drawing, 0);
  // Nothing is selected any more: the cells have the keys again. What somebody goes on writing is not meant for them.
  if (text === null && !layer.isActive && layer.pointer.hasKeys) view.focus();
  return text === null;
}
