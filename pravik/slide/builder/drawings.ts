/*
 * Gives scripts the methods of drawings on slides: their place and size, their role as a
 * placeholder, links, selection, replacement and deletion, and the ungrouping of groups. The
 * wrappers hold the model object in `Drawing`, and `ownerOf` leads from there to the slide, layout
 * or master it belongs to. A parent does not mean that the drawing is placed, so methods that
 * change the owner's tree or the selection check that first. Changes of place and size go through
 * `placeDrawing`, because tables need more than a new frame.
 */
import {
  phType_body,
  phType_chart,
  phType_clipArt,
  phType_ctrTitle,
  phType_dgm,
  phType_dt,
  phType_ftr,
  phType_hdr,
  phType_media,
  phType_obj,
  phType_pic,
  phType_sldImg,
  phType_sldNum,
  phType_subTitle,
  phType_tbl,
  phType_title,
} from '../../common/base/codes/placeholders.ts';
import { anything, argument, wrapped } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import { CT_Hyperlink } from '../../common/format/CT_Hyperlink.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import {
  ApiChart,
  ApiGroup,
  ApiImage,
  ApiOleObject,
  ApiShape,
  ApiSmartArt,
} from '../../word/builder/drawingClasses.ts';
import { chartMethods, commonDrawing, emus, shapeMethods, size } from '../../word/builder/drawingMethods.ts';
import { ApiDrawing, ApiHyperlink } from '../../word/builder/frame.ts';
import { ParaHyperlink } from '../../word/fields/ParaHyperlink.ts';
import { Slide } from '../model/Slide.ts';
import type { SlideBase } from '../model/SlideBase.ts';
import { ApiPlaceholder, drawingsOfSlides, inEMU, presentationOf, slideWrapper } from './frame.ts';
import { isPlaced, removeDrawings } from './slides.ts';

/** What a place of a slide is for. */
const placeholderTypes = [
  ['body', phType_body],
  ['chart', phType_chart],
  ['clipArt', phType_clipArt],
  ['ctrTitle', phType_ctrTitle],
  ['diagram', phType_dgm],
  ['date', phType_dt],
  ['footer', phType_ftr],
  ['header', phType_hdr],
  ['media', phType_media],
  ['object', phType_obj],
  ['picture', phType_pic],
  ['sldImage', phType_sldImg],
  ['sldNumber', phType_sldNum],
  ['subTitle', phType_subTitle],
  ['table', phType_tbl],
  ['title', phType_title],
] as const;
/**
 * Words are matched exactly, case included, and an unknown one becomes a body.
 */
export const private_GetPlaceholderInnerType = (word: string): number =>
  placeholderTypes.find(([name]) => name === word)?.[1] ?? phType_body;
/**
 * The way back does not mirror that: a number outside the table gives 'unknown', which the
 * function above would turn into a body again.
 */
export const private_GetPlaceholderStrType = (type: number): string =>
  placeholderTypes.find(([, number]) => number === type)?.[0] ?? 'unknown';

const refused = { refused: false };

/**
 * The cast promises more than is known about the parent. That is why `ReplacePlaceholder` and
 * `Delete` ask for `cSld?.`, and `Select` and `Ungroup` test for `Slide`.
 */
const ownerOf = ({ parent }: CGraphicObjectBase): SlideBase | null => (parent as unknown as SlideBase | null) ?? null;
/** It stands on its slide, by itself or in a group. */
const isShown = (drawing: CGraphicObjectBase): boolean => isPlaced(drawing.group?.getMainGroup() ?? drawing);
const placeholderOf = (drawing: CGraphicObjectBase) => drawing.getUniNvProps()?.nvPr ?? null;

/** Places of one kind are told apart by their numbers. */
export function private_checkPlaceholders(owner: SlideBase, type: number | null): void {
  // The top level of the tree is searched, so placeholders inside groups are not counted. Missing
  // types are made null on both sides to be equal.
  const same = owner.cSld.spTree.flatMap((drawing) => {
    const ph = placeholderOf(drawing)?.ph;
    return ph && (ph.type ?? null) === type ? [ph] : [];
  });
  // A number that is missing or cannot be read counts as 0, and the leading 0 covers an empty
  // list. With '3' and two without a number, `last` starts at 3.
  let last = Math.max(0, ...same.map(({ idx }) => Number.parseInt(idx ?? '', 10) || 0));
  // Existing numbers stay as they are, because layouts and slides may be matched by them; the rest
  // follow the highest, here 4 and 5.
  for (const ph of same) if (!ph.idx) ph.setIdx(String(++last));
}

