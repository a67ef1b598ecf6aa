import type { LogicDocument } from '../../word/document/documentServices.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { PointType, SmartArtChild } from '../base/codes/binary/diagramBinary.ts';
import { GraphicFrameChild } from '../base/codes/binary/presentationBinary.ts';
import { diagramChanges } from '../base/codes/diagramChanges.ts';
import { c_oKweFill } from '../base/codes/drawing.ts';
import { historyitem_type_SmartArt } from '../base/codes/objectTypes.ts';
import { g_oIdCounter, History } from '../base/globals.ts';
import { partMark } from '../base/ids/CTableId.ts';
import { makeObject, registerObjectClass } from '../base/ids/objectClasses.ts';
import { isSameBytes } from '../base/memory/isSameBytes.ts';
import { addMethods, type MethodsIn } from '../base/methods.ts';
import { type Keeping, keptOf } from '../base/records/keptItems.ts';
import { CEffectLst } from '../format/effects/CEffectLst.ts';
import { CEffectProperties } from '../format/effects/CEffectProperties.ts';
import type { COuterShdw } from '../format/effects/effects.ts';
import { CXfrm } from '../format/shape/CXfrm.ts';
import { getParaDrawing } from '../format/shape/getParaDrawing.ts';
import { UniNvPr } from '../format/shape/nonVisual.ts';
import { CBodyPr } from '../format/text/CBodyPr.ts';
import { CTextPr } from '../formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../graphics/CGraphicsBase.ts';
import { withoutMarks } from '../graphics/withoutMarks.ts';
import type { CChangesBase } from '../history/changes/CChangesBase.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import type { DrawingObjectsController } from '../interaction/DrawingObjectsController.ts';
import type { DrawingMarks } from '../interaction/overlay/DrawingMarks.ts';
import type { BinaryPPTYLoader } from '../shapes/binary/BinaryPPTYLoader.ts';
import type { CBinaryFileWriter } from '../shapes/binary/CBinaryFileWriter.ts';
import type { CBuilderImages } from '../shapes/binary/CBuilderImages.ts';
import { CKeptFrame } from '../shapes/binary/CKeptFrame.ts';
import { type DrawingRecord, keptChild, type RecordForm } from '../shapes/binary/DrawingRecord.ts';
import { keptFrame, registerFrameKind } from '../shapes/binary/objectRecords.ts';
import { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import type { MemberLook } from '../shapes/objects/CGroupShape.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import { objectTransfer } from '../shapes/objects/objectTransfer.ts';
import { CTextBody } from '../shapes/objects/text/CTextBody.ts';
import { textsOf } from '../shapes/objects/text/drawingTexts.ts';
import type { CCopyObjectProperties } from '../shapes/objects/types.ts';
import { inOrderOf, keepArrangement, keepNames } from './arrangement.ts';
import { DiagramTexts, standing } from './DiagramTexts.ts';
import { diagramCommands } from './diagramCommands.ts';
import {
  CChangesDiagram,
  type DiagramLayout,
  type DiagramState,
  type FrameSize,
  noLayout,
  OwnDiagramChange,
} from './diagramStates.ts';
import { g_oBinarySmartArts } from './gallery/CSmartArtBinCache.ts';
import { showContrast } from './gallery/contrast.ts';
import { type DiagramGround, readGround } from './ground.ts';
import { drawPrompt, hasPrompts } from './itemPrompts.ts';
import { MeasuredTexts } from './layout/MeasuredTexts.ts';
import { makeShapes } from './layout/makeShapes.ts';
import { keepFrameEdits } from './layout/moveByHand.ts';
import { OpenedLook } from './layout/OpenedLook.ts';
import { SmartArtAlgorithm } from './layout/SmartArtAlgorithm.ts';
import { writePresentation } from './layout/writeData.ts';
import { MadeShapes } from './MadeShapes.ts';
import { BgFormat, type Point } from './model/DataModel.ts';
import {
  asSaved,
  type DiagramParts,
  notePictures,
  readMemberPoints,
  readMembers,
  readParts,
  recordsOf,
  writeParts,
} from './parts.ts';
import { newColors, newStyle } from './presets/look.ts';

const recordItem = keptChild(GraphicFrameChild.SmartArt);

/** Some files come without the shapes of their diagrams, and stay so. */
const hasShapes = (record: Uint8Array | undefined): boolean =>
  [...recordsOf(record ?? new Uint8Array())].some(({ type }) => type === SmartArtChild.Drawing);

const showsPicture = ({ spPr }: CGraphicObjectBase): boolean => spPr?.Fill?.fill?.type === c_oKweFill.FILL_TYPE_BLIP;

/** What a layout has made. */
interface MadeLayout {
  members: CGraphicObjectBase[];
  readonly texts: DiagramTexts;
}
type DiagramEdit = (parts: DiagramParts) => boolean;
const newLayout = (): string => g_oIdCounter.Get_NewId().replaceAll(partMark, '');

const groups = [diagramCommands] as const;
export interface SmartArt extends MethodsIn<typeof groups> {}
/**
 * A diagram. Files hold the shapes that it had when it was saved; where they don't, and whenever its items change, it is
 * laid out from its data.
 */
export class SmartArt extends CKeptFrame {
  private definitions: DiagramParts | null = null;
  private texts: DiagramTexts | null = null;
  private isGenerated = false;
  private layout = '';
  /** Its earlier layouts, for those who take others' changes back. */
  private readonly layouts = new Map<string, DiagramLayout>();
  /** Whether the record has what was written, as far as the texts know. */
  private isStored = true;
  private readonly made = new MadeShapes();
  /** Pictures that the record names as another document does. */
  private foreignPictures: readonly CBuilderImages[] = [];

  override getObjectType(): number {
    return historyitem_type_SmartArt;
  }
  override getTypeName(): string {
    return 'SmartArt';
  }

  override copy(options?: CCopyObjectProperties): SmartArt {
    const copy = makeObject(historyitem_type_SmartArt, SmartArt);
    this.settleTexts();
    this.copy2(copy, options);
    copy.noteLook();
    // Others make its shapes themselves, for the size that it has now.
    if (!copy.spTree.length) copy.note(copy.state);
    if (options?.bSaveSourceFormatting) this.keepTextsFree(copy);
    return copy;
  }

  /** The layout goes on giving sizes, bullets and indents to the letters: a copy says no more of them than their colours and fonts. */
  private keepTextsFree(copy: SmartArt): void {
    const [own, copied] = [this, copy].map(({ spTree }) =>
      [...textsOf(spTree)].flatMap((text) => text.GetAllParagraphs({ All: true }) as Paragraph[]),
    );
    for (const [index, paragraph] of copied!.entries()) {
      const { RFonts, Unifill } = paragraph.Pr.DefaultRunPr ?? {};
      const paraPr = own![index]!.Pr.Copy();
      paraPr.DefaultRunPr = Object.assign(paraPr.DefaultRunPr ?? new CTextPr(), { RFonts, Unifill });
      paragraph.SetDirectParaPr(paraPr);
    }
  }

  /** A diagram is the same in texts, on slides and on sheets. */
  override convertToWord(document: LogicDocument | null): SmartArt {
    return objectTransfer.convertToWord.call(this, document) as SmartArt;
  }
  override convertToPPTX(worksheet: CGraphicObjectBase['worksheet'] = null): SmartArt {
    return objectTransfer.convertToPPTX.call(this, worksheet) as SmartArt;
  }

  private get record(): Uint8Array | undefined {
    return keptOf(this).find(({ item }) => item === recordItem)?.bytes;
  }
  private set record(bytes: Uint8Array | undefined) {
    const others = keptOf(this).filter(({ item }) => item !== recordItem);
    (this as Keeping).kept = bytes ? [...others, { item: recordItem, bytes }] : others;
  }

  /** Its parts are read when something first needs them: most diagrams are only looked at. */
  getParts(): DiagramParts {
    this.definitions ??= readParts(this.record ?? new Uint8Array());
    return this.definitions;
  }

  // What lies behind its shapes

  private ground: { readonly record: Uint8Array | undefined; readonly looks: DiagramGround | null } | null = null;
  private getGround(): DiagramGround | null {
    const { record } = this;
    if (!this.ground || this.ground.record !== record)
      this.ground = { record, looks: record ? readGround(record) : null };
    return this.ground.looks;
  }

  /** Shapes have nothing of the placeholder in which the diagram stands, and nothing of what lies behind them. */
  override getCompiledFill(): null {
    return null;
  }
  override getCompiledLine(): null {
    return null;
  }
  override getCompiledTransparent(): null {
    return null;
  }
  override recalculateBrush(): void {
    const fill = this.getGround()?.bg?.fill;
    this.brush = fill ? fill.createDuplicate() : null;
    this.brush?.calculate(...this.getColorContext());
  }
  override recalculatePen(): void {
    const line = this.getGround()?.whole?.ln;
    this.pen = line ? line.createDuplicate() : null;
    this.pen?.calculate(...this.getColorContext());
  }
  override getEffects(): CEffectLst | null {
    return this.getGround()?.bg?.effect?.EffectLst ?? null;
  }
  override get throwsOneShadow(): boolean {
    return this.hasLayout;
  }
  override changeShadow(shadow: COuterShdw | null): void {
    if (!shadow && !this.getEffects()?.outerShdw) return;
    this.change(({ dataModel }) => {
      if (!dataModel) return false;
      if (!dataModel.bg) dataModel.setBg(new BgFormat());
      const effect = dataModel.bg!.effect?.createDuplicate() ?? new CEffectProperties();
      effect.EffectLst ??= new CEffectLst();
      effect.EffectLst.outerShdw = shadow?.createDuplicate();
      dataModel.bg!.setEffect(effect);
      return true;
    });
  }
  override getLookParts(): unknown[] {
    return [this.brush, this.pen, ...super.getLookParts()];
  }
  protected override drawGround(graphics: CGraphicsBase): void {
    if (this.brush?.isVisible() || this.pen?.isVisible()) this.drawOutline(graphics);
  }

  // Texts

  private getTexts(): DiagramTexts {
    if (!this.texts) {
      this.made.note(this.spTree);
      if (this.look?.members !== this.spTree) this.look = new OpenedLook(this.spTree);
      const { dataModel, layoutDef } = this.getParts();
      const driver = dataModel && layoutDef ? new SmartArtAlgorithm(dataModel, layoutDef) : null;
      driver?.executeLayoutAlgorithms();
      const { width, height } = this.size;
      this.texts = new DiagramTexts(driver?.presRoot ?? null, null, this.look, () => {
        driver!.startFromBegin(width, height);
        return { most: driver!.fontSize, heights: driver!.isGrowing ? new MeasuredTexts(this.adopt) : null };
      });
    }
    return this.texts;
  }

  override canEditTextOf(member: CGraphicObjectBase): boolean {
    return this.getTexts().find(member as CShape) !== null;
  }

  override noteMember(member: CGraphicObjectBase): void {
    this.made.note([member]);
  }
  override handleMemberText(member: CGraphicObjectBase): void {
    // What somebody goes on to write in an item that is gone is looked at when that comes back.
    if (this.spTree.includes(member)) this.getTexts().note(member as CShape);
  }

  /** Letters shrink where a text grows, with them all that share their size. */
  override fitMember(member: CGraphicObjectBase): boolean {
    const isKnown = this.getTexts().find(member as CShape) !== null;
    if (isKnown) this.fitTexts();
    return isKnown;
  }
  private fitTexts(): void {
    const { texts } = this;
    const shapes = this.spTree as CShape[];
    const fit = (): void => {
      if (texts!.isAsOpened(shapes)) this.isStored = false;
      else if (texts!.isGrowing) texts!.follow(shapes, this.layOutTexts);
      // What was written may stand in the record already.
      else this.isStored = !texts!.fit() && this.isStored;
      if (texts!.isGrowing) for (const shape of shapes) this.made.noteFrame(shape);
    };
    if (texts?.isUnfitted) ExecuteNoHistory(fit, this, [], true);
  }

  /** Files and copies have the letters as they are seen, though nobody may have looked at them since they changed. */
  private settleTexts(): void {
    this.fitTexts();
    this.store();
  }

  /** Other shapes for the texts as they are now, if these need them. */
  private readonly layOutTexts = (heights: MeasuredTexts): readonly CShape[] => {
    this.texts!.store();
    this.isStored = false;
    return (this.makeMembers(this.getParts(), this.size, heights)?.members ?? []) as CShape[];
  };

  /** The buttons of its empty places for pictures. */
  static marks: ((controller: DrawingObjectsController, diagram: SmartArt) => DrawingMarks) | null = null;
  override marksFor(controller: DrawingObjectsController): DrawingMarks | null {
    return SmartArt.marks?.(controller, this) ?? null;
  }

  override pointOf(member: CGraphicObjectBase): Point | null {
    return this.getTexts().pointOf(member as CShape);
  }

  override promptOf(member: CGraphicObjectBase): string | undefined {
    return this.getTexts().find(member as CShape)?.items[0]?.point?.prSet?.phldrT ?? undefined;
  }

  override takesPicture(member: CGraphicObjectBase): boolean {
    return !showsPicture(member) && this.getTexts().isPicturePlace(member as CShape);
  }

  /** What people give to a shape stays when the diagram is laid out anew. */
  override handleMemberLook(member: CGraphicObjectBase, part: MemberLook): void {
    if (!this.spTree.includes(member)) return;
    const isNew = part !== 'geometry' || this.made.hasNewOutline(member);
    const texts = this.getTexts();
    // Effects are told as outlines are.
    if (part === 'geometry') {
      texts.noteLook(member as CShape, 'effects');
      texts.fitAnew(this.spTree as CShape[]);
    }
    if (isNew) texts.noteLook(member as CShape, part);
  }

  override handleUpdateTheme(): void {
    super.handleUpdateTheme();
    this.texts?.fitAnew(this.spTree as CShape[]);
  }

  override handleMemberDetails(member: CGraphicObjectBase): void {
    // A layout tells of nothing new while it makes its shapes.
    if (this.spTree.includes(member)) this.isStored = false;
  }

  /** The item says how its text stands: the shapes are laid out with that from then on. */
  override changeMemberBody(member: CGraphicObjectBase, bodyPr: CBodyPr): boolean {
    const { txBody } = member as CShape;
    const before = txBody?.getCompiledBodyPr();
    const changed = standing.filter((name) => before && bodyPr[name] !== before[name]);
    const item = this.getTexts().itemAt(member as CShape, null);
    if (item && !changed.length) return true;
    return this.change(({ dataModel }) => {
      const point = item && dataModel?.ptLst?.getPtMap().get(item);
      if (!point) return false;
      // Nobody may have written there yet.
      if (!point.t) point.setT(new CTextBody());
      const text = point.t!;
      const own = text.bodyPr?.createDuplicate() ?? new CBodyPr();
      for (const name of changed) Object.assign(own, { [name]: bodyPr[name] });
      text.setBodyPr(own);
      return true;
    });
  }

  /** The record as it came, and how it would be written here: who takes all changes back saves what came. */
  private opened: { readonly record: Uint8Array; readonly size: FrameSize; written?: Uint8Array } | null = null;
  private hasCome(written: Uint8Array): boolean {
    const { opened } = this;
    if (!opened) return false;
    if (!opened.written) {
      const { record, size } = opened;
      const parts = readParts(record);
      const members = hasShapes(record)
        ? ExecuteNoHistory(() => readMembers(record), this, [])
        : (this.layOut(parts, size)?.members ?? []);
      opened.written = writeParts(record, { dataModel: parts.dataModel }, members);
    }
    return isSameBytes(written, opened.written);
  }

  /** Brings the record up to date, in which the diagram is saved. */
  store(): void {
    if (this.record) this.opened ??= { record: this.record, size: this.sizeOfShapes };
    const waiting = this.foreignPictures.filter(({ BlipFill, Url }) => BlipFill.RasterImageId === Url);
    if (this.isStored && !this.texts?.isChanged && waiting.length === this.foreignPictures.length) return;
    this.isStored = true;
    this.foreignPictures = waiting;
    this.texts?.store();
    const { dataModel } = this.getParts();
    const written = writeParts(this.record, { dataModel }, this.spTree);
    this.record = this.hasCome(written) ? this.opened!.record : written;
  }

  // Pictures

  /**
   * Its data show pictures as its shapes do: those that come from another document get their names here later. The first
   * of its shapes stands at that place among all.
   */
  adoptPictures({ RebuildImages: pictures }: BinaryPPTYLoader, first: number): void {
    this.definitions = readParts(this.record ?? new Uint8Array(), pictures);
    this.foreignPictures = pictures.slice(first);
  }

  notePictures(found: Record<string, boolean>): void {
    notePictures(this.record ?? new Uint8Array(), found);
  }

  override Reassign_ImageUrls(ids: Readonly<Record<string, string>>): void {
    super.Reassign_ImageUrls(ids);
    this.store();
    const pictures: CBuilderImages[] = [];
    const parts = readParts(this.record ?? new Uint8Array(), pictures);
    const renamed = pictures.filter(({ Url }) => Object.hasOwn(ids, Url));
    if (!renamed.length) return;
    for (const picture of renamed) picture.SetUrl(ids[picture.Url]!);
    this.definitions = parts;
    this.texts = null;
    this.record = writeParts(this.record, { dataModel: parts.dataModel }, this.spTree);
  }

  /** Writes it up to date. To other documents, the pictures in its record go as the writer gives them. */
  writeFor(writer: CBinaryFileWriter, write: () => void): void {
    // Nobody may have seen a new one yet.
    const isUnseen = !this.isGenerated && !this.spTree.length;
    if (isUnseen && !writer.isEmbedding && hasShapes(this.record)) this.generateDrawingPart();
    this.settleTexts();
    const { kept } = this as Keeping;
    const { beside } = writer;
    // What stands in its record is read later, without what came beside it.
    writer.beside = null;
    if (writer.isEmbedding) {
      let hasPictures = false;
      const { dataModel } = this.getParts();
      const record = writeParts(this.record, { dataModel }, this.spTree, (picture) => {
        hasPictures = true;
        return writer.prepareRasterImageIdForWrite(picture);
      });
      if (hasPictures) this.record = record;
    }
    try {
      write();
    } finally {
      (this as Keeping).kept = kept;
      writer.beside = beside;
    }
  }

  // Items

  /** Whether it can be laid out: files may have lost parts of a diagram. */
  get hasLayout(): boolean {
    return this.getParts().layoutDef?.layoutNode != null;
  }
  /** What its items say: its shapes may not be there yet. */
  getItemTexts(): string[] {
    this.store();
    const points = this.getParts().dataModel?.ptLst?.list ?? [];
    return points.flatMap(({ kind, t }) =>
      kind === PointType.node || kind === PointType.asst ? (t?.content.GetText() ?? '') : [],
    );
  }
  /** The item that a shape shows, at a paragraph of its text. */
  itemAt(shape: CGraphicObjectBase, paragraph: object | null): string | null {
    return this.getTexts().itemAt(shape as CShape, paragraph);
  }
  placeOf(item: string): ReturnType<DiagramTexts['placeOf']> {
    return this.getTexts().placeOf(this.spTree as CShape[], item);
  }

  /** As when a shape comes to lie above others: files hold the shapes in their order. */
  override removeFromSpTreeByPos(position: number): CGraphicObjectBase | null {
    this.isStored = false;
    return super.removeFromSpTreeByPos(position);
  }

  /** Files of texts have no place for it. */
  override canRotate(): boolean {
    return !getParaDrawing(this) && super.canRotate();
  }

  // Frames of single shapes

  override canArrange(member: CGraphicObjectBase): boolean {
    return this.getTexts().isPlaced(member as CShape);
  }

  /** Somebody has moved, sized or turned shapes: the layout takes that over, and what joins them follows. */
  override settleMembers(): boolean {
    const scale = this.ownScaleCoefficients();
    const edits = this.spTree.flatMap((member) => this.made.editOf(member, scale) ?? []);
    if (!edits.length) return true;
    const { width, height } = this.size;
    this.change(({ dataModel, layoutDef }) => {
      if (!dataModel || !layoutDef) return false;
      keepFrameEdits(edits, () => {
        const driver = new SmartArtAlgorithm(dataModel, layoutDef);
        driver.startFromBegin(width, height, new MeasuredTexts(this.adopt));
        return driver.presRoot;
      });
      return true;
    });
    return true;
  }

  override removeMembers(members: readonly CGraphicObjectBase[]): boolean {
    // Where a picture was, there is room for another one.
    for (const member of members) {
      if (!showsPicture(member) || !this.getTexts().isPicturePlace(member as CShape)) continue;
      if (this.itemAt(member, null)) continue;
      member.spPr!.setFill(null);
      member.spPr!.handleUpdateFill();
    }
    const items = new Set(members.map((member) => this.itemAt(member, null)));
    for (const item of items) if (item) this.changeItems('remove', item);
    return true;
  }

  private get size(): FrameSize {
    const { extX, extY } = this.spPr?.xfrm ?? {};
    return { width: extX ?? 0, height: extY ?? 0 };
  }
  /** The size that the frame had when the diagram was read or changed last: by now it may have that of the next layout. */
  private laidOutIn: FrameSize | null = null;
  private get sizeOfShapes(): FrameSize {
    return this.laidOutIn ?? this.size;
  }
  noteSize(): void {
    this.laidOutIn = this.size;
  }
  /** How its shapes came: nobody has changed them yet. */
  private look: OpenedLook | null = null;
  noteLook(): void {
    this.noteSize();
    this.look = new OpenedLook(this.spTree);
  }

  // Shapes

  override recalculate(): void {
    if (!this.isGenerated && !this.spTree.length) this.generateDrawingPart();
    if (this.texts?.isUnfitted) {
      this.fitTexts();
      // Its shapes were measured, maybe before it had its place.
      this.recalcTransform();
    }
    super.recalculate();
  }

  /** Lays the diagram out. The shapes that it has stay where it can't be done. */
  generateDrawingPart(size = this.size): void {
    this.isGenerated = true;
    const made = this.layOut(this.getParts(), size);
    if (!made) return;
    // Others may have arranged the shapes that they sent.
    this.take(inOrderOf(made.members, this.record ? readMemberPoints(this.record) : []), made.texts);
    if (hasShapes(this.record)) this.isStored = false;
  }

  /** The layout that people have written in, until shapes are there for another one. */
  private former: DiagramLayout = noLayout;

  private take(members: CGraphicObjectBase[], texts: DiagramTexts | null): void {
    this.spTree = members;
    this.texts = texts;
    const { former } = this;
    if (members.length && former.members.length) {
      this.former = noLayout;
      const comeBack = new Set(members.filter((member) => this.made.has(member)));
      const goOn = (): void => {
        keepNames(members, this.getTexts(), former, comeBack);
        this.getTexts().takeOver(members as CShape[], former.texts, former.members as CShape[]);
      };
      ExecuteNoHistory(goOn, this, [], true);
    }
    this.recalcInfo.recalculateBrush = true;
    this.recalcInfo.recalculatePen = true;
    this.made.note(this.spTree);
    this.reselect();
    // They were measured before the frame had its place.
    this.recalcTransform();
    this.handleUpdateSpTree();
  }

  /** Those that have come for selected shapes are selected. */
  private reselect(): void {
    for (const old of this.selectedObjects as CShape[]) {
      if (this.spTree.includes(old)) continue;
      this.deselectObject(old);
      const next = (this.spTree as CShape[]).find(({ modelId }) => modelId && modelId === old.modelId);
      if (next) this.selectObject(next, old.selectStartPage);
    }
  }

  private layOut(parts: DiagramParts, size = this.size): MadeLayout | null {
    return ExecuteNoHistory(() => this.makeMembers(parts, size), this, [], true);
  }

  private readonly adopt = (shape: CShape): void => {
    shape.setGroup(this);
    shape.parent = this.parent;
  };

  /** Somebody else's change is about a part that isn't made here yet. */
  makeNamedParts(): void {
    if (this.isGenerated || this.spTree.length) return;
    this.generateDrawingPart(this.sizeOfShapes);
    // Amid others' changes, letters can't be measured well.
    this.texts?.fitLater(this.spTree as CShape[]);
  }

  private makeMembers(
    parts: DiagramParts,
    { width, height } = this.size,
    heights = new MeasuredTexts(this.adopt),
  ): MadeLayout | null {
    const { dataModel, layoutDef, colorsDef: colors, styleDef: style } = parts;
    if (!dataModel || !layoutDef || !width || !height) return null;
    const driver = new SmartArtAlgorithm(dataModel, layoutDef);
    driver.startFromBegin(width, height, heights);
    if (!driver.presRoot || heights.shown === driver.needs) return null;
    heights.shown = driver.needs;
    writePresentation(dataModel, driver.presRoot);
    const look = {
      colors: colors ?? newColors(),
      style: style ?? (colors ? null : newStyle()),
      context: this.getColorContext(),
    };
    const { shapes, texts } = g_oIdCounter.within(`${this.Id}${partMark}${this.layout}.`, () =>
      makeShapes(driver.getShadowShapes(), look, this.adopt, driver.fontSize),
    );
    const fitted = { texts, most: driver.fontSize, heights: driver.isGrowing ? heights : null };
    return shapes.length ? { members: shapes, texts: new DiagramTexts(driver.presRoot, fitted) } : null;
  }

  /** Makes a new diagram one of those that people choose from; for a picture of it, its shapes are enough. */
  fillByPreset(type: number, isDrawingOnly = false): this {
    const drawing = g_oBinarySmartArts.getDrawingInfo(type);
    const data = g_oBinarySmartArts.getDataBinary(type);
    if (!drawing || !(isDrawingOnly || data)) return this;
    const [shapes] = recordsOf(drawing.bin.subarray(drawing.pos));
    const record = new Uint8Array(shapes!.bytes.length + (isDrawingOnly ? 0 : data!.length));
    record.set(shapes!.bytes);
    if (!isDrawingOnly) record.set(data!, shapes!.bytes.length);
    const xfrm = new CXfrm();
    xfrm.fillStandardSmartArtXfrm();
    this.checkEmptySpPrAndXfrm(xfrm);
    this.setBDeleted(false);
    this.setNvGrpSpPr(new UniNvPr());
    this.record = record;
    ExecuteNoHistory(
      () => {
        this.spTree = readMembers(record);
        for (const member of this.spTree) member.setGroup(this);
      },
      this,
      [],
    );
    return this;
  }

  /** In galleries, shapes are grey or white, with lines around them. */
  getContrastDrawing(): void {
    for (const { spPr } of this.spTree) if (spPr) showContrast(spPr);
  }

  /** Makes a new diagram one of these parts. It is laid out where it first stands, with the colours of that place. */
  fill(parts: DiagramParts): void {
    const before = this.state;
    this.noteSize();
    this.definitions = parts;
    this.record = writeParts(undefined, parts, []);
    this.note(before);
  }

  /** Shows a new diagram as these shapes, which stand in its record. */
  show(record: Uint8Array, parts: DiagramParts, members: CGraphicObjectBase[]): void {
    const before = this.state;
    this.takeState({ ...noLayout, record, layout: this.layout, parts, members });
    this.note(before);
  }

  /** Gives a new diagram its size before it stands anywhere. */
  takeSize(width: number, height: number): void {
    const xfrm = this.spPr!.xfrm!;
    xfrm.setExtX(width);
    xfrm.setExtY(height);
    this.layOutLater();
  }

  /** A copy that got another size on its way is laid out anew where it first stands, with the colours of that place. */
  layOutLater(): void {
    this.store();
    const { dataModel, layoutDef } = this.getParts();
    if (!dataModel || !layoutDef) return;
    const { width, height } = this.size;
    const xfrm = this.spPr?.xfrm;
    if (xfrm && xfrm.chExtX !== null) xfrm.setChExtX(width);
    if (xfrm && xfrm.chExtY !== null) xfrm.setChExtY(height);
    const before = this.state;
    const record = writeParts(this.record, {}, []);
    this.takeState({ ...noLayout, record, layout: newLayout(), parts: this.definitions });
    this.note(before);
  }

  override draw(graphics: CGraphicsBase): void {
    withoutMarks(() => super.draw(graphics));
    if (!hasPrompts(graphics)) return;
    for (const shape of this.spTree as CShape[]) {
      if (!shape.txBody?.content.IsEmpty() || shape.isTextEdited()) continue;
      const text = this.promptOf(shape);
      if (text) drawPrompt(shape, text, graphics);
    }
  }

  // Changes of the items and of the definitions

  /** With its texts: these know how the letters of a file looked. */
  private getState(): DiagramState {
    if (this.spTree.length) this.getTexts();
    this.store();
    return this.state;
  }
  private get state(): DiagramState {
    const { record, layout, definitions: parts, spTree: members, texts, sizeOfShapes: size } = this;
    return { record, layout, parts, members, texts, size };
  }
  private note(before: DiagramState): void {
    if (History.CanAddChanges()) History.Add(new CChangesDiagram(this, before, this.state));
  }

  /** Where the text lays its drawings out only after changes, these count as well. */
  override Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void {
    super.Refresh_RecalcData(change);
    if (change.Type === diagramChanges.smartArt.dataModel) this.handleUpdateSpTree();
  }

  takeState({ record, layout, ...given }: DiagramState): void {
    // A copy only tells others what they make it from.
    if (record === this.record && layout === this.layout && !given.members.length) return;
    // Others may have written in shapes that nobody has looked at here.
    if (this.parent) this.makeNamedParts();
    if (this.spTree.length) {
      const before = this.getState();
      before.texts!.leave(this.spTree as CShape[]);
      this.former = before;
      this.layouts.set(this.layout, before);
    }
    const known = given.members.length ? undefined : this.layouts.get(layout);
    const { parts, members, texts, size } = known ?? given;
    // The record may be behind what the shapes take over, and behind what has been written here since.
    if (members.length) this.isStored = false;
    this.record = record;
    this.layout = layout;
    this.definitions = parts;
    this.isGenerated = members.length > 0;
    this.laidOutIn = size ?? this.size;
    this.take(members, texts);
  }

  override ResetParametersWithResize(isKeepingRelativeSize?: boolean): void {
    super.ResetParametersWithResize(isKeepingRelativeSize);
    this.fillFrame();
  }
  override changeSize(kw: number, kh: number): void {
    CGraphicObjectBase.prototype.changeSize.call(this, kw, kh);
    this.fillFrame();
  }
  /** In a frame of another size, the items find other places: they are not stretched. */
  private fillFrame(): void {
    const xfrm = this.spPr?.xfrm;
    if (!xfrm) return;
    const { chExtX, chExtY } = xfrm;
    const scaleTo = (width: number | null, height: number | null): void => {
      if (chExtX !== null) xfrm.setChExtX(width);
      if (chExtY !== null) xfrm.setChExtY(height);
    };
    // Texts are measured in the frame as it is from now on.
    scaleTo(xfrm.extX, xfrm.extY);
    if (!this.change(() => true)) scaleTo(chExtX, chExtY);
  }

  /**
   * Changes the data or the definitions, and lays the diagram out anew: one step. False when nothing could be made, or when
   * that isn't wanted.
   */
  change(edit: DiagramEdit, isWanted: (made: MadeLayout) => boolean = () => true): boolean {
    const change = this.changeBy(edit, isWanted);
    if (!change) return false;
    if (History.CanAddChanges()) History.Add(change);
    this.takeState(change.New!);
    return true;
  }

  private changeBy(edit: DiagramEdit, isWanted: (made: MadeLayout) => boolean): OwnDiagramChange | null {
    const before = this.getState();
    const own = this.getParts();
    const next = ExecuteNoHistory(
      () => {
        const parts = { ...own, dataModel: own.dataModel?.createDuplicate() ?? null };
        if (!edit(parts)) return null;
        return { ...parts, dataModel: parts.dataModel && asSaved(parts.dataModel) };
      },
      this,
      [],
    );
    this.layout = newLayout();
    const made = next && this.layOut(next);
    const { layout } = this;
    this.layout = before.layout;
    if (!made || !isWanted(made)) return null;
    made.members = keepArrangement(made.members, before.members, own, this.size);
    const changed: Partial<DiagramParts> = { dataModel: next.dataModel };
    for (const name of ['colorsDef', 'layoutDef', 'styleDef'] as const)
      if (next[name] !== own[name]) Object.assign(changed, { [name]: next[name] });
    const record = writeParts(before.record, changed, made.members);
    const again = (): OwnDiagramChange | null => this.changeBy(edit, isWanted);
    return new OwnDiagramChange(this, before, { record, layout, parts: next, size: this.size, ...made }, again);
  }
}

addMethods(SmartArt, groups);

/** The record of a diagram follows what is written and shown in it. */
class DiagramRecord implements RecordForm<SmartArt> {
  private readonly frame: DrawingRecord<SmartArt> = keptFrame(() => makeObject(historyitem_type_SmartArt, SmartArt));
  read(reader: BinaryPPTYLoader): SmartArt {
    const first = reader.RebuildImages.length;
    const diagram = this.frame.read(reader);
    diagram.noteLook();
    if (reader.IsUseFullUrl) diagram.adoptPictures(reader, first);
    else if (reader.ImageMapChecker) diagram.notePictures(reader.ImageMapChecker);
    return diagram;
  }
  write(writer: CBinaryFileWriter, diagram: SmartArt): void {
    diagram.writeFor(writer, () => this.frame.write(writer, diagram));
  }
}

registerObjectClass(historyitem_type_SmartArt, () => new SmartArt());
registerFrameKind({
  child: GraphicFrameChild.SmartArt,
  objectType: historyitem_type_SmartArt,
  form: new DiagramRecord(),
});
