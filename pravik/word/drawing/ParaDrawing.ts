import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  drawing_Anchor,
  drawing_Inline,
  WRAPPING_TYPE_NONE,
} from '../../common/base/codes/binary/documentDrawings.ts';
import { historyitem_type_Drawing, historyitem_type_GroupShape } from '../../common/base/codes/objectTypes.ts';
import { para_Drawing } from '../../common/base/codes/paraItems.ts';
import { editor, g_oIdCounter, g_oTableId } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import {
  readBytes,
  readDouble,
  readLong,
  readObject,
  readString,
  writeBytes,
  writeDouble,
  writeLong,
  writeObject,
  writeString,
} from '../../common/format/base/historyValues.ts';
import { CNvPr } from '../../common/format/shape/nonVisual.ts';
import { openLogicDocument } from '../../common/formatting/openDocument.ts';
import { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CLock } from '../../common/history/coediting/CLock.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { RelativeSize } from '../../common/shapes/objects/objectFrame.ts';
import { CCopyObjectProperties, type DrawingView } from '../../common/shapes/objects/types.ts';
import { copyTogether } from '../../common/shapes/transfer/copyTogether.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CAnchorPosition } from './CAnchorPosition.ts';
import { CWrapPolygon } from './CWrapPolygon.ts';
import type { PositionRule } from './drawingChanges.ts';
import { drawingLayout } from './drawingLayout.ts';
import { type DrawnLine, drawingPainting } from './drawingPainting.ts';
import { drawingPlacement } from './drawingPlacement.ts';
import { drawingProperties } from './drawingProperties.ts';
import { drawingQueries } from './drawingQueries.ts';
import { drawingRemoval } from './drawingRemoval.ts';
import { drawingTextWrap } from './drawingTextWrap.ts';

export { drawing_Anchor, drawing_Inline };

const groups = [
  drawingProperties,
  drawingQueries,
  drawingLayout,
  drawingPainting,
  drawingTextWrap,
  drawingPlacement,
  drawingRemoval,
] as const;

/** The layer of drawings that the document keeps. */
export interface DrawingRegistry {
  readonly drawings?: ReadonlyMap<string, ParaDrawing>;
  addGraphicObject(drawing: ParaDrawing): void;
  removeById(page: number, id: string): void;
}

/** An equation that replaces the picture of an old one. */
export interface CarriedEquation extends CParagraphContentBase {
  Copy(): CarriedEquation;
  Correct_AfterConvertFromEquation(): void;
  ProcessingOldEquationConvert(): void;
}

/** A position rule, and whether the room that the object paints counts in place of its frame. */
interface PlacingRule extends PositionRule {
  UseAlign: boolean;
}

export interface ParaDrawing extends MethodsBeyond<CRunElementBase, typeof groups> {}

/**
 * A shape, a picture, a chart or the like in text. Inline it stands in its line as a wide character does; anchored it
 * floats on the page, text flows around it, and the layer of drawings paints it behind or before the text.
 */
