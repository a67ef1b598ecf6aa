import { FT_Stream2, type StreamPosition } from '../../base/memory/FT_Stream2.ts';
import type { KeptItem, KeptItems } from '../../base/records/keptItems.ts';
import type { CT_Hyperlink } from '../../format/CT_Hyperlink.ts';
import type { CUniColor } from '../../format/colors/CUniColor.ts';
import { CEffectLst } from '../../format/effects/CEffectLst.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CXfrm } from '../../format/shape/CXfrm.ts';
import type { CBodyPr } from '../../format/text/CBodyPr.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { FontRef, StyleRef } from '../../format/theme/StyleRef.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';
import { isDocumentEffect, isSlideEffects, isUnderlineFill, underlineOf } from '../effects/textEffects.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import type { CTextBody } from '../objects/text/CTextBody.ts';
import { BinaryPPTYLoader, type DocumentTextReader } from './BinaryPPTYLoader.ts';
import { child, DrawingRecord, recordEnd } from './DrawingRecord.ts';
import { effectList, effectProperties } from './effectRecords.ts';
import { uniFill } from './fillRecords.ts';

type Caller = DocumentTextReader | null;

const wholeTurn = 2 * Math.PI;

/** What `ReadShapeProperty` reads. */
const lineProperty = 0;
const fillProperty = 1;

/** Something kept as the record that it was: one begins with its kind and the length. */
function keptRecord({ bytes }: KeptItem): FT_Stream2 {
  const record = new Uint8Array(bytes.length + 5);
  new DataView(record.buffer).setUint32(1, bytes.length, true);
  record.set(bytes, 5);
  return new FT_Stream2(record);
}

const underlineFill = new DrawingRecord<{ fill: CUniFill | null }>(() => ({ fill: null }), null, [
  child(0, 'fill', uniFill),
]);

/** Reads the drawings, themes and texts that other binaries hold as records of presentations. */
export class CPPTXContentLoader {
  Reader: BinaryPPTYLoader | null = null;
  /** The reader of the document around the record in hand. */
  BaseReader: Caller = null;
  ImageMapChecker: Record<string, boolean> | null = null;

  /** Forgets the document that was read last. */
  Clear(isKeepingReader = false): void {
    this.BaseReader = null;
    this.ImageMapChecker = null;
    if (!isKeepingReader) this.Reader = null;
  }

  /** The reader, standing where the caller's stream does. */
  CheckStreamStart(stream: StreamPosition): BinaryPPTYLoader {
    this.Reader ??= new BinaryPPTYLoader();
    this.Reader.ImageMapChecker = this.ImageMapChecker;
    this.Reader.stream.FromStream(stream);
    return this.Reader;
  }

  /** The caller goes on behind what was read. */
  CheckStreamEnd(stream: StreamPosition): void {
    stream.pos = this.Reader!.stream.pos;
    stream.cur = this.Reader!.stream.cur;
  }

  /** Reads one record. What is read within it, such as the text of a shape, may hold others. */
  ReadPPTXElement<Result>(caller: Caller, stream: StreamPosition, read: (reader: BinaryPPTYLoader) => Result): Result {
    const outer = this.Reader;
    const { BaseReader } = this;
    // A drawing in the text of a shape is read by a reader of its own: the outer one still stands in that shape.
    if (outer && this.depth > 0) this.Reader = outer.createInner();
    this.depth++;
    if (caller) this.BaseReader = caller;
    const reader = this.CheckStreamStart(stream);
    reader.BaseReader = this.BaseReader;
    try {
      return read(reader);
    } finally {
      this.CheckStreamEnd(stream);
      this.depth--;
      if (outer) this.Reader = outer;
      this.BaseReader = BaseReader;
    }
  }
  private depth = 0;

  /** A drawing within two records that embed it. */
  ReadGraphicObject(stream: StreamPosition, caller: Caller = null): CGraphicObjectBase | null {
    return this.ReadPPTXElement(caller, stream, (reader) => {
      reader.stream.Skip2(1);
      const end = recordEnd(reader.stream);
      let drawing: CGraphicObjectBase | null = null;
      if (reader.stream.cur < end) {
        reader.stream.Skip2(5);
        drawing = reader.ReadGraphicObject();
      }
      reader.stream.Seek2(end);
      return drawing;
    });
  }

  ReadGraphicObject2(stream: StreamPosition, caller: Caller = null): CGraphicObjectBase | null {
    return this.ReadPPTXElement(caller, stream, (reader) => reader.ReadGraphicObject());
  }

