import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import type { LogicDocument } from '../../../word/document/documentServices.ts';
import { GraphicObjectType } from '../../base/codes/binary/presentationBinary.ts';
import { editor, g_oDocumentUrls } from '../../base/globals.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { keptText } from '../../base/records/keptItems.ts';
import type { PptyPartReader } from '../../format/base/pptyParts.ts';
import type { CT_Hyperlink } from '../../format/CT_Hyperlink.ts';
import type { CUniColor } from '../../format/colors/CUniColor.ts';
import type { CEffectProperties } from '../../format/effects/CEffectProperties.ts';
import type { CBlipFill } from '../../format/fills/CBlipFill.ts';
import type { CSrcRect } from '../../format/fills/CSrcRect.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CXfrm } from '../../format/shape/CXfrm.ts';
import type { CNvPr, NvPr, Ph, UniMedia } from '../../format/shape/nonVisual.ts';
import type { CBodyPr } from '../../format/text/CBodyPr.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { FmtScheme } from '../../format/theme/FmtScheme.ts';
import type { FontRef, StyleRef } from '../../format/theme/StyleRef.ts';
import type { Geometry } from '../geometry/Geometry.ts';
import { CConnectionShape } from '../objects/CConnectionShape.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import type { CShape } from '../objects/CShape.ts';
import type { CSignatureLine } from '../objects/CSignatureLine.ts';
import type { CTextBody } from '../objects/text/CTextBody.ts';
import { bodyPr } from './bodyRecords.ts';
import { CBuilderImages } from './CBuilderImages.ts';
import { uniColor } from './colorRecords.ts';
import { keepChild, readChildRecords, recordEnd } from './DrawingRecord.ts';
import { lastOf } from './drawingNumbers.ts';
import { effectProperties } from './effectRecords.ts';
import { rectangle, uniFill } from './fillRecords.ts';
import { readGeometry } from './geometryRecords.ts';
import { ln } from './lineRecords.ts';
import { cNvPr, hyperlink, nvPr, ph } from './nonVisualRecords.ts';
import { readGraphicObject, shapeTree } from './objectRecords.ts';
import { type PdfRunFontInfo, pdfRunFontInfo } from './pdfRunFonts.ts';
import { fontRef, grpSpPr, shapeStyle, signatureLine, spPr, styleRef, xfrm } from './shapeRecords.ts';
import { textPr } from './textFormatRecords.ts';
import { readCellText, readElementText, type TextElement, textBody } from './textRecords.ts';
import { fmtScheme, theme } from './themeRecords.ts';

/** Reads the text of shapes, where that is the content of a document: it stands in the same data. */
export interface DocumentTextReader {
  readonly document: LogicDocument | null;
  readText(position: number, length: number, content: CDocumentContentBase): void;
  /** Tells of a box that a text of several boxes runs through, with the number of that text and the place of the box. */
  linkBox(box: CShape, text: number, place: number): void;
}

const metafile = /(?:emf|wmf)$/;

/** Reads the records of presentations, and of drawings in every binary. */
export class BinaryPPTYLoader implements PptyPartReader {
  stream = new FileStream();
  presentation: object | null = null;
  DrawingDocument: object | null = null;
  /** The slide, layout, master or page of notes that is being read. */
  TempMainObject: { getObjectType?(): number } | null = null;
  /** The reader of the document around a drawing in text. */
  BaseReader: DocumentTextReader | null = null;
  /** The drawings by their numbers in the file. */
  map_shapes_by_id = new Map<number, CGraphicObjectBase>();
  /** The styles of tables by the names that files have for them. */
  map_table_styles: Record<string, string> = {};
  /** Adds a style that every program knows without its definition, and gives its id. */
  addKnownTableStyle: ((name: string) => string | undefined) | null = null;
  private connectors: CConnectionShape[] = [];