const placeholder = methodFor<ApiPlaceholder>();
addWrapperMethods('ApiPlaceholder', ApiPlaceholder, 'placeholder', {
  GetType: placeholder([], ({ Placeholder }) => private_GetPlaceholderStrType(Placeholder.type ?? phType_obj)),
});

type Frame = ReturnType<CGraphicObjectBase['getFrame']>;

/**
 * Shapes and pictures. `ReplacePlaceholder` uses the same test to decide who takes over looks and
 * rotation.
 */
const linkable = (drawing: CGraphicObjectBase): boolean => drawing instanceof CShape || drawing instanceof CImageShape;

/** A table is as large as its rows: what a script has written there counts at once. */
function frameOf(drawing: CGraphicObjectBase): Frame {
  if (drawing instanceof CGraphicFrame) {
    // The text is marked for a new measurement before the frame is recalculated; in the other
    // order the height would be that of the old text.
    drawing.recalcText();
    drawing.recalculate();
  }
  return drawing.getFrame();
}

/** Gives a drawing its place and its size. The rows and columns of a table take them: it is as large as they are. */
export function placeDrawing(drawing: CGraphicObjectBase, place: Partial<Frame>): void {
  // What `place` leaves out keeps its present value: `SetPosition` gives x and y, and the size
  // stays. A key that is there but undefined would override the present value, so callers omit
  // what they don't mean to change.
  const { x, y, extX, extY, rot, flipH, flipV } = { ...drawing.getFrame(), ...place };
  drawing.setTransformParams(x, y, extX, extY, rot, flipH, flipV);
  if (!(drawing instanceof CGraphicFrame)) return;
  drawing.recalculate();
  // The sizes come from `place` and not from the merged frame, so after `SetPosition` both are
  // undefined and the table is not asked to take a new size.
  drawing.resize(place.extX, place.extY);
}

