import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import { c_nVersionNoBase64 } from '../../base/codes/binary/documentBinary.ts';
import { editor, g_oDocumentUrls } from '../../base/globals.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import type { PptyPartWriter } from '../../format/base/pptyParts.ts';
import type { CT_Hyperlink } from '../../format/CT_Hyperlink.ts';
import type { CUniColor } from '../../format/colors/CUniColor.ts';
import type { CEffectLst } from '../../format/effects/CEffectLst.ts';
import type { CEffectContainer } from '../../format/effects/effects.ts';
import type { CSrcRect } from '../../format/fills/CSrcRect.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CXfrm } from '../../format/shape/CXfrm.ts';
import type { CBodyPr } from '../../format/text/CBodyPr.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { FmtScheme } from '../../format/theme/FmtScheme.ts';
import type { FontRef, StyleRef } from '../../format/theme/StyleRef.ts';
import { dataAddressOf } from '../../images/dataAddressOf.ts';
import { loadedPicture } from '../../images/loadedPicture.ts';
import type { Geometry } from '../geometry/Geometry.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import type { CSignatureLine } from '../objects/CSignatureLine.ts';
import { bodyPr } from './bodyRecords.ts';
import { uniColor } from './colorRecords.ts';
import { effectContainer, effectList } from './effectRecords.ts';
import { rectangle, uniFill } from './fillRecords.ts';
import { writeGeometry } from './geometryRecords.ts';
import { ln } from './lineRecords.ts';
import { hyperlink } from './nonVisualRecords.ts';
import { writeGraphicObject } from './objectRecords.ts';
import { fontRef, grpSpPr, shapeStyle, signatureLine, spPr, styleRef, xfrm, xfrmRot } from './shapeRecords.ts';
import { fmtScheme, theme } from './themeRecords.ts';

type Maybe<T> = T | null | undefined;

const remoteAddress = /^(?:https?|ftp|file|data):/;

/** What the page around the editor tells of pictures. */
interface WritingPage {
  readonly IsEmbedImagesInInternalFormat?: boolean;
}

const photo = /^data:image\/(?:jpeg|png|gif);/;

/** The picture as an address that holds it; nothing while it is not loaded. A painted photo is many times its file. */
function embedded(id: string): string | null {
  const file = dataAddressOf(id);
  if (file && photo.test(file)) return file;
  const image = loadedPicture(id);
  if (!image) return null;
  const canvas = document.createElement('canvas');
  canvas.width = image.naturalWidth;
  canvas.height = image.naturalHeight;
  canvas.getContext('2d')!.drawImage(image, 0, 0);
  return canvas.toDataURL('image/png');
}

/** Pictures as addresses that hold them, once each. */
export class PicturesBeside {
  private readonly names = new Map<string, string>();

  nameOf(address: string): string {
    const name = this.names.get(address) ?? nameBeside(this.names.size);
    this.names.set(address, name);
    return name;
  }
  get addresses(): string[] {
    return [...this.names.keys()];
  }
}
/** The name of a picture by its place among them. */
export const nameBeside = (place: number): string => `beside ${place}`;

/**
 * Writes the records of presentations, and of drawings in every binary. Attributes are written always by the operations
 * that end in 1, and only when they are set by the others.
 */
export class CBinaryFileWriter extends CMemory implements PptyPartWriter {
  /** The names of the fonts in use. */
  font_map: Record<string, boolean> = {};
  /** Pictures go by full addresses: what is written leaves this document. */
  IsUseFullUrl = false;
  /** The address of the folder with the media of themes. */
  PresentationThemesOrigin = '';
  /** The names under which the styles of tables are written. */
  tableStylesGuides: Record<string, string> = {};
  /** Writes the text of a shape, where that is the content of a document. */
  writeDocumentText: ((content: CDocumentContentBase, memory: CMemory) => void) | null = null;
  /** Where the bodies of the open records begin. */
  private readonly bodies: number[] = [];

  // Records

  StartRecord(type: number): void {
    this.WriteUChar(type);
    this.Skip(4);
    this.bodies.push(this.pos);
  }

