import { c_oKweRelativeFromH, c_oKweRelativeFromV } from '../../common/base/codes/binary/documentDrawings.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import { type Point, stepAside } from '../../common/shapes/transfer/places.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';

interface PlaceInText extends Point {
  readonly page: number;
  readonly isAtCursor?: boolean;
}

/** Where floating drawings are to come in a text document: where a selected one stands, or else at the cursor. */
export function placeForDrawings(document: CDocument): PlaceInText | null {
  const controller = document.getGraphicController(document.CurPage);
  // The cursor may be in the text of a drawing, which no other one comes into.
  const around = document.targetContent && drawingOfText(document.targetContent);
  const selected = controller?.hasDrawings() ? controller.getSelectedArray()[0] : around;
  const holder = selected ? getParaDrawing(selected) : null;
  if (holder && !holder.Is_Inline()) return { x: holder.X, y: holder.Y, page: holder.PageNum };
  const caret = document.Get_TargetPos();
  return caret && { x: caret.X, y: caret.Y, page: caret.PageNum, isAtCursor: true };
}

/**
 * From where drawings are placed that come to the cursor, so that all of them are seen there, as they are turned: a cell
 * shows nothing beside it.
 */
function cornerAtCursor(drawings: readonly ParaDrawing[], { x, y }: Point, start: number, end: number): Point {
  const frames = drawings.map((drawing) => {
    const frame = drawing.seenFrame();
    const left = drawing.PositionH.Value + frame.x - drawing.X;
    return { left, right: left + frame.w, top: drawing.PositionV.Value + frame.y - drawing.Y };
  });
  const left = Math.min(...frames.map((frame) => frame.left));
  const width = Math.max(...frames.map(({ right }) => right)) - left;
  return { x: Math.max(start, Math.min(x, end - width)) - left, y: y - Math.min(...frames.map(({ top }) => top)) };
}

/** Puts drawings that came together to a place, above those that are there; they keep their distances. */
export function placeTogether(
  drawings: readonly ParaDrawing[],
  paragraph: Paragraph,
  place: PlaceInText,
  document: CDocument,
): void {
  const { page } = place;
  const floating = drawings.filter((drawing) => !drawing.Is_Inline());
  if (!floating.length) return;
  // In columns, several parts of a paragraph may stand on one page.
  const parts = paragraph.Pages.filter((_, part) => paragraph.GetAbsolutePage(part) === page);
  const { X, Y, XLimit } =
    parts.findLast((part) => part.X <= place.x && place.x <= part.XLimit) ?? parts[0] ?? paragraph;
  const { x, y } = place.isAtCursor ? cornerAtCursor(floating, place, X, XLimit) : place;
  const header = document.isEditingHeader() ? document.HdrFtr.CurHdrFtr : null;
  // Those of a header are on all of its pages.
  const there = header
    ? header.Content.GetAllDrawingObjects()
    : document.GetAllDrawingObjects().filter((drawing) => drawing.PageNum === page);
  const others = there.filter((drawing) => !drawing.Is_Inline() && !drawings.includes(drawing));
  const places = floating.map(({ PositionH, PositionV }) => ({ x: x + PositionH.Value, y: y + PositionV.Value }));
  const shift = stepAside(
    places,
    others.map(({ X, Y }) => ({ x: X, y: Y })),
  );
  for (const [index, drawing] of floating.entries()) {
    const place = places[index]!;
    drawing.Set_PositionH(c_oKweRelativeFromH.Column, false, place.x + shift - X);
    drawing.Set_PositionV(c_oKweRelativeFromV.Paragraph, false, place.y + shift - Y);
  }
  const fromBelow = floating.toSorted((first, second) => first.RelativeHeight - second.RelativeHeight);
  for (const drawing of fromBelow) drawing.bringToTop();
}
