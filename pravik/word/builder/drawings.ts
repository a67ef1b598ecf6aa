/*
 * Attaches the script methods to the drawing wrappers of text documents as soon as it is loaded,
 * joining the shared tables with methods that need a place in the text. A drawing is tied to the
 * text by a ParaDrawing, its holder, and nearly everything about size, wrapping, position and
 * removal goes through that holder. Methods that need one answer false or null when it is absent.
 * Commands that work on a selection, such as ungrouping, first select their drawings through the
 * graphic controller of a page.
 */
import {
  drawing_Anchor,
  drawing_Inline,
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
  WRAPPING_TYPE_THROUGH,
  WRAPPING_TYPE_TIGHT,
  WRAPPING_TYPE_TOP_AND_BOTTOM,
} from '../../common/base/codes/binary/documentDrawings.ts';
import { break_Line, break_Page } from '../../common/base/codes/paraItems.ts';
import { anything, argument, oneOf } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, type Wrapper } from '../../common/builder/wrapper.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import { ApiChart, ApiGroup, ApiImage, ApiOleObject, ApiShape, ApiSmartArt, GetApiDrawing } from './drawingClasses.ts';
import { chartMethods, commonDrawing, factor, shapeMethods, size } from './drawingMethods.ts';
import { type ApiBlockLvlSdt, ApiDrawing, ApiParagraph, holderOf, private_GetLogicDocument } from './frame.ts';
import { wrapInControl } from './paragraph.ts';
import { borrowSelection, forgetSelection } from './personsSelection.ts';

/** Gives a new drawing what it can stand in a text by. */
export function placeable<Drawing extends CGraphicObjectBase>(
  drawing: Drawing,
  width: number,
  height: number,
): Drawing {
  // Holder and drawing are linked both ways: the holder becomes the drawing's parent, and the
  // drawing becomes the holder's graphic object. The drawing is returned, and callers reach the
  // holder through holderOf. Width and height are in millimetres.
  const document = private_GetLogicDocument();
  const holder = new ParaDrawing(width, height, null, document.DrawingDocument, null);
  holder.takeDocument(document);
  drawing.setParent(holder);
  holder.Set_GraphicObject(drawing);
  return drawing;
}

/**
 * The size is kept twice, in the drawing's own transform and in the extent of its holder. Both are
 * written together, so that the room kept in the text matches what is drawn.
 */
function resize({ Drawing }: ApiDrawing, width: number, height: number): boolean {
  Drawing.spPr?.xfrm?.setExtX(width);
  Drawing.spPr?.xfrm?.setExtY(height);
  const holder = holderOf(Drawing);
  holder?.setExtent(width, height);
  return true;
}

/**
 * A drawing without a transform counts as 0 by 0.
 */
const sizeOf = ({ Drawing }: ApiDrawing): [number, number] => {
  const { extX, extY } = Drawing.spPr?.xfrm ?? {};
  return [extX ?? 0, extY ?? 0];
};

/**
 * The order matters, since SetWrappingStyle unpacks the three by position: inline or anchored, the
 * way text wraps, and whether the drawing lies behind the text. "behind" and "inFront" differ only
 * in the last one.
 */
type Wrapping = readonly [place: number, wrap: number, isBehind: boolean];
const wrappings: Readonly<Record<string, Wrapping>> = {
  inline: [drawing_Inline, WRAPPING_TYPE_NONE, false],
  square: [drawing_Anchor, WRAPPING_TYPE_SQUARE, false],
  tight: [drawing_Anchor, WRAPPING_TYPE_TIGHT, true],
  through: [drawing_Anchor, WRAPPING_TYPE_THROUGH, true],
  topAndBottom: [drawing_Anchor, WRAPPING_TYPE_TOP_AND_BOTTOM, false],
  behind: [drawing_Anchor, WRAPPING_TYPE_NONE, true],
  inFront: [drawing_Anchor, WRAPPING_TYPE_NONE, false],
};

/** The drawings of the document in their order. */
export const allDrawings = (): CGraphicObjectBase[] =>
  private_GetLogicDocument()
    .GetAllDrawingObjects()
    .flatMap(({ GraphicObj }) => GraphicObj ?? []);

/**
 * The check for a negative index is needed: for a drawing outside the document indexOf gives -1,
 * and a step of 1 would then wrongly yield drawing 0. Stepping past either end reads undefined and
 * gives null.
 */
function neighbour({ Drawing }: ApiDrawing, step: number): ApiDrawing | null {
  const drawings = allDrawings();
  const index = drawings.indexOf(Drawing);
  const found = index < 0 ? undefined : drawings[index + step];
  return found ? GetApiDrawing(found) : null;
}

/** Selects drawings for a command, each on its page. */
export function selectDrawings(drawings: readonly CGraphicObjectBase[], isAdded = false) {
  // Needs at least one drawing, because the first one decides the page whose controller is used.
  // Drawings without a holder are selected on that same page. The result is null when the page has
  // no controller.
  const document = private_GetLogicDocument();
  borrowSelection(document);
  const page = holderOf(drawings[0]!)?.GetPageNum() ?? 0;
  const controller = document.getGraphicController(page);
  if (!controller) return null;
  if (!isAdded) controller.resetSelection();
  for (const one of drawings) controller.selectObject(one, holderOf(one)?.GetPageNum() ?? page);
  return controller;
}

