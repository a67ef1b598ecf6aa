import {
  historyitem_Slide_Background,
  historyitem_Slide_ClrMap,
  historyitem_Slide_Name,
  historyitem_Slide_Timing,
  historyitem_Slide_Transition,
  historyitem_SlideAddToSpTree,
  historyitem_SlideRemoveFromSpTree,
} from '../../common/base/codes/historyItems.ts';
import {
  phType_body,
  phType_ctrTitle,
  phType_obj,
  phType_subTitle,
  phType_title,
} from '../../common/base/codes/placeholders.ts';
import { CollaborativeEditing, History } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { type KeptItems, keptOf, readKept, writeKept } from '../../common/base/records/keptItems.ts';
import { nested, text } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { CBaseFormatObject, type CBaseObject } from '../../common/format/base/CBaseObject.ts';
import { ownedObject } from '../../common/format/base/formatObject.ts';
import { readObject, writeObject } from '../../common/format/base/historyValues.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { ColorMapHolder } from '../../common/format/colors/colorKinds.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CBg } from '../../common/format/masters/CBg.ts';
import { IsHiddenObj } from '../../common/format/shape/nonVisual.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { openLogicDocument } from '../../common/formatting/openDocument.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import { type CChangesBase, registerChange } from '../../common/history/changes/CChangesBase.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import { lastOf, numberAdded, numbered, numbersOf } from '../../common/shapes/binary/drawingNumbers.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import type { MediaSettings } from '../../common/shapes/objects/CMediaData.ts';
import { plainCopy } from '../../common/shapes/objects/objectTransfer.ts';
import { refreshFields } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { DrawingContainer, ParentObjects, PlaceholderSource } from '../../common/shapes/objects/types.ts';
import { fillPage } from '../../common/shapes/painter/fillPage.ts';
import { copyTogether } from '../../common/shapes/transfer/copyTogether.ts';
import { joinEffects } from '../timing/joinEffects.ts';
import { joinTimings } from '../timing/joinTimings.ts';
import { type CKweSlideTransition, slideTransition } from './CKweSlideTransition.ts';
import type { CPresentation } from './CPresentation.ts';
import { CSld } from './CSld.ts';
import { CTiming } from './CTiming.ts';

abstract class DrawingsChange extends CChangesContentBase<SlideBase, CGraphicObjectBase> {
  protected private_GetChangedArray(): CGraphicObjectBase[] {
    return this.Class.cSld.spTree;
  }
  /** What the slides look like may have changed while it was away. */
  protected override private_OnChange(drawing: CGraphicObjectBase, _position: number, isAdded: boolean): void {
    if (isAdded) drawing.handleUpdateTheme();
  }
}
class CChangesSlideAddToSpTree extends DrawingsChange {}
class CChangesSlideRemoveFromSpTree extends DrawingsChange {}
registerChange(historyitem_SlideAddToSpTree, CChangesSlideAddToSpTree);
registerChange(historyitem_SlideRemoveFromSpTree, CChangesSlideRemoveFromSpTree);

const CChangesSlideName = propertyChange(historyitem_Slide_Name, text, (slide: SlideBase, name) => {
  slide.cSld.name = name ?? null;
});
const CChangesSlideBackground = propertyChange(
  historyitem_Slide_Background,
  nested<CBg>(() => CBg),
  (slide: SlideBase, background) => {
    slide.cSld.Bg = background ?? null;
  },
);
const CChangesSlideClrMap = propertyChange(historyitem_Slide_ClrMap, ownedObject<ClrMap>(), (slide: SlideBase, map) => {
  slide.clrMap = map ?? null;
});

const CChangesSlideTransition = propertyChange(
  historyitem_Slide_Transition,
  slideTransition,
  (slide: SlideBase, transition) => {
    slide.transition = transition ?? null;
  },
);

/** The text says all of it. */
const timingKind: FieldKind<CTiming> = {
  copy: (timing) => timing,
  isEqual: (one, other) => one.source === other.source,
  write: (writer, timing) => writer.WriteString2(timing.source),
  read: (reader) => new CTiming(reader.GetString2()),
};
const CChangesSlideTiming = propertyChange(
  historyitem_Slide_Timing,
  timingKind,
  (slide: SlideBase, timing) => {
    slide.timing = timing ?? null;
  },
  { join: joinTimings },
);