  /** A theme of the gallery is being read. */
  IsThemeLoader = false;
  CurrentLoadThemeIndex = 0;
  /** Notes the ids of all pictures. */
  ImageMapChecker: Record<string, boolean> | null = null;
  /** Pictures go by full addresses: what is read comes from elsewhere. */
  IsUseFullUrl = false;
  RebuildImages: CBuilderImages[] = [];
  /** Films and sounds that came from another document: they have the names that they had there. */
  readonly RebuildMedia: UniMedia[] = [];
  insertDocumentUrlsData: { imageMap?: Readonly<Record<string, string>> | null } | null = null;
  /** The link that stands among the formatting of a text, and its record; undefined while no text is read that could be one. */
  textLink: { readonly link: CT_Hyperlink; readonly bytes: Uint8Array } | null | undefined;

  // Pictures

  Start_UseFullUrl(): void {
    this.IsUseFullUrl = true;
  }

  End_UseFullUrl(): CBuilderImages[] {
    const images = this.RebuildImages;
    this.IsUseFullUrl = false;
    this.RebuildImages = [];
    return images;
  }

  /** A reader for a drawing in the text of the one that is read here: its pictures come from the same place. */
  createInner(): BinaryPPTYLoader {
    const { IsUseFullUrl, RebuildImages, insertDocumentUrlsData } = this;
    return Object.assign(new BinaryPPTYLoader(), { IsUseFullUrl, RebuildImages, insertDocumentUrlsData });
  }

  /** Gives a fill the picture of an id that was read. */
  initAfterBlipFill(stored: string, fill: CBlipFill): void {
    let id = stored;
    if (this.IsUseFullUrl) id = this.insertDocumentUrlsData?.imageMap?.[g_oDocumentUrls.mediaPrefix + id] ?? id;
    // Browsers show no metafiles: the converter has drawn them anew.
    if (!(editor as { isOpenOOXInBrowser?: boolean } | null)?.isOpenOOXInBrowser) id = id.replace(metafile, 'svg');
    if (this.IsThemeLoader) id = `theme${this.CurrentLoadThemeIndex + 1}/media/${id}`;
    fill.RasterImageId = id;
    if (this.ImageMapChecker) this.ImageMapChecker[id] = true;
    if (this.IsUseFullUrl) this.RebuildImages.push(new CBuilderImages(fill, id));
  }

  /** The id of a table's style by the name that files have for it. */
  findTableStyle(name: string): string | undefined {
    const id = this.map_table_styles[name] ?? this.addKnownTableStyle?.(name);
    if (id) this.map_table_styles[name] = id;
    return id;
  }

  // Connectors

  ClearConnectedObjects(): void {
    this.connectors = [];
  }
  AddConnectedObject(connector: CConnectionShape): void {
    this.connectors.push(connector);
  }
  /** Reads drawings whose numbers are of their own kind, apart from those around them. */
  readApart<T>(read: () => T): T {
    const { map_shapes_by_id: outer, connectors } = this;
    this.map_shapes_by_id = new Map();
    this.connectors = [];
    const result = read();
    this.AssignConnectedObjects();
    this.map_shapes_by_id = outer;
    this.connectors = connectors;
    return result;
  }

  AssignConnectedObjects(): void {
    for (const connector of this.connectors) connector.assignConnection(this.map_shapes_by_id);
  }

  // Drawings

  /** A drawing by its type; null for a kind that nobody reads. */
  ReadGraphicObject(): CGraphicObjectBase | null {
    const type = this.stream.GetUChar();
    const drawing = readGraphicObject(this, type);
    if (!drawing) return null;
    const id = drawing.getFormatId();
    if (id !== null && !this.map_shapes_by_id.has(id)) this.map_shapes_by_id.set(id, drawing);
    if (drawing instanceof CConnectionShape) this.AddConnectedObject(drawing);
    return drawing;
  }

  /** A member of a tree of drawings. What stands behind it in its place counts where nobody can show it. */
  ReadSpTreeElement(): CGraphicObjectBase | null {
    const { stream } = this;
    let drawing: CGraphicObjectBase | null;
    if (stream.data[stream.cur] === GraphicObjectType.AlternateContent) {
      stream.Skip2(1);
      drawing = this.ReadSpTreeElement();
    } else drawing = this.ReadGraphicObject();
    if (drawing && this.TempMainObject) drawing.setParent(this.TempMainObject);
    if (stream.data[stream.cur] !== GraphicObjectType.AlternateContent || stream.cur >= stream.size) return drawing;
    stream.Skip2(1);
    const end = recordEnd(stream);
    const isShown = drawing && (drawing as { isSupported?(): boolean }).isSupported?.() !== false;
    const other = isShown ? null : this.ReadSpTreeElement();
    stream.Seek2(end);
    return other ?? drawing;
  }

