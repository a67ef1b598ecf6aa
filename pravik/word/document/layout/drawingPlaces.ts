import {
  c_oKweRelativeFromV,
  drawing_Anchor,
  WRAPPING_TYPE_NONE,
} from '../../../common/base/codes/binary/documentDrawings.ts';
import { History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { getParaDrawing } from '../../../common/format/shape/getParaDrawing.ts';
import { UniNvPr } from '../../../common/format/shape/nonVisual.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../../common/shapes/objects/CShape.ts';
import { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import type { CDocument } from '../CDocument.ts';

/** What must be seen of a drawing so that a finger can take it, in millimetres. */
const leastSeen = 5;
/** Drawings that count from their text go to another page with that. */
const fromPage: readonly number[] = [
  c_oKweRelativeFromV.Page,
  c_oKweRelativeFromV.Margin,
  c_oKweRelativeFromV.TopMargin,
];

/** What holds a drawing itself: a member of a group has none, but may have had one. */
const ownHolder = ({ parent }: CGraphicObjectBase): ParaDrawing | null => getParaDrawing({ parent });

/** A member of a group says itself what it is called, what it shows and where it leads. Until then, its holder did. */
function takeNames(member: CGraphicObjectBase): void {
  const holder = ownHolder(member);
  if (!holder) return;
  if (member instanceof CShape && !member.nvSpPr) member.setNvSpPr(new UniNvPr());
  member.getCNvProps()?.setFromOther(holder.docPr);
}

/** Floating drawings of a document give way to others, and lie one above the other. */
export const drawingPlaces = methodsOf<CDocument>()({
  /** The new ones hang from the text where the first of the old ones did, and stand to it as that stood. */
  replaceDrawingsInText(old: readonly CGraphicObjectBase[], added: readonly CGraphicObjectBase[]): void {
    const holders = old.map(ownHolder).filter((holder) => holder !== null);
    const first = holders.at(-1);
    const run = first?.Get_Run();
    const paragraph = first?.Get_ParentParagraph();
    if (!first || !run || !paragraph) return;
    const at = first.GetInRunPos();
    const { PageNum: page } = first;
    const placed = added.map((object) => {
      const { offX, offY, extX, extY } = object.spPr!.xfrm!;
      const holder = new ParaDrawing(extX!, extY!, null, this.DrawingDocument, first.DocumentContent, paragraph);
      holder.takePlacement(first);
      holder.Set_BehindDoc(first.behindDoc);
      holder.Set_RelativeHeight(first.RelativeHeight);
      object.setParent(holder);
      holder.Set_GraphicObject(object);
      const names = object.getCNvProps();
      if (names) holder.docPr.setFromOther(names);
      return [holder, offX!, offY!] as const;
    });
    for (const object of old) if (object.group) takeNames(object);
    for (const [index, [holder]] of placed.entries()) run.AddToContent(at + index, holder);
    for (const holder of holders) {
      // What it held lives on.
      holder.bNotPreDelete = true;
      holder.Remove_FromDocument(false);
      holder.bNotPreDelete = false;
    }
    for (const [holder, x, y] of placed) {
      holder.CheckWH();
      holder.Set_XY(x, y, paragraph, page, true);
    }
  },

  /** Drawings that stand on the current page come into the text beside them, and float before it. The cursor stays. */
  addFloatingDrawings(added: readonly CGraphicObjectBase[]): void {
    const { CurPage: page } = this;
    const header = this.isEditingHeader() ? this.HdrFtr.CurHdrFtr?.Content : null;
    for (const object of added) {
      const { offX, offY, extX, extY } = object.spPr!.xfrm!;
      const near = header
        ? header.Get_NearestPos(header.getPageOn(page), offX!, offY!, true)
        : this.mainText('Get_NearestPos', page, offX!, offY!, true);
      if (!near || this.isDropRefused(near)) continue;
      const holder = new ParaDrawing(extX!, extY!, null, this.DrawingDocument, header ?? this, near.Paragraph);
      holder.Set_DrawingType(drawing_Anchor);
      holder.Set_WrappingType(WRAPPING_TYPE_NONE);
      holder.Set_BehindDoc(false);
      holder.bringToTop();
      holder.Set_Distance(3.2, 0, 3.2, 0);
      object.setParent(holder);
      holder.Set_GraphicObject(object);
      holder.CheckWH();
      holder.Set_XYForAdd(offX!, offY!, near, page);
      this.keepingDocumentState(() => holder.AddToDocument(near));
    }
  },

  /** Changes selected drawings. What is dragged off the paper comes back onto it: nobody would see it any more. */
  keepSelectedOnPaper(change: () => void): void {
    const selected = (): ParaDrawing[] =>
      (this.getGraphicController(this.CurPage)?.getSelectedArray() ?? []).flatMap((drawing) => {
        const holder = drawing.group ? null : getParaDrawing(drawing);
        return holder && !holder.Is_Inline() && !holder.isShapeChild() ? holder : [];
      });
    /** How far a drawing lies from where some of it would be seen. */
    const wayBack = ({ X, Y, Extent: { W, H }, PageNum }: ParaDrawing): [number, number] => {
      const section = this.getSectPrOfPage(PageNum);
      const back = (place: number, size: number, room: number): number =>
        place + size < leastSeen || place > room - leastSeen ? Math.max(0, Math.min(place, room - size)) - place : 0;
      return [back(X, W, section.GetPageWidth()), back(Y, H, section.GetPageHeight())];
    };
    const isSeen = (drawing: ParaDrawing): boolean => wayBack(drawing).every((way) => way === 0);
    const wereSeen = selected().every(isSeen);
    change();
    if (!wereSeen) return;
    for (const drawing of selected()) {
      const [x, y] = wayBack(drawing);
      if (x || y) drawing.Set_XY(drawing.X + x, drawing.Y + y, drawing.Get_ParentParagraph(), drawing.PageNum, true);
    }
  },

  /** Changes pages. Drawings that would lie beyond the edges of smaller paper come along: nobody could get hold of them. */
  keepDrawingsOnPaper(change: () => void): void {
    const floating = this.getAllTexts()
      .flatMap((text) => text.GetAllDrawingObjects([]))
      .filter((drawing) => !drawing.Is_Inline())
      .map((drawing) => ({ drawing, section: this.getSectPrOfPage(drawing.PageNum) }));
    const isSeen = ({ drawing: { X, Y }, section }: (typeof floating)[number]): boolean =>
      X < section.GetPageWidth() - leastSeen && Y < section.GetPageHeight() - leastSeen;
    const seen = floating.filter(isSeen);
    change();
    for (const one of seen) {
      if (isSeen(one)) continue;
      const { drawing, section } = one;
      const { X, Y, PositionH: across, PositionV: down } = drawing;
      const { W, H } = drawing.Extent;
      const back = (place: number, size: number, room: number): number =>
        Math.max(-place, Math.min(0, room - place - size));
      const [dx, dy] = [back(X, W, section.GetPageWidth()), back(Y, H, section.GetPageHeight())];
      if (dx && !across.Align && !across.Percent) drawing.Set_PositionH(across.RelativeFrom, false, across.Value + dx);
      if (dy && !down.Align && !down.Percent && fromPage.includes(down.RelativeFrom))
        drawing.Set_PositionV(down.RelativeFrom, false, down.Value + dy);
    }
  },

  /**
   * Boxes that have grown with their texts are saved as large as they are seen. Those whose texts are again as they were
   * keep the size that the file gave them.
   */
  withGrownBoxes<T>(save: () => T, drawings?: readonly ParaDrawing[]): T {
    const ownSizes: (() => void)[] = [];
    const grow = (): void => {
      for (const holder of drawings ?? this.GetAllDrawingObjects()) {
        const { GraphicObj: shape } = holder;
        if (!(shape instanceof CShape) || !shape.bCheckAutoFitFlag) continue;
        const { W, H } = holder.Extent;
        const xfrm = shape.frameForSize();
        const { extX, extY } = xfrm;
        const isAsBefore = History.IsTakenBack?.(shape.changedSince) ?? false;
        if (!isAsBefore && shape.checkExtentsByDocContent()) {
          holder.CheckWH();
          ownSizes.push(() => {
            xfrm.setExtX(extX);
            xfrm.setExtY(extY);
            holder.CheckWH();
            holder.setExtent(W, H);
          });
        }
        shape.bCheckAutoFitFlag = !isAsBefore;
      }
    };
    ExecuteNoHistory(grow, null, [], true);
    try {
      return save();
    } finally {
      const giveBack = (): void => {
        for (const ownSize of ownSizes) ownSize();
      };
      ExecuteNoHistory(giveBack, null, [], true);
    }
  },

  /** They exchange their heights; those that share one come apart. */
  orderDrawingsInText(ordered: readonly CGraphicObjectBase[]): void {
    const holders = ordered.map(ownHolder).filter((holder) => holder !== null);
    const heights = holders.map(({ RelativeHeight }) => RelativeHeight).sort((first, second) => first - second);
    let height = -1;
    for (const [index, holder] of holders.entries()) {
      height = Math.max(height + 1, heights[index]!);
      if (holder.RelativeHeight !== height) holder.Set_RelativeHeight(height);
    }
  },
});