export class ParaDrawing extends CRunElementBase {
  Id = g_oIdCounter.Get_NewId();
  Lock = new CLock();
  GraphicObj: CGraphicObjectBase | null;
  Parent: Paragraph | null;
  run: ParaRun | null = null;
  DocumentContent: CDocumentContentBase | null;
  DrawingDocument: DrawingView | null;
  LogicDocument: LogicDocument | null = null;
  graphicObjects: DrawingRegistry | null = null;
  DrawingType: number = drawing_Inline;
  wrappingType: number = WRAPPING_TYPE_NONE;
  wrappingPolygon: CWrapPolygon;
  behindDoc = false;
  AllowOverlap = true;
  LayoutInCell = true;
  /** The order among floating drawings, from below. */
  RelativeHeight = 0;
  Distance = { L: 0, T: 0, R: 0, B: 0 };
  /** The room that shadows and the like take around the frame. */
  EffectExtent = { L: 0, T: 0, R: 0, B: 0 };
  Extent: { W: number; H: number };
  SizeRelH: RelativeSize | null = null;
  SizeRelV: RelativeSize | null = null;
  PositionH: PlacingRule = {
    RelativeFrom: c_oKweRelativeFromH.Column,
    Align: false,
    Value: 0,
    Percent: false,
    UseAlign: false,
  };
  PositionV: PlacingRule = {
    RelativeFrom: c_oKweRelativeFromV.Paragraph,
    Align: false,
    Value: 0,
    Percent: false,
    UseAlign: false,
  };
  Internal_Position = new CAnchorPosition();
  // Where the frame stands on its page.
  X = 0;
  Y = 0;
  OrigY = 0;
  ShiftY = 0;
  PageNum = 0;
  // The room that the drawing takes in its line.
  Width = 0;
  Height = 0;
  WidthVisible = 0;
  LineTop: number | null = null;
  LineBottom: number | null = null;
  docPr = new CNvPr();
  ParaMath: CarriedEquation | null = null;
  Form = false;
  /** The element of the file, with all that nothing here can tell: of an embedded object, or of a drawing of unknown kind. */
  Source: string | null = null;
  /**
   * The element of an older program that the drawing came from, and what the drawing was like then; of a picture that
   * stands for what others know better, also what it was like wherever it stands.
   */
  Original: { readonly source: string; look: Uint8Array | null; picture: Uint8Array | null } | null = null;
  /** The place in lengths that the file gives beside a share of the page: it holds until layout finds one. */
  readonly plainPlace: { H?: number; V?: number } = {};
  /** What the file says of its place that nothing here knows. */
  kept: KeptItems | undefined = undefined;
  bNotPreDelete = false;
  /** Layout leaves the drawing where it is. */
  SkipOnRecalculate = false;

  constructor(
    width = 0,
    height = 0,
    object: CGraphicObjectBase | null = null,
    drawingDocument: DrawingView | null = null,
    content: CDocumentContentBase | null = null,
    parent: Paragraph | null = null,
  ) {
    super();
    this.Extent = { W: width, H: height };
    this.GraphicObj = object;
    this.DrawingDocument = drawingDocument;
    this.DocumentContent = content;
    this.Parent = parent;
    this.wrappingPolygon = new CWrapPolygon(this);
    this.takeDocument();
    g_oTableId.Add(this, this.Id);
  }

  get Type(): number {
    return para_Drawing;
  }
  get drawingDocument(): DrawingView | null {
    return this.DrawingDocument ?? editor?.WordControl?.m_oDrawingDocument ?? null;
  }
  get document(): LogicDocument | null {
    return this.LogicDocument;
  }
  /** The page that hits are tested on. */
  get pageIndex(): number {
    return this.PageNum;
  }

  Get_Id(): string {
    return this.Id;
  }
  GetId(): string {
    return this.Id;
  }

  /** Finds the document and its layer of drawings. */
  takeDocument(known = this.LogicDocument): void {
    const document = this.Parent?.LogicDocument ?? this.DocumentContent?.GetLogicDocument() ?? known;
    if (document === this.LogicDocument) return;
    this.LogicDocument = document;
    this.graphicObjects = (document?.getFloatLayer?.() as unknown as DrawingRegistry | null) ?? null;
    this.graphicObjects?.addGraphicObject?.(this);
  }

  override IsDrawing(): boolean {
    return true;
  }
  override IsInline(): boolean {
    return this.Is_Inline();
  }
  override SetParent(run: ParaRun | null): void {
    this.run = run;
    if (run?.Paragraph) this.Set_Parent(run.Paragraph);
  }
  override GetRun(): ParaRun | null {
    return this.run;
  }

  override Measure(): void {
    this.measureObject();
  }

  override Draw(_x: number, _y: number, graphics: CGraphicsBase, line?: DrawnLine): void {
    this.drawInLine(graphics, line);
  }

  // Copies