const drawing = methodFor<ApiDrawing>();
const refused = { refused: false };

addWrapperMethods('ApiDrawing', ApiDrawing, 'drawing', {
  ...commonDrawing(allDrawings),
  SetSize: drawing(
    [size, size],
    (own, width, height) => {
      // Relative sizes are dropped first, so that the absolute width and height set next are the
      // ones that count.
      const holder = holderOf(own.Drawing);
      holder?.SetSizeRelH(null);
      holder?.SetSizeRelV(null);
      return resize(own, width, height);
    },
    refused,
  ),
  ScaleWidth: drawing(
    [factor],
    (own, by) => {
      // Only the width is multiplied: a drawing of 40 by 20 mm scaled by 1.5 becomes 60 by 20.
      // ScaleHeight does the same for the other side.
      const [extX, extY] = sizeOf(own);
      return resize(own, extX * by, extY);
    },
    refused,
  ),
  ScaleHeight: drawing(
    [factor],
    (own, by) => {
      const [extX, extY] = sizeOf(own);
      return resize(own, extX, extY * by);
    },
    refused,
  ),
  /** Another one like it, which stands in no text yet. */
  Copy: drawing([], ({ Drawing }) => {
    const copy = holderOf(Drawing)?.Copy().GraphicObj;
    return copy ? GetApiDrawing(copy) : null;
  }),
  SetWrappingStyle: drawing(
    [oneOf<Wrapping>(wrappings)],
    ({ Drawing }, [place, wrap, isBehind]) => {
      const holder = holderOf(Drawing);
      if (!holder) return false;
      // Has to be asked before the type is set, because afterwards the drawing is no longer
      // inline. Only a drawing that leaves the line goes to the top; one already anchored keeps
      // its place in the stack.
      if (holder.Is_Inline() && place === drawing_Anchor) holder.bringToTop();
      holder.Set_DrawingType(place);
      holder.Set_WrappingType(wrap);
      holder.Set_BehindDoc(isBehind);
      // Comes last, so the polygon is checked against the new wrapping.
      holder.Check_WrapPolygon();
      return true;
    },
    refused,
  ),
  InsertInContentControl: drawing([anything()], (own, kind): Wrapper | null => {
    const holder = holderOf(own.Drawing);
    if (!holder) return null;
    const placed = holder.GetParagraph();
    const paragraph = placed ?? private_GetLogicDocument().createParagraph();
    // A drawing that stands in no paragraph gets a new one, with a run that holds it, so that
    // there is something for the control to wrap.
    if (!placed) {
      const run = paragraph.createRun();
      run.AddToContent(0, holder);
      paragraph.AddToContent(0, run);
    }
    const control = wrapInControl(new ApiParagraph(paragraph), true) as ApiBlockLvlSdt;
    // Only the number 1 asks for the control; with anything else the script gets the drawing back.
    return kind === 1 ? control : own;
  }),
  Select: drawing([argument('boolean', (value) => value === true, false)], ({ Drawing }, isAlone) => {
    const document = private_GetLogicDocument();
    if (!holderOf(Drawing)?.IsUseInDocument()) return false;
    // Without an argument isAlone is false, so the drawing joins whatever is already selected.
    selectDrawings([Drawing], !isAlone);
    forgetSelection(document);
    document.UpdateSelection();
    return true;
  }),
  AddBreak: drawing(
    [
      argument('0 | 1', (kind) => (kind === 0 ? break_Page : kind === 1 ? break_Line : undefined)),
      argument('string', (place) => (place === 'before' ? 0 : place === 'after' ? 1 : undefined)),
    ],
    ({ Drawing }, kind, behind) => {
      const holder = holderOf(Drawing);
      const run = holder?.Get_Run();
      const index = holder && run ? run.Content.indexOf(holder) : -1;
      if (index < 0) return false;
      // The place was read as 0 or 1, which is added to the index. For a drawing at 2, "before"
      // puts the break at 2 and pushes the drawing to 3, while "after" puts the break at 3.
      run!.AddToContent(index + behind, new CRunBreak(kind));
      return true;
    },
    refused,
  ),
  GetNextDrawing: drawing([], (own) => neighbour(own, 1)),
  GetPrevDrawing: drawing([], (own) => neighbour(own, -1)),
  Delete: drawing([], ({ Drawing }) => {
    const holder = holderOf(Drawing);
    if (!holder?.IsUseInDocument()) return false;
    holder.Remove_FromDocument(false);
    return true;
  }),
});

addWrapperMethods('ApiShape', ApiShape, 'shape', shapeMethods);
addWrapperMethods('ApiImage', ApiImage, 'image', {});
addWrapperMethods('ApiOleObject', ApiOleObject, 'oleObject', {});

const group = methodFor<ApiGroup>();
addWrapperMethods('ApiGroup', ApiGroup, 'group', {
  Ungroup: group([], ({ Drawing }) => {
    // The controller ungroups what is selected, so the group is selected alone first, and
    // canUnGroup is asked only after that. A group that is not in the document yields false.
    const controller = holderOf(Drawing)?.IsUseInDocument() ? selectDrawings([Drawing]) : null;
    if (!controller?.canUnGroup()) return false;
    controller.unGroup();
    return true;
  }),
});
addWrapperMethods('ApiSmartArt', ApiSmartArt, 'smartArt', {});

addWrapperMethods('ApiChart', ApiChart, 'chart', chartMethods);
