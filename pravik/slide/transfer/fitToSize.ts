import { emuPerMM } from '../../common/base/units.ts';
import { CSrcRect } from '../../common/format/fills/CSrcRect.ts';
import { CLn } from '../../common/format/lines/CLn.ts';
import { checkNormalRotate } from '../../common/format/shape/rotation.ts';
import { CTableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { withMembers } from '../../common/shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { scaledLevels, scaleTexts } from '../../common/shapes/transfer/scaleTexts.ts';
import type { MasterSlide } from '../model/MasterSlide.ts';
import type { Slide } from '../model/Slide.ts';
import type { SlideLayout } from '../model/SlideLayout.ts';

// Slides of another format. What stands on them keeps its proportions; places for text, masters, and what reaches from
// edge to edge, are stretched with the page.

export interface SlideSize {
  readonly Width: number;
  readonly Height: number;
}

/** How a page becomes another one. */
interface Change {
  readonly from: SlideSize;
  readonly to: SlideSize;
  readonly across: number;
  readonly down: number;
  /** What fits on the page with its proportions. */
  readonly both: number;
}

/** In millimetres: what ends so near to an edge reaches it. */
const nearEdge = 1;
const isNone = (factor: number): boolean => Math.abs(factor - 1) < 0.005;

const reachesAcross = (start: number, length: number, room: number): boolean =>
  start <= nearEdge && start + length >= room - nearEdge;

/** Places for text go with the page; what a master draws belongs to them. */
const isStretchedOnSlide = (drawing: CGraphicObjectBase): boolean =>
  drawing.isPlaceholder() && drawing instanceof CShape;

/** Comments stay with what they stand on. */
function fitComments(slide: Slide, { from, to, across, down, both }: Change): void {
  if (!slide.comments.length) return;
  const moved = slide.comments.map((comment) => {
    const { x, y } = comment;
    const drawing = slide.cSld.spTree.findLast((one) => {
      const frame = one.getFrame();
      const [left, top] = [x - frame.x, y - frame.y];
      return left > -nearEdge && top > -nearEdge && left < frame.extX && top < frame.extY;
    });
    if (drawing && isStretchedOnSlide(drawing)) return comment.movedTo(x * across, y * down);
    const place = (start: number, room: number, newRoom: number): number =>
      Math.max(0, newRoom / 2 + (start - room / 2) * both);
    return comment.movedTo(place(x, from.Width, to.Width), place(y, from.Height, to.Height));
  });
  slide.setComments(moved);
}

/** Moves and scales a drawing. On a slide, drawings keep their distances from each other; pictures of a master go with the page. */
function fitDrawing(drawing: CGraphicObjectBase, change: Change, isOnSlide: boolean): void {
  const xfrm = drawing.spPr?.xfrm;
  if (!xfrm?.isNotNull()) return;
  const { from, to, across, down, both } = change;
  const { offX, offY, extX, extY } = xfrm as { offX: number; offY: number; extX: number; extY: number };
  // A drawing that is turned by a quarter shows its height from left to right.
  const isTurned = !checkNormalRotate(xfrm.rot ?? 0);
  const [width, height] = isTurned ? [extY, extX] : [extX, extY];
  const [left, top] = [offX + (extX - width) / 2, offY + (extY - height) / 2];
  const isStretched = isOnSlide ? isStretchedOnSlide(drawing) : !(drawing instanceof CImageShape);
  const isWide = reachesAcross(left, width, from.Width);
  const isHigh = reachesAcross(top, height, from.Height);
  const kw = isStretched || isWide ? across : both;
  const kh = isStretched || isHigh ? down : both;
  const place = (start: number, length: number, k: number, isOwn: boolean, room: number, newRoom: number): number => {
    const middle = start + length / 2;
    if (isOwn) return middle * k;
    return isOnSlide ? newRoom / 2 + (middle - room / 2) * k : (middle * newRoom) / room;
  };
  const x = place(left, width, kw, isStretched || isWide, from.Width, to.Width);
  const y = place(top, height, kh, isStretched || isHigh, from.Height, to.Height);
  const [ownWidth, ownHeight] = isTurned ? [kh, kw] : [kw, kh];
  drawing.changeSize(ownWidth, ownHeight);
  // A picture along an edge shows less of itself; one that fills the page is stretched with that.
  if (drawing instanceof CImageShape && isWide !== isHigh) cropBy(drawing, ownWidth / ownHeight);
  if (drawing instanceof CGraphicFrame) scaleTable(drawing, kw, kh);
  xfrm.setOffX(x - (extX * ownWidth) / 2);
  xfrm.setOffY(y - (extY * ownHeight) / 2);
}

/** Where a frame has become broader or narrower than high, by a factor, the picture in it keeps its proportions. */
export function cropBy(picture: CImageShape, factor: number): void {
  const { l = 0, t = 0, r = 100, b = 100 } = picture.getBlipFill()?.srcRect ?? {};
  const [x, y] = [((r - l) * (1 - Math.min(1, factor))) / 2, ((b - t) * (1 - Math.min(1, 1 / factor))) / 2];
  picture.setSrcRect(new CSrcRect(l + x, t + y, r - x, b - y));
}

export function scaleTable({ graphicObject: table }: CGraphicFrame, kw: number, kh: number): void {
  if (!table) return;
  table.SetTableGrid(table.TableGrid.map((width) => width * kw));
  for (const row of table.Content) {
    const { Value, HRule } = row.Get_Height();
    if (Value) row.Set_Height(Value * kh, HRule);
    for (const cell of row.Content) {
      const width = cell.Pr.TableCellW;
      if (width?.W) cell.SetW(new CTableMeasurement(width.Type, width.W * kw));
    }
  }
}

/** On a poster, the lines of a small slide would be hairs, and their arrows dots. Placeholders take theirs from elsewhere. */
function scaleLines(drawings: readonly CGraphicObjectBase[], factor: number): void {
  for (const drawing of drawings.flatMap(withMembers)) {
    const { spPr } = drawing;
    if (!spPr || drawing.getKeeper()?.isSmartArtObject() || (drawing.isPlaceholder() && !spPr.ln?.w)) continue;
    drawing.recalculatePen();
    if (!drawing.pen?.isVisible()) continue;
    const line = spPr.ln?.createDuplicate() ?? new CLn();
    line.w = Math.round(drawing.pen.getWidthMM() * emuPerMM * factor);
    spPr.setLn(line);
  }
}

function scaleStyles(master: MasterSlide, factor: number): void {
  const styles = master.txStyles?.createDuplicate();
  if (!styles) return;
  for (const name of ['titleStyle', 'bodyStyle', 'otherStyle'] as const)
    if (styles[name]) styles[name] = scaledLevels(styles[name], factor);
  master.setTxStyles(styles);
}

/** Fits slides, with all that they are made after, to the size of other slides. */
export function fitToSize(
  slides: readonly Slide[],
  layouts: readonly SlideLayout[],
  masters: readonly MasterSlide[],
  from: SlideSize,
  to: SlideSize,
): void {
  if (!(from.Width > 0 && from.Height > 0)) return;
  const [across, down] = [to.Width / from.Width, to.Height / from.Height];
  if (isNone(across) && isNone(down)) return;
  const change: Change = { from, to, across, down, both: Math.min(across, down) };
  for (const slide of slides) fitComments(slide, change);
  // Texts first: what they take from their masters must not have changed yet.
  if (!isNone(change.both)) {
    for (const { cSld } of [...slides, ...layouts, ...masters]) {
      scaleTexts(cSld.spTree, change.both);
      scaleLines(cSld.spTree, change.both);
    }
    for (const master of masters) scaleStyles(master, change.both);
  }
  for (const [pages, isOnSlide] of [
    [slides, true],
    [[...layouts, ...masters], false],
  ] as const)
    for (const { cSld } of pages) for (const drawing of cSld.spTree) fitDrawing(drawing, change, isOnSlide);
}
