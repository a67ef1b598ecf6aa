import {
  historydescription_Document_Paste,
  historydescription_Presentation_AddDrawing,
} from '../../common/base/codes/historyDescriptions.ts';
import { historyitem_type_GraphicFrame } from '../../common/base/codes/objectTypes.ts';
import { type PlaceholderButton, PlaceholderButtonType } from '../../common/base/codes/placeholderButtons.ts';
import { CollaborativeEditing, editor } from '../../common/base/globals.ts';
import { makeObject } from '../../common/base/ids/objectClasses.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pix_to_mm } from '../../common/base/units.ts';
import { playOnClick } from '../../common/format/CT_Hyperlink.ts';
import { CSpPr } from '../../common/format/shape/CSpPr.ts';
import { CXfrm } from '../../common/format/shape/CXfrm.ts';
import { AUDIO_FILE, UniMedia, UniNvPr, VIDEO_FILE } from '../../common/format/shape/nonVisual.ts';
import { CTableLook } from '../../common/formatting/table/CTableLook.ts';
import type { MediaFile } from '../../common/images/mediaFiles.ts';
import { frameWithoutGroup } from '../../common/interaction/commands/groupCommands.ts';
import type { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import { forgetNumbers } from '../../common/shapes/binary/drawingNumbers.ts';
import { createShape, textBoxPreset } from '../../common/shapes/create/createShape.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import { plainCopy } from '../../common/shapes/objects/objectTransfer.ts';
import { copyElsewhere } from '../../common/shapes/transfer/copyTogether.ts';
import { checkDrawingsTransformBeforePaste } from '../../common/shapes/transfer/frames.ts';
import { boxAround, type Point, placesAside, stepAside } from '../../common/shapes/transfer/places.ts';
import { SmartArt } from '../../common/smartart/SmartArt.ts';
import type { DrawingCopyObject } from '../../exchange/clipboard/slides/DrawingCopyObject.ts';
import type { CopyOrigin } from '../../exchange/clipboard/slides/slideTarget.ts';
import type { LoadedImage } from '../../word/content/contentDrawings.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { CTable } from '../../word/table/CTable.ts';
import { needTableStyle } from '../binary/knownTableStyles.ts';
import { timingOfMedia } from '../timing/EffectSequences.ts';
import type { CPresentation } from './CPresentation.ts';
import { fillPlace, moveToPlace } from './fillPlace.ts';
import { buttonFor, emptyPlaceholders, waitsForContent } from './placeholderButtons.ts';
import type { Slide } from './Slide.ts';

/** Pictures are no larger than this part of the slide. */
const largestPart = 0.8;

/** New films are so wide, as a part of the slide, and sounds in millimetres. */
const filmPart = 0.6;
const soundSize = 25;

/** Text is no wider than this part of the slide: alone, and beside other things. */
const textPart = 0.6;
const partBeside = 0.45;
/** Between things that came together, in millimetres. */
const gap = 8;

/** What came together stands below each other, and goes on beside that, as far as the slide has room. */
function standApart(parts: readonly (readonly CGraphicObjectBase[])[], { Width, Height }: CPresentation): void {
  let [x, y, end] = [gap, gap, gap];
  for (const part of parts) {
    for (const drawing of part) {
      if (drawing instanceof CShape && drawing.bCheckAutoFitFlag) drawing.checkExtentsByDocContent();
      drawing.recalculate();
    }
    const places = part.map((Drawing) => ({
      Drawing,
      X: Drawing.x,
      Y: Drawing.y,
      ExtX: Drawing.extX,
      ExtY: Drawing.extY,
    }));
    const { left, top, right, bottom } = boxAround(places);
    const [width, height] = [right - left, bottom - top];
    if (y > gap && y + height > Height - gap) [x, y] = [end + gap, gap];
    const place = { x: Math.max(0, Math.min(x, Width - width)), y: Math.max(0, Math.min(y, Height - height)) };
    for (const { spPr } of part) {
      const xfrm = spPr?.xfrm;
      if (!xfrm?.isNotNull()) continue;
      xfrm.setOffX(xfrm.offX! + place.x - left);
      xfrm.setOffY(xfrm.offY! + place.y - top);
    }
    y += height + gap;
    end = Math.max(end, place.x + width);
  }
}

/** New copies, so far from where the drawings stood. */
const copiesAt = (drawings: readonly DrawingCopyObject[], dx: number, dy: number): CGraphicObjectBase[] =>
  copyElsewhere(
    drawings.map(({ Drawing }) => Drawing),
    (drawing) => {
      const copy = drawing.copy(plainCopy());
      const xfrm = copy.spPr?.xfrm;
      copy.setBDeleted(false);
      if (xfrm?.isNotNull()) {
        xfrm.setOffX(xfrm.offX! + dx);
        xfrm.setOffY(xfrm.offY! + dy);
      }
      return copy;
    },
  );

/** Where drawings are seen: members of groups for themselves. */
const placesOf = (drawings: readonly CGraphicObjectBase[]): Point[] =>
  drawings.flatMap((drawing) => [
    drawing.group ? frameWithoutGroup(drawing) : drawing.getFrame(),
    ...(drawing instanceof CGroupShape ? placesOf(drawing.spTree) : []),
  ]);

/** What is new does not lie exactly on what is there. */
function stepFromOthers(added: readonly CGraphicObjectBase[], { cSld }: Slide): void {
  const frames = added.flatMap(({ spPr }) => (spPr?.xfrm?.isNotNull() ? [spPr.xfrm] : []));
  const shift = stepAside(
    frames.map(({ offX, offY }) => ({ x: offX!, y: offY! })),
    placesOf(cSld.spTree),
  );
  if (!shift) return;
  for (const frame of frames) {
    frame.setOffX(frame.offX! + shift);
    frame.setOffY(frame.offY! + shift);
  }
}

/** The layout has a place for such a placeholder, and no other drawing of the slide has taken it. */
function hasPlaceFor({ Layout, cSld }: Slide, drawing: CGraphicObjectBase): boolean {
  const indexOf = (one: CGraphicObjectBase): string | null => one.getPlaceholderIndex() ?? null;
  const placeOf = (one: CGraphicObjectBase): CGraphicObjectBase | null =>
    Layout?.getMatchingShape(one.getPlaceholderType(), indexOf(one)) ?? null;
  const place = placeOf(drawing);
  return (
    place !== null &&
    indexOf(place) === indexOf(drawing) &&
    !cSld.spTree.some((other) => other.isPlaceholder() && placeOf(other) === place)
  );
}

/**
 * It can be the placeholder here that it was: in a free place of the layout, or without one, where nothing has become
 * different. Somebody may have chosen a layout that has no place for a title, and it is the title of its slide still.
 */
function staysPlaceholder(slide: Slide, { Drawing: drawing, hierarchy }: DrawingCopyObject): boolean {
  if (hasPlaceFor(slide, drawing)) return true;
  const [type, index] = [drawing.getPlaceholderType(), drawing.getPlaceholderIndex()];
  const { Layout, cSld } = slide;
  const here = [Layout, Layout?.Master].map((one) => one?.getMatchingShape(type, index) ?? null);
  return (
    hierarchy.length === here.length &&
    here.every((place, level) => place === hierarchy[level]) &&
    !cSld.spTree.some(
      (other) => other.isPlaceholder() && other.getPlaceholderType() === type && other.getPlaceholderIndex() === index,
    )
  );
}

/** Charts, tables and diagrams have nothing of their placeholders but the place. */
const looksAsItsPlace = (drawing: CGraphicObjectBase): boolean =>
  drawing.isPlaceholder() && (drawing instanceof CShape || drawing instanceof CImageShape);

/** Shapes, and groups of them, say by their place what they belong to. */
const keepsItsPlace = (drawing: CGraphicObjectBase): boolean =>
  drawing instanceof CShape || (drawing instanceof CGroupShape && !(drawing instanceof SmartArt));

/** Puts a drawing where an empty placeholder was. */
function takePlace(drawing: CGraphicObjectBase, place: CShape, slide: Slide): void {
  if (drawing instanceof CGraphicFrame) moveToPlace(drawing, null, place);
  else fillPlace(drawing, place);
  const { ph } = place.getUniNvProps()!.nvPr!;
  drawing.getUniNvProps()?.nvPr?.setPh(ph?.createDuplicate() ?? null);
  const position = slide.cSld.spTree.indexOf(place);
  slide.removeDrawing(place);
  slide.addToSpTreeToPos(position, drawing);
}

/** What comes onto slides and stands in no text there. */
export const slideInsertion = methodsOf<CPresentation>()({
  /** Puts drawings onto the current slide, above the others, as one step to undo. They are selected then. */
  addToSlide(
    make: () => readonly CGraphicObjectBase[],
    description = historydescription_Document_Paste,
    arrange?: () => void,
    data?: unknown,
    findPlace?: (drawing: CGraphicObjectBase) => CShape | null,
  ): void {
    const slide = this.Slides[this.CurPage];
    if (!slide) return;
    let added: readonly CGraphicObjectBase[] = [];
    const { selectedPlace } = this;
    this.leaveText();
    const add = (): void => {
      added = make();
      for (const drawing of added) if (!drawing.getOwnName()) drawing.getCNvProps()?.setName(drawing.getTypeName());
      // Others may put copies of the same drawings here, or bring these back.
      if (CollaborativeEditing) forgetNumbers(added);
      const [first, ...others] = added;
      const isAlone = first !== undefined && !others.length && !keepsItsPlace(first);
      const place = isAlone ? (selectedPlace ?? findPlace?.(first)) : null;
      if (place) takePlace(first!, place, slide);
      else {
        stepFromOthers(added, slide);
        for (const drawing of added) slide.addToSpTreeToPos(slide.cSld.spTree.length, drawing);
        arrange?.();
      }
      slide.bringAnimation(added);
    };
    this.changeDrawings(description, add, data);
    for (const drawing of added) slide.graphicObjects.selectObject(drawing, this.CurPage);
    this.UpdateSelection();
    this.UpdateInterface();
  },

  /** Where something begins that comes into the middle of what is seen of the slide. */
  startInMiddle(width: number, height: number): { x: number; y: number } {
    const { x, y, w, h } = this.seenRoom;
    const inside = (start: number, length: number, room: number): number => Math.max(0, Math.min(start, room - length));
    return {
      x: inside(x + (w - width) / 2, width, this.Width),
      y: inside(y + (h - height) / 2, height, this.Height),
    };
  },

  /** What is seen of the slide. */
  get seenRoom(): { x: number; y: number; w: number; h: number } {
    return this.Slides[this.CurPage]?.getVisibleBox() ?? { x: 0, y: 0, w: this.Width, h: this.Height };
  },

  /** The one selected placeholder that waits for its content: what comes next takes its place. */
  get selectedPlace(): CShape | null {
    const [drawing, ...others] = this.Slides[this.CurPage]?.graphicObjects.getSelectedArray() ?? [];
    return drawing && !others.length && waitsForContent(drawing) ? drawing : null;
  },

  /** What people insert: the first placeholder that waits for such a thing gives its place, where none is selected. */
  insertOnSlide(make: () => readonly CGraphicObjectBase[], data?: unknown): void {
    const find = (drawing: CGraphicObjectBase): CShape | null => this.findPlace(buttonFor(drawing));
    this.addToSlide(make, historydescription_Presentation_AddDrawing, undefined, data, find);
  },

  findPlace(button: PlaceholderButton | null): CShape | null {
    const places = emptyPlaceholders(this.Slides[this.CurPage]?.getDrawingObjects() ?? []);
    const place = places.find(({ buttons }) => button !== null && buttons.includes(button))?.drawing;
    return place instanceof CShape ? place : null;
  },

  /** Tables and charts from elsewhere would cover the prompt of a placeholder that waits for them. Pictures keep their size. */
  findPlaceOfPaste(drawing: CGraphicObjectBase): CShape | null {
    return drawing instanceof CImageShape ? null : this.findPlace(buttonFor(drawing));
  },

  /** The texts of the slide that is shown run from right to left, or while it has none, those of the last slide before it. */
  get isPlaceFromRight(): boolean {
    for (const slide of this.Slides.slice(0, this.CurPage + 1).reverse()) {
      const first = slide.getDrawingObjects().map((drawing) => drawing.getDocContent?.()?.GetFirstParagraph());
      if (first.some((paragraph) => paragraph?.isRtlDirection())) return true;
      if (first.some((paragraph) => paragraph?.IsEmpty() === false)) return false;
    }
    return false;
  },

  /** Adds an empty table, with the cursor in its first cell. It runs as the texts of the slide do. */
  AddTable(columns: number, rows: number): boolean {
    if (columns < 1 || rows < 1 || editor?.isViewMode) return false;
    const place = this.selectedPlace ?? this.findPlace(PlaceholderButtonType.Table);
    const width = place?.extX ?? this.Width * largestPart;
    const grid = Array.from({ length: columns }, () => width / columns);
    const isFromRight = this.isPlaceFromRight;
    this.insertOnSlide(
      () => [
        this.createFrame(width, (content) => {
          const table = new CTable(this.DrawingDocument, content, true, rows, columns, grid, true);
          if (this.DefaultTableStyleId) table.Set_TableStyle(this.DefaultTableStyleId);
          // On slides, the first column looks like the others.
          table.Set_TableLook(new CTableLook(false));
          if (isFromRight) table.runFromRight();
          return table;
        }),
      ],
      { columns, rows },
    );
    this.getGraphicController(this.CurPage)?.startEditTextCurrentShape();
    return true;
  },

  createFrame(width: number, make: (content: CGraphicFrame['content']) => CTable): CGraphicFrame {
    const frame = makeObject(historyitem_type_GraphicFrame, CGraphicFrame);
    frame.setSpPr(new CSpPr());
    frame.setBDeleted(false);
    frame.spPr!.setXfrm(new CXfrm());
    const { x, y } = this.startInMiddle(width, this.seenRoom.h / 2);
    frame.setTransformParams(x, y, width, 0, 0, false, false);
    frame.setNvSpPr(new UniNvPr());
    frame.setGraphicObject(make(frame.content));
    return frame;
  },

  /** Puts pictures into the middle of the slide. */
  AddImages(images: readonly LoadedImage[]): ParaDrawing[] {
    const make = (): CGraphicObjectBase[] => {
      const aside = placesAside();
      return images.flatMap(({ Image, src }) => {
        if (!Image) return [];
        const [width, height] = [Image.width * g_dKoef_pix_to_mm, Image.height * g_dKoef_pix_to_mm];
        const scale = Math.min(1, (this.Width * largestPart) / width, (this.Height * largestPart) / height);
        const [w, h] = [width * scale, height * scale];
        const { x, y } = aside(this.startInMiddle(w, h));
        return [createImage(src, x, y, w, h)];
      });
    };
    this.insertOnSlide(make);
    return [];
  },

  /** Puts a film or a sound behind a picture in the middle of the slide. */
  AddMedia({ name, isVideo }: MediaFile, { Image, src }: LoadedImage): void {
    const [pixelWidth, pixelHeight] = [Image!.width, Image!.height];
    const widest = isVideo ? this.Width * filmPart : soundSize;
    const [width, height] = [widest, (widest * pixelHeight) / pixelWidth];
    const make = (): CGraphicObjectBase[] => {
      const { x, y } = this.startInMiddle(width, height);
      const picture = createImage(src, x, y, width, height);
      const { cNvPr, nvPr } = picture.nvPicPr!;
      nvPr!.setUniMedia(Object.assign(new UniMedia(), { type: isVideo ? VIDEO_FILE : AUDIO_FILE, media: name }));
      cNvPr!.setHlinkClick(playOnClick());
      picture.animation = { number: 1, timing: timingOfMedia(1, isVideo) };
      return [picture];
    };
    this.addToSlide(make, historydescription_Presentation_AddDrawing);
  },

  createTableFrame(table: CTable): CGraphicFrame {
    const width = table.TableGrid.reduce((sum, column) => sum + column, 0);
    return this.createFrame(width, (content) => table.Copy(content));
  },

  /** Puts copies of text, in a box of its own, of tables and of drawings onto the slide, as one step to undo. */
  addTogether(
    texts: readonly Paragraph[],
    tables: readonly CTable[],
    drawings: readonly DrawingCopyObject[] = [],
  ): void {
    const isMixed = Number(texts.length > 0) + tables.length + Number(drawings.length > 0) > 1;
    const part = isMixed ? partBeside : 1;
    let parts: CGraphicObjectBase[][] = [];
    const make = (): CGraphicObjectBase[] => {
      const boxes = texts.length ? [[this.createBoxOf(texts, isMixed ? partBeside : textPart)]] : [];
      const frames = tables.map((table) => [this.createTableFrame(table)]);
      const copies = this.copiesInMiddle(drawings, this.Width * part);
      parts = [...boxes, ...frames, ...(copies.length ? [copies] : [])];
      return parts.flat();
    };
    const arrange = (): void => {
      if (isMixed) standApart(parts, this);
    };
    this.addToSlide(make, historydescription_Document_Paste, arrange, undefined, (table) =>
      this.findPlaceOfPaste(table),
    );
  },

  /** Without a cursor, words get a box of their own on the slide that is shown. */
  writeAgain(words: string): void {
    if (this.targetContent) {
      CDocument.prototype.writeAgain.call(this, words);
      return;
    }
    this.addToSlide(() => {
      const box = this.createBoxOf([]);
      (box.txBody!.content.Content[0] as Paragraph).AddText(words);
      return [box];
    });
  },

  /** A text box in the middle of the slide with copies of paragraphs, or an empty one. It becomes as high as they are. */
  createBoxOf(texts: readonly Paragraph[], part = textPart): CShape {
    const width = this.Width * part;
    const height = this.Height / 10;
    const place = { ...this.startInMiddle(width, height), width, height };
    const box = createShape(textBoxPreset, place);
    const { content } = box.txBody!;
    if (texts.length) content.TakeContent(texts.map((paragraph) => paragraph.Copy(content)));
    box.bCheckAutoFitFlag = true;
    return box;
  },

  /** Drawings whose places meant another page come into the middle; what is larger than the room shrinks together. */
  copiesInMiddle(drawings: readonly DrawingCopyObject[], widest: number): CGraphicObjectBase[] {
    if (!drawings.length) return [];
    const { left, top, right, bottom } = boxAround(drawings);
    const [width, height] = [right - left, bottom - top];
    const factor = Math.min(1, widest / width, this.Height / height);
    const { x, y } = this.startInMiddle(width * factor, height * factor);
    const copies = copiesAt(drawings, -left, -top);
    for (const copy of copies) {
      const xfrm = copy.spPr?.xfrm;
      if (!xfrm?.isNotNull()) continue;
      xfrm.setOffX(x + xfrm.offX! * factor);
      xfrm.setOffY(y + xfrm.offY! * factor);
      if (factor === 1) continue;
      xfrm.setExtX(xfrm.extX! * factor);
      xfrm.setExtY(xfrm.extY! * factor);
      if (copy instanceof SmartArt) copy.layOutLater();
    }
    return copies;
  },

  /**
   * Puts copies of drawings onto the slide where they stood on theirs; those of a sheet come into the middle. A placeholder
   * that has no place here, and a table whose style is unknown, bring the look that they had.
   */
  addCopies(
    plain: readonly DrawingCopyObject[],
    own: readonly DrawingCopyObject[],
    isOwnLook: boolean,
    origin: CopyOrigin = 'elsewhere',
  ): void {
    const slide = this.Slides[this.CurPage];
    if (!slide) return;
    const make = (): CGraphicObjectBase[] => {
      const chosen = plain.map((copied, index) => {
        const isTaken = looksAsItsPlace(copied.Drawing) && !staysPlaceholder(slide, copied);
        const isBare = copied.Drawing instanceof CGraphicFrame && !copied.Drawing.graphicObject?.TableStyle;
        return (isOwnLook || isTaken || isBare ? own[index] : null) ?? copied;
      });
      const { left, top, right, bottom } = boxAround(chosen);
      // What stands beside its slide on purpose does so on others of the presentation.
      const ways: Readonly<Record<CopyOrigin, (start: number, end: number, room: number) => number>> = {
        here: () => 0,
        elsewhere: (start, end, room) => Math.max(-start, Math.min(0, room - end)),
        sheet: (start, end, room) => (room - start - end) / 2,
      };
      const move = ways[origin];
      const copies = copiesAt(chosen, move(left, right, this.Width), move(top, bottom, this.Height));
      for (const [index, copy] of copies.entries())
        if (copy.isPlaceholder() && !staysPlaceholder(slide, plain[index]!)) copy.removePlaceholder();
      checkDrawingsTransformBeforePaste(
        copies,
        own.map(({ Drawing }) => Drawing.getFrame()),
        slide,
      );
      return copies;
    };
    const find = origin === 'sheet' ? (drawing: CGraphicObjectBase) => this.findPlaceOfPaste(drawing) : undefined;
    this.addToSlide(make, historydescription_Document_Paste, undefined, undefined, find);
  },

  /** Styles of tables are known to files by other names than here. */
  prepareLoader(loader: BinaryPPTYLoader): void {
    loader.presentation = this;
    loader.map_table_styles = Object.fromEntries(Object.entries(this.tableStyleGuids).map(([id, guid]) => [guid, id]));
    loader.addKnownTableStyle = (guid) => needTableStyle(this, guid);
  },
});