  EndRecord(): void {
    const body = this.bodies.pop();
    if (body === undefined) return;
    const end = this.pos;
    this.pos = body - 4;
    this.WriteULong(end - body);
    this.pos = end;
  }

  WriteRecord1<T>(type: number, value: T, write: (value: T) => void): void {
    this.StartRecord(type);
    write.call(this, value);
    this.EndRecord();
  }

  WriteRecord2<T>(type: number, value: Maybe<T>, write: (value: T) => void): void {
    if (value !== null && value !== undefined) this.WriteRecord1(type, value, write);
  }

  WriteRecord3<T>(type: number, value: T, write: (value: T) => void): void {
    this.WriteRecord1(type, value, write);
  }

  WriteRecord4(type: number, value: Maybe<{ toStream(writer: CBinaryFileWriter): void }>): void {
    this.WriteRecord2(type, value, (object) => object.toStream(this));
  }

  WriteRecordPPTY(type: number, value: Maybe<{ toPPTY(writer: CBinaryFileWriter): void }>): void {
    this.WriteRecord2(type, value, (object) => object.toPPTY(this));
  }

  WriteRecordArray<T>(type: number, element: number, values: readonly T[], write: (value: T) => void): void {
    this.StartRecord(type);
    this.WriteULong(values.length);
    for (const value of values) this.WriteRecord1(element, value, write);
    this.EndRecord();
  }

  // Attributes

  _WriteBool1(index: number, value: Maybe<boolean>): void {
    this.WriteUChar(index);
    this.WriteBool(value);
  }
  _WriteBool2(index: number, value: Maybe<boolean>): void {
    if (value !== null && value !== undefined) this._WriteBool1(index, value);
  }
  _WriteUChar1(index: number, value: number): void {
    this.WriteUChar(index);
    this.WriteUChar(value);
  }
  _WriteUChar2(index: number, value: Maybe<number>): void {
    if (value !== null && value !== undefined) this._WriteUChar1(index, value);
  }
  _WriteLimit2(index: number, value: Maybe<number>): void {
    this._WriteUChar2(index, value);
  }
  _WriteInt1(index: number, value: number): void {
    this.WriteUChar(index);
    this.WriteLong(value);
  }
  _WriteInt2(index: number, value: Maybe<number>, scale = 1): void {
    this._WriteInt4(index, value, scale);
  }
  /** A number times a factor, to the nearest whole one. */
  _WriteInt4(index: number, value: Maybe<number>, scale: number): void {
    if (value !== null && value !== undefined) this._WriteInt1(index, Math.round(value * scale));
  }
  _WriteUInt2(index: number, value: Maybe<number>): void {
    if (value !== null && value !== undefined) this._WriteInt1(index, value);
  }
  _WriteDoubleReal2(index: number, value: Maybe<number>): void {
    if (value === null || value === undefined) return;
    this.WriteUChar(index);
    this.WriteDouble2(value);
  }
  _WriteString1(index: number, value: Maybe<string>): void {
    this.WriteUChar(index);
    this.WriteString2(value ?? '');
  }
  _WriteString2(index: number, value: Maybe<string>): void {
    if (value !== null && value !== undefined) this._WriteString1(index, value);
  }

  /** The text as UTF-8 behind the number of its bytes; what is no text is written as one. */
  WriteString2Utf8(value: unknown): void {
    const start = this.pos;
    this.Skip(4);
    const text = String(value);
    for (let at = 0; at < text.length; at++) {
      const unit = text.charCodeAt(at);
      const isPair = unit >= 0xd800 && unit <= 0xdfff && at + 1 < text.length;
      const code = isPair ? 0x10000 + (((unit & 1023) << 10) | (text.charCodeAt(++at) & 1023)) : unit;
      this.WriteUtf8Char(code);
    }
    const end = this.pos;
    this.pos = start;
    this.WriteULong(end - start - 4);
    this.pos = end;
  }

