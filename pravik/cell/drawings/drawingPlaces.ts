import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import type { CaretRecord } from '../../word/paragraph/caret/paragraphCaret.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { DocumentPosition } from '../../word/sections/CompareDocumentPositions.ts';
import { caretAt } from '../../word/view/caretAt.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { DrawingBase } from './DrawingBase.ts';
import type { DrawingObjects } from './DrawingObjects.ts';

// Everybody has objects of his own for the drawings of a sheet. What is the same for all are the numbers that drawings have in
// the file, the order of what they consist of, and the signs of their texts.

/** A drawing with the members that it has as a group. */
export const partsOf = (top: CGraphicObjectBase): CGraphicObjectBase[] =>
  top instanceof CGroupShape ? [top, ...top.getArrGraphicObjects()] : [top];
export const textsIn = (drawing: CGraphicObjectBase): readonly CDocumentContentBase[] =>
  drawing instanceof CChartSpace ? drawing.getTitleTexts() : [drawing.getDocContent() ?? []].flat();

/** So many signs on both sides tell a place. */
const farthest = 30;

/** The signs of a text, one after the other, and the runs that they stand in. */
export class Signs {
  private readonly runs: ParaRun[] = [];
  private readonly all: readonly number[];

  constructor(text: CDocumentContentBase) {
    for (const paragraph of text.GetAllParagraphs({ All: true }))
      paragraph.CheckRunContent((run) => {
        this.runs.push(run);
        return false;
      });
    this.all = this.runs.flatMap(({ Content }) =>
      Content.map((sign) => (sign.IsText() ? sign.GetCodePoint() : -sign.Type)),
    );
  }

  placeOf(position: DocumentPosition): number {
    const { Class, Position = 0 } = position.at(-1) ?? {};
    let place = 0;
    for (const run of this.runs) {
      if (run === Class) return place + Position;
      place += run.Content.length;
    }
    return place;
  }
  positionAt(place: number): DocumentPosition {
    let Position = Math.min(place, this.all.length - 1);
    const run = this.runs.find(({ Content }) => {
      // Behind the end of a paragraph the next one begins.
      const isIn = Position < Content.length || (Position === Content.length && !Content.at(-1)?.IsParaEnd());
      if (!isIn) Position -= Content.length;
      return isIn;
    });
    return run ? [...run.GetDocumentPositionFromObject(), { Class: run, Position }] : [];
  }

  /** Whether these signs stand at a place. */
  has(signs: readonly number[], place: number): boolean {
    return signs.every((sign, index) => this.all[place + index] === sign);
  }
  /** What has been replaced where this text has become another one. */
  differenceTo({ all: next }: Signs): { start: number; removed: readonly number[]; added: readonly number[] } {
    const { all } = this;
    const shorter = Math.min(all.length, next.length);
    let start = 0;
    while (start < shorter && all[start] === next[start]) start++;
    let end = 0;
    while (end < shorter - start && all.at(-1 - end) === next.at(-1 - end)) end++;
    return { start, removed: all.slice(start, all.length - end), added: next.slice(start, next.length - end) };
  }

  /** Where a place of the former text is: it stays with the letters before it, or else with those behind it. */
  follow(former: Signs, place: number): number {
    const [before, now] = [former.all, this.all];
    const isSame = (from: number, to: number, shift: number): boolean => {
      for (let at = from; at < to; at++) if (before[at] !== now[at + shift]) return false;
      return true;
    };
    const shift = now.length - before.length;
    if (isSame(0, place, 0)) return place;
    if (place + shift >= 0 && isSame(place, before.length, shift)) return place + shift;
    // Both sides have changed: it is where most of what stood around it is.
    const likeness = (at: number, step: 1 | -1): number => {
      const start = step > 0 ? 0 : -1;
      let count = 0;
      while (count < farthest && before[place + start + step * count] === now[at + start + step * count]) count++;
      return count;
    };
    let best = Math.min(place, now.length);
    let most = likeness(best, -1) + likeness(best, 1);
    for (let at = 0; at <= now.length; at++) {
      const like = likeness(at, -1) + likeness(at, 1);
      if (like > most) [best, most] = [at, like];
    }
    return best;
  }
}

/**
 * The number of a drawing; then, for somebody who writes in it, the member of the group, the text of that, and how many signs
 * are before the cursor.
 */
export type DrawingPlace = readonly [number] | readonly [number, part: number, text: number, sign: number];

/** Where the person is in the drawings of the sheet; null while he works with cells. */
export function placeInDrawings({ controller, texts, isActive }: DrawingObjects): DrawingPlace | null {
  const text = texts.targetContent;
  const owner = text && drawingOfText(text);
  const top = owner?.group?.getMainGroup() ?? owner ?? controller.selectedObjects[0];
  const number = isActive ? (top?.getFormatId() ?? null) : null;
  if (!top || number === null) return null;
  if (!text || !owner) return [number];
  const sign = new Signs(text).placeOf(text.GetContentPosition(text.IsSelectionUse(), false));
  return [number, partsOf(top).indexOf(owner), textsIn(owner).indexOf(text), sign];
}

/** The text of a drawing in which somebody writes. */
export function textAt(sheet: Worksheet, [number, part, text]: DrawingPlace): CDocumentContentBase | null {
  const drawing = sheet.Drawings.find(({ graphicObject }) => graphicObject?.getFormatId() === number)?.graphicObject;
  const owner = drawing && part !== undefined ? partsOf(drawing)[part] : undefined;
  return (owner && textsIn(owner)[text!]) ?? null;
}

/** What is there: the drawing, and where the cursor stands in its text. */
export function findDrawingPlace(
  sheet: Worksheet,
  place: DrawingPlace,
): { readonly drawing: DrawingBase; readonly caret: CaretRecord | null } | null {
  const [number, , , sign] = place;
  const drawing = sheet.Drawings.find(({ graphicObject }) => graphicObject?.getFormatId() === number);
  if (!drawing?.isShown) return null;
  const text = textAt(sheet, place);
  return { drawing, caret: text ? caretAt(new Signs(text).positionAt(sign!)) : null };
}