/** Placeholders that stand for each other where the exact one is missing. */
const alike: Readonly<Record<number, readonly (number | null)[]>> = {
  [phType_ctrTitle]: [phType_title],
  [phType_title]: [phType_ctrTitle],
  [phType_subTitle]: [phType_body, null, phType_obj],
  [phType_body]: [null, phType_obj, phType_subTitle],
  [phType_obj]: [null, phType_body, phType_subTitle],
};
/** The kinds that a layout may give any place. */
export const textPlaceholders: readonly (number | null)[] = [null, phType_obj, phType_body, phType_subTitle];

/** A slide, or what slides and notes are made after. */
export abstract class SlideBase
  extends CBaseFormatObject
  implements DrawingContainer, PlaceholderSource, ColorMapHolder
{
  /** A `TYPE_KIND`. */
  abstract readonly kind: number;
  readonly cSld = new CSld();
  clrMap: ClrMap | null = null;
  transition: CKweSlideTransition | null = null;
  timing: CTiming | null = null;
  /** The last number that a drawing had here: those of drawings that are gone are given to no others. The tree has the first. */
  lastNumber = 1;
  presentation: CPresentation | null = null;
  /** What nothing here interprets: parts of the file that belong to it. */
  kept: KeptItems | undefined = undefined;
  /** What the fields on it show. */
  num: number | null = null;
  /** The colours of the slide that it is painted on, as long as it is. */
  protected shownColors: ClrMap | null = null;
  /** The colours with which the drawings were painted last, where these are not its own. */
  private paintedColors = '';

  /** The theme, and what the colours are taken from. */
  abstract getParentObjects(): ParentObjects;

  get theme(): CTheme | null {
    return this.getParentObjects().theme;
  }

  /** The layout, master or theme that it is made after. */
  protected abstract basis: CBaseObject | null;

  override Write_ToBinary2(writer: CMemory): void {
    super.Write_ToBinary2(writer);
    writeObject(writer, this.basis);
    writer.WriteLong(this.lastNumber);
    writeKept(writer, keptOf(this.cSld));
  }
  override Read_FromBinary2(reader: FT_Stream2): void {
    super.Read_FromBinary2(reader);
    this.basis = readObject<CBaseObject>(reader) ?? null;
    this.lastNumber = reader.GetLong();
    const kept = readKept(reader);
    if (kept.length) this.cSld.kept = kept;
    this.presentation = openLogicDocument() as CPresentation | null;
  }

  setClMapOverride(map: ClrMap | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesSlideClrMap(this, this.clrMap, map));
    this.clrMap = map;
  }

  applyTransition(transition: CKweSlideTransition | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesSlideTransition(this, this.transition, transition));
    this.transition = transition;
  }

  setTiming(timing: CTiming | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesSlideTiming(this, this.timing, timing));
    this.timing = timing;
  }
  getMediaSettings(picture: CGraphicObjectBase): MediaSettings {
    return this.timing?.getMediaSettings(picture.getFormatId() ?? -1) ?? {};
  }

  setCSldName(name: string | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesSlideName(this, this.cSld.name, name));
    this.cSld.name = name;
  }

  changeBackground(background: CBg | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesSlideBackground(this, this.cSld.Bg, background));
    this.cSld.Bg = background;
  }

  /** A change that gives or takes drawings: others may have taken from a group what the person had there. */
  createContentChange(isAdd: boolean): DrawingsChange {
    return new (isAdd ? CChangesSlideAddToSpTree : CChangesSlideRemoveFromSpTree)(this, 0, [], isAdd);
  }

  addToSpTreeToPos(position: number, drawing: CGraphicObjectBase): void {
    const { spTree } = this.cSld;
    const at = Math.min(Math.max(0, position), spTree.length);
    if (History.CanAddChanges()) {
      numberAdded(drawing, spTree, () => this.nextNumber());
      History.Add(new CChangesSlideAddToSpTree(this, at, [drawing], true));
    }
    spTree.splice(at, 0, drawing);
    drawing.setParent(this);
    // A copy still has the number of the slide that it comes from, or none.
    if (History.CanAddChanges()) refreshFields([drawing]);
  }

  getTimingOf(drawings: readonly CGraphicObjectBase[]): string {
    return this.timing ? (new CTiming(this.timing.source).forDrawings(numbersOf(drawings))?.source ?? '') : '';
  }
  /** Copies that have come do in shows what they did where they come from. What was cut here is done with. */
  bringAnimation(added: readonly CGraphicObjectBase[]): void {
    const all = [...numbered(added)];
    const numbers = new Map(all.flatMap((one) => (one.animation ? [[one.animation.number, one.getFormatId()!]] : [])));
    const timing = all.find((one) => one.animation)?.animation?.timing;
    const arriving = timing && new CTiming(timing).forDrawings(new Set(numbers.keys()))?.source;
    for (const drawing of all) drawing.animation = null;
    if (!arriving) return;
    const others = this.cSld.spTree.filter((drawing) => !added.includes(drawing));
    const own = (this.timing ?? new CTiming()).forDrawings(numbersOf(others)) ?? new CTiming();
    const renumbered = arriving.replace(
      /\bspid="(\d+)"/g,
      (_, number: string) => `spid="${numbers.get(Number(number))}"`,
    );
    this.setTiming(own.withSource(joinEffects(own.source, renumbered)));
  }

  /** Two people may add something at the same time: each has numbers of his own. */
  private nextNumber(): number {
    const own = CollaborativeEditing?.nextDrawingNumber?.();
    if (own) return own;
    this.lastNumber = Math.max(this.lastNumber, lastOf(numbersOf(this.cSld.spTree))) + 1;
    return this.lastNumber;
  }

  removeFromSpTreeByPos(position: number): CGraphicObjectBase | null {
    const drawing = this.cSld.spTree[position];
    if (!drawing) return null;
    if (History.CanAddChanges()) History.Add(new CChangesSlideRemoveFromSpTree(this, position, [drawing], false));
    this.cSld.spTree.splice(position, 1);
    return drawing;
  }

  /** Takes what was read. */
  fFillFromCSld({ name, Bg, spTree, kept }: CSld): void {
    this.cSld.kept = kept;
    if (name !== null) this.setCSldName(name);
    if (Bg) this.changeBackground(Bg);
    for (const [index, drawing] of spTree.entries()) this.addToSpTreeToPos(index, drawing);
  }

  /** The drawings keep their numbers, by which connectors and animations know them. */
  override fillObject(copy: this): void {
    const { name, Bg, spTree } = this.cSld;
    copy.presentation = this.presentation;
    copy.kept = this.kept;
    copy.cSld.kept = this.cSld.kept;
    copy.lastNumber = this.lastNumber;
    if (this.timing) copy.setTiming(this.timing);
    if (this.transition) copy.applyTransition(this.transition.createDuplicate());
    if (name !== null) copy.setCSldName(name);
    if (Bg) copy.changeBackground(Bg.createDuplicate());
    if (this.clrMap) copy.setClMapOverride(this.clrMap.createDuplicate());
    const drawings = copyTogether(spTree, (drawing) => drawing.copy(plainCopy()));
    for (const [index, drawing] of drawings.entries()) copy.addToSpTreeToPos(index, drawing);
  }

  Refresh_RecalcData(_change: Pick<CChangesBase, 'Type'>): void {
    this.presentation?.redrawAfter(this);
  }

  addToRecalculate(): void {
    this.presentation?.redrawAfter(this);
  }

  // Placeholders

  /** The placeholder that another one takes from what it does not say itself: the one in its place, or else of its kind. */
  getMatchingShape(type: number | null, index: string | null): CGraphicObjectBase | null {
    const holders = this.cSld.spTree.filter((drawing) => drawing.isPlaceholder());
    const ofKind = (wanted: number | null): CGraphicObjectBase | undefined =>
      holders.find((drawing) => drawing.getPlaceholderType() === wanted);
    const inPlace = holders.filter((drawing) => (drawing.getPlaceholderIndex() ?? null) === index);
    const exact = inPlace.find((drawing) => drawing.getPlaceholderType() === type);
    if (exact) return exact;
    const near = inPlace.find((drawing) => textPlaceholders.includes(drawing.getPlaceholderType()));
    if (near && index !== null && textPlaceholders.includes(type)) return near;
    for (const kind of [type, ...(alike[type ?? phType_obj] ?? [])]) {
      const found = ofKind(kind);
      if (found) return found;
    }
    return null;
  }

  // Painting

  /** What lies behind the drawings, with its colours computed. */
  get backgroundFill(): CUniFill | null {
    const { theme, slide, layout, master } = this.getParentObjects();
    const fill = this.ownBackground ?? this.inheritedBackground;
    if (!fill) return null;
    const copy = fill.createDuplicate();
    copy.calculate(theme, slide, layout, master, { R: 0, G: 0, B: 0, A: 255 });
    return copy;
  }

  get ownBackground(): CUniFill | null {
    const { Bg } = this.cSld;
    const { theme } = this.getParentObjects();
    return Bg?.bgPr?.Fill ?? (Bg?.bgRef && theme?.getFillStyle(Bg.bgRef.idx ?? 0, Bg.bgRef.Color)) ?? null;
  }

  /** The background of what the slide is made after, whose colours are not computed: those are the slide's. */
  get inheritedBackground(): CUniFill | null {
    return null;
  }

  recalculate(): void {
    for (const drawing of this.cSld.spTree) drawing.recalculate();
  }

  /** What the slides show that are made after this: placeholders they fill themselves, and nobody sees them there. */
  get ownDrawings(): CGraphicObjectBase[] {
    return this.cSld.spTree.filter((drawing) => !drawing.isPlaceholder());
  }

  /** On a slide that maps its colours anew, what comes from the master and the layout follows it. */
  paintWithColors(colors: ClrMap | null | undefined, paint: () => void): void {
    const { layout, master } = this.getParentObjects();
    const usual = layout?.clrMap ?? master?.clrMap;
    const isOther = colors && colors.color_map.join() !== usual?.color_map.join();
    const painted = isOther ? colors.color_map.join() : '';
    if (painted !== this.paintedColors) dropColors(this.cSld.spTree);
    this.paintedColors = painted;
    this.shownColors = isOther ? colors : null;
    paint();
    this.shownColors = null;
  }

  protected drawBackground(graphics: CGraphicsBase, width: number, height: number): void {
    const brush = this.backgroundFill;
    if (brush) fillPage(graphics, brush, width, height);
  }

  /**
   * Paints the drawings. Those that only hold a place show nothing on the slides that are made after them. What `drawMore`
   * adds to a drawing lies below the next ones.
   */
  protected drawDrawings(
    graphics: CGraphicsBase,
    isWithPlaceholders: boolean,
    drawMore?: (drawing: CGraphicObjectBase) => void,
  ): void {
    for (const drawing of this.cSld.spTree) {
      if (IsHiddenObj(drawing) || (!isWithPlaceholders && drawing.isPlaceholder())) continue;
      if (graphics.hiddenParts?.has(drawing)) continue;
      drawing.recalculate();
      const pose = graphics.movedParts?.get(drawing);
      const draw = (): void => (pose ? drawMoved(drawing, graphics, pose) : drawing.draw(graphics));
      const stage = graphics.stagedParts?.get(drawing);
      if (stage) stage(draw);
      else draw();
      drawMore?.(drawing);
    }
  }
}

function dropColors(drawings: readonly CGraphicObjectBase[]): void {
  for (const drawing of drawings) {
    drawing.recalcInfo.recalculateBrush = true;
    drawing.recalcInfo.recalculatePen = true;
    if (drawing.isGroup()) dropColors((drawing as CGroupShape).spTree);
  }
}

function drawMoved(drawing: CGraphicObjectBase, graphics: CGraphicsBase, pose: CMatrix): void {
  const { band, m_oBaseTransform: base } = graphics;
  // It may come from outside of what is painted.
  Object.assign(graphics, { band: null, m_oBaseTransform: pose });
  drawing.draw(graphics);
  Object.assign(graphics, { band, m_oBaseTransform: base });
}