const drawing = methodFor<ApiDrawing>();
addWrapperMethods('ApiDrawing', ApiDrawing, 'drawing', {
  ...commonDrawing(drawingsOfSlides),
  GetParent: drawing([], ({ Drawing }) => slideWrapper(ownerOf(Drawing))),
  GetPosX: drawing([], ({ Drawing }) => inEMU(Drawing.getFrame().x)),
  GetPosY: drawing([], ({ Drawing }) => inEMU(Drawing.getFrame().y)),
  GetWidth: drawing([], ({ Drawing }) => inEMU(frameOf(Drawing).extX)),
  GetHeight: drawing([], ({ Drawing }) => inEMU(frameOf(Drawing).extY)),
  SetPosition: drawing(
    [emus, emus],
    ({ Drawing }, x, y) => {
      placeDrawing(Drawing, { x, y });
      return true;
    },
    refused,
  ),
  SetSize: drawing(
    [size, size],
    ({ Drawing }, extX, extY) => {
      placeDrawing(Drawing, { extX, extY });
      return true;
    },
    refused,
  ),
  /** The drawing gets a place of its own kind: one record in two drawings would be one place. */
  SetPlaceholder: drawing(
    [wrapped([ApiPlaceholder])],
    ({ Drawing }, { Placeholder }) => {
      const record = placeholderOf(Drawing);
      if (!record) return false;
      record.setPh(Placeholder.createDuplicate());
      const owner = ownerOf(Drawing);
      // The numbering goes through the owner's tree, which a drawing that is not placed yet is not
      // part of.
      if (owner && isPlaced(Drawing)) private_checkPlaceholders(owner, Placeholder.type ?? null);
      return true;
    },
    refused,
  ),
  GetPlaceholder: drawing([], ({ Drawing }) => {
    const ph = placeholderOf(Drawing)?.ph;
    return ph ? new ApiPlaceholder(ph) : null;
  }),
  Select: drawing([argument('boolean', (value) => value === true, false)], ({ Drawing }, isAlone) => {
    const slide = ownerOf(Drawing);
    // Layouts and masters are refused here, and so is a drawing that has a parent but is not
    // placed. One inside a group counts through its outermost group.
    if (!(slide instanceof Slide) || !isShown(Drawing)) return false;
    const model = presentationOf();
    const page = model.GetSlideIndex(slide);
    // Text editing ends before the slide changes, and the selection is updated last, when the new
    // state is complete.
    model.leaveText();
    if (model.CurPage !== page) model.showSlide(page);
    // Without a literal `true` from the script the drawing joins what is selected already.
    if (isAlone) slide.graphicObjects.resetSelection();
    slide.graphicObjects.selectObject(Drawing, page);
    model.UpdateSelection();
    return true;
  }),
  ReplacePlaceholder: drawing(
    [wrapped([ApiDrawing])],
    ({ Drawing }, { Drawing: next }) => {
      const owner = ownerOf(Drawing);
      // The index is -1 for a drawing inside a group or off its slide, and such a drawing cannot
      // be replaced.
      const index = owner?.cSld?.spTree.indexOf(Drawing) ?? -1;
      if (!owner || index < 0 || !Drawing.isPlaceholder() || isPlaced(next)) return false;
      const { x, y, extX, extY, rot, flipH, flipV } = Drawing.getFrame();
      // What the place says of its looks holds for shapes and pictures there.
      const isTurned = linkable(next);
      if (isTurned && Drawing.spPr) next.spPr?.fullMerge(Drawing.spPr);
      // The record is duplicated for the reason given at `SetPlaceholder`. If the old drawing has
      // none, null clears that of the new one.
      placeholderOf(next)?.setPh(placeholderOf(Drawing)?.ph?.createDuplicate() ?? null);
      // Removing first and inserting at the same index keeps the order of the layers: with index 1
      // of three drawings, the third moves to 1 and is pushed back to 2.
      owner.removeFromSpTreeByPos(index);
      next.setBDeleted(false);
      owner.addToSpTreeToPos(index, next);
      // Both extents are given, so a table is resized to the placeholder. Drawings other than
      // shapes and pictures stand upright, whatever the rotation of the old one.
      placeDrawing(next, {
        x,
        y,
        extX,
        extY,
        rot: isTurned ? rot : 0,
        flipH: isTurned && flipH,
        flipV: isTurned && flipV,
      });
      return true;
    },
    refused,
  ),
  SetHyperlink: drawing([anything()], ({ Drawing }, given) => {
    const record = Drawing.getCNvProps();
    if (!linkable(Drawing) || !record) return false;
    // Both null and undefined take the link away, so calling the method without an argument does
    // so too.
    if (given === null || given === undefined) {
      record.setHlinkClick(null);
      return true;
    }
    const link = new CT_Hyperlink();
    if (given instanceof ApiHyperlink) {
      // Address and tip are copied, so changing the script's link later does not change the
      // drawing.
      link.id = given.ParaHyperlink.Value;
      link.tooltip = given.ParaHyperlink.ToolTip;
    }
    record.setHlinkClick(link);
    return true;
  }),
  GetHyperlink: drawing([], ({ Drawing }) => {
    const link = linkable(Drawing) ? Drawing.getCNvProps()?.hlinkClick : null;
    if (!link) return null;
    // The link handed out is a new object with copies of the values. A script that changes it has
    // to pass it to `SetHyperlink` for the drawing to follow.
    const own = new ParaHyperlink();
    own.Value = link.id ?? '';
    own.ToolTip = link.tooltip ?? '';
    return new ApiHyperlink(own);
  }),
  Delete: drawing([], ({ Drawing }) => {
    const owner = ownerOf(Drawing);
    const index = owner?.cSld?.spTree.indexOf(Drawing) ?? -1;
    if (!owner || index < 0) return false;
    // Goes through the shared removal and not straight to the tree, because effects that target
    // the drawing have to go along with it.
    removeDrawings(owner, index, 1);
    return true;
  }),
});

addWrapperMethods('ApiShape', ApiShape, 'shape', shapeMethods);
// An empty table still registers the class with its two names; these kinds get no methods of their
// own here.
addWrapperMethods('ApiImage', ApiImage, 'image', {});
addWrapperMethods('ApiOleObject', ApiOleObject, 'oleObject', {});
addWrapperMethods('ApiChart', ApiChart, 'chart', chartMethods);

const group = methodFor<ApiGroup>();
addWrapperMethods('ApiGroup', ApiGroup, 'group', {
  Ungroup: group([], ({ Drawing }) => {
    const slide = ownerOf(Drawing);
    // Three answers are told apart: null if the group does not stand on a slide, false if the
    // controller cannot ungroup it, and true when it is done.
    if (!(slide instanceof Slide) || !isShown(Drawing)) return null;
    const { graphicObjects: controller } = slide;
    // `unGroup` takes no argument and works on the selection, so the group has to be the one thing
    // selected; otherwise other selected groups could come apart too. The selection has changed
    // even when the answer is false.
    controller.resetSelection();
    controller.selectObject(Drawing, presentationOf().GetSlideIndex(slide));
    if (!controller.canUnGroup()) return false;
    controller.unGroup();
    return true;
  }),
});
addWrapperMethods('ApiSmartArt', ApiSmartArt, 'smartArt', {});