  /** A record of whatever type. */
  private readRecord<Result>(
    caller: Caller,
    stream: StreamPosition,
    read: (reader: BinaryPPTYLoader) => Result,
  ): Result {
    return this.ReadPPTXElement(caller, stream, (reader) => {
      reader.stream.Skip2(1);
      return read(reader);
    });
  }

  ReadTextBody(caller: Caller, stream: StreamPosition, shape: { txBody: CTextBody | null } | null = null): CTextBody {
    return this.readRecord(caller, stream, (reader) => reader.ReadTextBody(shape));
  }

  ReadShapeProperty(stream: StreamPosition, kind?: number): CLn | CUniFill | CSpPr | null {
    return this.readRecord<CLn | CUniFill | CSpPr | null>(null, stream, (reader) => {
      if (kind === lineProperty) return reader.ReadLn();
      if (kind === fillProperty) return reader.ReadUniFill();
      const properties = new CSpPr();
      reader.ReadSpPr(properties);
      return properties;
    });
  }

  /** The effects of letters, among what their formatting keeps. */
  ReadTextEffects(kept: KeptItems): CEffectLst | null {
    const known = this.textEffects.get(kept);
    if (known !== undefined) return known;
    let effects: CEffectLst | null = null;
    for (const one of kept) {
      const isOfSlide = isSlideEffects(one);
      if (!isOfSlide && !isDocumentEffect(one)) continue;
      const list = this.readRecord(null, keptRecord(one), (reader) =>
        isOfSlide ? effectProperties.read(reader)?.EffectLst : effectList.read(reader),
      );
      if (!list) continue;
      effects ??= new CEffectLst();
      effects.merge(list);
    }
    this.textEffects.set(kept, effects);
    return effects;
  }
  private readonly textEffects = new WeakMap<KeptItems, CEffectLst | null>();

  /** The colour of the line under a text of a slide, among what the formatting of the text keeps. */
  ReadUnderlineFill(kept: KeptItems): CUniFill | null {
    const known = this.underlineFills.get(kept);
    if (known !== undefined) return known;
    const found = underlineOf(kept);
    let fill: CUniFill | null = null;
    if (found)
      fill = this.readRecord(null, keptRecord(found), (reader) =>
        isUnderlineFill(found) ? underlineFill.read(reader).fill : (reader.ReadLn()?.Fill ?? null),
      );
    this.underlineFills.set(kept, fill);
    return fill;
  }
  private readonly underlineFills = new WeakMap<KeptItems, CUniFill | null>();

  ReadTheme(caller: Caller, stream: StreamPosition): CTheme | null {
    return this.ReadPPTXElement(caller, stream, (reader) => reader.ReadTheme());
  }
  ReadHyperlink(caller: Caller, stream: StreamPosition): CT_Hyperlink | null {
    return this.readRecord(caller, stream, (reader) => reader.ReadHyperlink());
  }
  ReadStyleRef(caller: Caller, stream: StreamPosition): StyleRef {
    return this.readRecord(caller, stream, (reader) => reader.ReadStyleRef());
  }
  ReadFontRef(caller: Caller, stream: StreamPosition): FontRef {
    return this.readRecord(caller, stream, (reader) => reader.ReadFontRef());
  }
  ReadRunProperties(stream: StreamPosition): CTextPr {
    return this.readRecord(null, stream, (reader) => reader.ReadRunProperties());
  }
  ReadBodyPr(caller: Caller, stream: StreamPosition): CBodyPr {
    return this.readRecord(caller, stream, (reader) => reader.ReadBodyPr());
  }
  ReadUniColor(caller: Caller, stream: StreamPosition): CUniColor | null {
    return this.readRecord(caller, stream, (reader) => reader.ReadUniColor());
  }

  /** Brings the rotation of a frame into one turn; a mirrored frame was turned the other way. */
  CorrectXfrm(frame: CXfrm | null): void {
    if (!frame || frame.rot === null) return;
    let rot = frame.flipH || frame.flipV ? -frame.rot : frame.rot;
    if (rot >= wholeTurn) rot -= wholeTurn * Math.trunc(rot / wholeTurn);
    else if (rot < 0) rot += wholeTurn * (Math.trunc(-rot / wholeTurn) + 1);
    frame.setRot(rot);
  }
}

export const pptx_content_loader = new CPPTXContentLoader();