  /**
   * The members of a group that is all that a record holds. What the file says of the group besides, such as members that
   * nobody here knows, stays with the owner, under a number of its own.
   */
  ReadGroupShapeMain(owner?: object, within = 0): CGraphicObjectBase[] {
    const { stream } = this;
    const end = recordEnd(stream);
    stream.Skip2(5);
    let members: CGraphicObjectBase[] = [];
    readChildRecords(this, end, (type) => {
      if (type === 2) members = shapeTree.read(this) ?? [];
      else if (owner && type === keptText) keepChild(stream, owner, (within << 8) | type);
      else return false;
      return true;
    });
    this.giveOwnNumbers(members);
    return members;
  }

  /** Of two drawings with one number, the later one gets another. */
  private giveOwnNumbers(drawings: readonly CGraphicObjectBase[]): void {
    const { map_shapes_by_id: known } = this;
    let last = lastOf(known.keys());
    for (const drawing of drawings) {
      const number = drawing.getFormatId();
      if (number === null || known.get(number) === drawing) continue;
      drawing.getCNvProps()?.setId(++last);
      known.set(last, drawing);
    }
  }

  // Records whose type was taken

  ReadUniColor(): CUniColor | null {
    return uniColor.read(this);
  }
  ReadUniFill(): CUniFill | null {
    return uniFill.read(this);
  }
  ReadRect(isMain: boolean): CSrcRect | null {
    return rectangle(isMain).read(this);
  }
  ReadLn(): CLn {
    return ln.read(this);
  }
  ReadEffectProperties(): CEffectProperties | null {
    return effectProperties.read(this);
  }
  ReadGeometry(frame: CXfrm | null): Geometry | null {
    return readGeometry(this, frame);
  }
  ReadSpPr(properties: CSpPr): void {
    spPr.readInto(this, properties);
  }
  ReadGrSpPr(properties: CSpPr): void {
    grpSpPr.readInto(this, properties);
  }
  ReadXfrm(): CXfrm {
    return xfrm.read(this);
  }
  ReadShapeStyle(): CShapeStyle {
    return shapeStyle.read(this);
  }
  ReadStyleRef(): StyleRef {
    return styleRef.read(this);
  }
  ReadFontRef(): FontRef {
    return fontRef.read(this);
  }
  ReadSignatureLine(): CSignatureLine {
    return signatureLine.read(this);
  }
  ReadBodyPr(): CBodyPr {
    return bodyPr.read(this);
  }
  ReadRunProperties(): ReturnType<typeof textPr.read> {
    return textPr.read(this);
  }
  /** The text of a shape, into the body that it has or a new one. */
  ReadTextBody(shape: { txBody: CTextBody | null } | null = null): CTextBody {
    if (shape?.txBody) return textBody.readInto(this, shape.txBody);
    const body = textBody.read(this);
    if (shape) body.setParent(shape);
    return body;
  }
  ReadTextBodyTxPr(owner: TextElement): CTextBody {
    return readElementText(this, owner);
  }
  ReadTextBody2(content: CDocumentContentBase): void {
    readCellText(this, content);
  }
  ReadPdfRunFontInfo(): PdfRunFontInfo {
    return pdfRunFontInfo.read(this);
  }
  ReadCNvPr(properties: CNvPr): void {
    cNvPr.readInto(this, properties);
  }
  ReadNvPr(properties: NvPr): void {
    nvPr.readInto(this, properties);
  }
  ReadPH(): Ph {
    return ph.read(this);
  }
  ReadHyperlink(): CT_Hyperlink | null {
    return hyperlink.read(this);
  }
  ReadFmtScheme(scheme: FmtScheme): void {
    fmtScheme.readInto(this, scheme);
  }

  /** A theme with its type. */
  ReadTheme(): CTheme | null {
    const result = theme.read(this);
    if (result) result.presentation = this.presentation;
    return result;
  }
}