  override Copy(copyPr?: CopyOptions): ParaDrawing {
    const copy = new ParaDrawing(this.Extent.W, this.Extent.H, null, this.DrawingDocument);
    const options = new CCopyObjectProperties();
    options.contentCopyPr = copyPr ?? null;
    copy.Form = this.Form;
    copy.Source = this.Source;
    copy.Original = this.Original;
    copy.kept = this.kept;
    this.copyObject(copy, options);
    copy.takePlacement(this);
    copy.wrappingPolygon.fromOther(this.wrappingPolygon);
    copy.Set_BehindDoc(this.behindDoc);
    copy.Set_RelativeHeight(this.RelativeHeight);
    if (!this.LayoutInCell) copy.Set_LayoutInCell(false);
    if (this.SizeRelH) copy.SetSizeRelH({ ...this.SizeRelH });
    if (this.SizeRelV) copy.SetSizeRelV({ ...this.SizeRelV });
    copy.setExtent(this.Extent.W, this.Extent.H);
    const { L, T, R, B } = this.EffectExtent;
    if (Math.max(L, T, R, B) > 0) copy.setEffectExtent(L, T, R, B);
    copy.docPr.setFromOther(this.docPr);
    if (this.ParaMath) copy.Set_ParaMath(this.ParaMath.Copy());
    return copy;
  }

  /** A copy of the look and the place alone. */
  copy(): ParaDrawing {
    const copy = new ParaDrawing(this.Extent.W, this.Extent.H, null, editor?.WordControl?.m_oDrawingDocument ?? null);
    this.copyObject(copy);
    copy.takePlacement(this);
    copy.Set_BehindDoc(this.behindDoc);
    copy.SetForm(this.Form);
    const { L, T, R, B } = this.EffectExtent;
    copy.setEffectExtent(L, T, R, B);
    return copy;
  }

  private copyObject(copy: ParaDrawing, options?: CCopyObjectProperties): void {
    if (!this.GraphicObj) return;
    const copyOf = (drawing: CGraphicObjectBase): CGraphicObjectBase => drawing.copy(options);
    // Connectors of a group join its copies.
    const isGroup = this.GraphicObj.getObjectType() === historyitem_type_GroupShape;
    const object = isGroup ? copyTogether([this.GraphicObj], copyOf)[0]! : copyOf(this.GraphicObj);
    copy.Set_GraphicObject(object);
    object.setParent(copy);
  }

  // Co-editing: what the setters change travels as changes

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_Drawing);
    writer.WriteString2(this.Id);
    writeDouble(writer, this.Extent.W);
    writeDouble(writer, this.Extent.H);
    writeObject(writer, this.GraphicObj);
    writeObject(writer, this.DocumentContent);
    writeObject(writer, this.Parent);
    writeObject(writer, this.wrappingPolygon);
    writeLong(writer, this.RelativeHeight);
    writeObject(writer, this.docPr);
    writer.WriteBool(this.Form);
    writeString(writer, this.Source);
    writeString(writer, this.Original?.source);
    if (!this.Original) return;
    writeBytes(writer, this.Original.look);
    writeBytes(writer, this.Original.picture);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    this.DrawingDocument = editor?.WordControl?.m_oDrawingDocument ?? null;
    this.Extent = { W: readDouble(reader) ?? 0, H: readDouble(reader) ?? 0 };
    this.GraphicObj = readObject<CGraphicObjectBase>(reader) ?? null;
    this.DocumentContent = readObject<CDocumentContentBase>(reader) ?? null;
    this.Parent = readObject<Paragraph>(reader) ?? null;
    this.wrappingPolygon = readObject<CWrapPolygon>(reader) ?? this.wrappingPolygon;
    this.wrappingPolygon.wordGraphicObject = this;
    this.RelativeHeight = readLong(reader) ?? 0;
    this.docPr = readObject<CNvPr>(reader) ?? this.docPr;
    this.Form = reader.GetBool();
    this.Source = readString(reader) ?? null;
    const source = readString(reader);
    if (source !== undefined)
      this.Original = { source, look: readBytes(reader) ?? null, picture: readBytes(reader) ?? null };
    this.LogicDocument = null;
    this.takeDocument(openLogicDocument());
    g_oTableId.Add(this, this.Id);
  }

  /** In a run it is named by its id. */
  override Write_ToBinary(writer: CMemory): void {
    writer.WriteLong(this.Type);
    writer.WriteString2(this.Id);
  }
}
addMethods(ParaDrawing, groups);
registerObjectClass(historyitem_type_Drawing, () => new ParaDrawing());