  /** A whole document behind its header: the bytes, or a text that stands for them. The caller writes the main tables. */
  WriteDocument3<T>(
    presentation: T,
    isBase64: boolean,
    prefix: string | null,
    write: (writer: CBinaryFileWriter, presentation: T) => void,
  ): Uint8Array | string {
    this.WriteXmlString(`${prefix ?? `PPTY;v${c_nVersionNoBase64};`}0;`);
    write(this, presentation);
    return isBase64 ? this.GetBase64Memory() : this.GetDataUint8();
  }

  // Pictures

  Start_UseFullUrl(): void {
    this.IsUseFullUrl = true;
  }
  End_UseFullUrl(): void {
    this.IsUseFullUrl = false;
  }
  Start_UseDocumentOrigin(origin: string): void {
    this.PresentationThemesOrigin = origin;
  }

  /** What is written goes to other documents, and its pictures with it. */
  get isEmbedding(): boolean {
    return (globalThis as WritingPage).IsEmbedImagesInInternalFormat === true;
  }

  /** Pictures that go beside what is written, with their names in it; null where they stand in it themselves. */
  beside: PicturesBeside | null = null;

  /** The id under which a picture is written. */
  prepareRasterImageIdForWrite(id: string): string {
    const address = this.isEmbedding && embedded(id);
    if (address) return this.beside?.nameOf(address) ?? address;
    if (this.isEmbedding) return id;
    if (!this.IsUseFullUrl || remoteAddress.test(id)) return id;
    if (id.startsWith('theme') && editor) return this.PresentationThemesOrigin + id;
    return g_oDocumentUrls.getImageUrl(id) ?? id;
  }

  /** Hears of each film and each sound that is written. */
  onMedia(_name: string): void {}

  // The bodies of records

  WriteUniColor(color: Maybe<CUniColor>): void {
    if (color) uniColor.write(this, color);
  }
  WriteUniFill(fill: Maybe<CUniFill>): void {
    if (fill) uniFill.write(this, fill);
  }
  WriteUniFillRect(rect: CSrcRect): void {
    rectangle(true).write(this, rect);
  }
  WriteLn(line: Maybe<CLn>): void {
    if (line) ln.write(this, line);
  }
  WriteEffectLst(effects: CEffectLst): void {
    this.WriteRecord1(1, effects, (value) => effectList.write(this, value));
  }
  WriteEffectDag(effects: CEffectContainer): void {
    this.WriteRecord1(effects.Type, effects, (value) => effectContainer.form.write(this, value));
  }
  WriteGeometry(geometry: Maybe<Geometry>): void {
    if (geometry) writeGeometry(this, geometry);
  }
  WriteSpPr(properties: CSpPr): void {
    spPr.write(this, properties);
  }
  WriteGrpSpPr(properties: CSpPr): void {
    grpSpPr.write(this, properties);
  }
  WriteXfrm(frame: CXfrm): void {
    xfrm.write(this, frame);
  }
  WriteXfrmRot(frame: CXfrm): void {
    xfrmRot.write(this, frame);
  }
  WriteShapeStyle(style: CShapeStyle): void {
    shapeStyle.write(this, style);
  }
  WriteStyleRef(reference: StyleRef): void {
    styleRef.write(this, reference);
  }
  WriteFontRef(reference: FontRef): void {
    fontRef.write(this, reference);
  }
  WriteSignatureLine(line: CSignatureLine): void {
    signatureLine.write(this, line);
  }
  WriteBodyPr(properties: Maybe<CBodyPr>): void {
    bodyPr.write(this, properties ?? bodyPr.create());
  }
  Write_Hyperlink2(link: CT_Hyperlink): void {
    hyperlink.write(this, link);
  }
  WriteFmtScheme(scheme: FmtScheme): void {
    fmtScheme.write(this, scheme);
  }
  /** A theme as a whole record. */
  WriteTheme(value: CTheme): void {
    theme.write(this, value);
  }

  /** A drawing as a whole record. Nothing is written of a kind that has none. */
  WriteSpTreeElem(drawing: CGraphicObjectBase): void {
    writeGraphicObject(this, drawing);
  }
}
