/*
 * Holds one change of an annotation's rich text as two whole lists of spans, before and after, and
 * carries it through undo, redo and a binary stream. Undo and redo merge nothing: they hand one of
 * the lists to the owner. Writer and reader mirror each other field by field, since the stream
 * carries no field names, so a change of order on one side must be made on the other too.
 */
import { historyitem_PdfAnnot_RC } from '../../common/base/codes/historyItems.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CChangesBase, type ChangedObject, registerChange } from '../../common/history/changes/CChangesBase.ts';

/** A part of an annotation's text with one look. */
export interface RichSpan {
  readonly alignment: number;
  readonly bold: boolean;
  readonly italic: boolean;
  readonly strikethrough: boolean;
  readonly underlined: boolean;
  /** How far it stands above the line. */
  readonly vertical?: number;
  /** The font that it is really in. */
  readonly actual?: string;
  readonly size: number;
  readonly color: readonly [number, number, number];
  readonly name?: string;
  readonly text?: string;
}

/** What has such a text. */
export interface RichTextOwner extends ChangedObject {
  takeRichContents(spans: readonly RichSpan[] | undefined): void;
}

/**
 * A set bit stands for a missing list, which keeps it distinct from an empty one, written with
 * length 0. With only Old missing the flags are 2, and one list follows.
 */
const absent = { new: 1, old: 2 } as const;
const style = { bold: 1, italic: 2, strikethrough: 8, underlined: 16, vertical: 32, actual: 64 } as const;
const booleans = ['bold', 'italic', 'strikethrough', 'underlined'] as const;

function writeSpan(writer: CMemory, span: RichSpan): void {
  const { alignment, vertical, actual, size, color, name = '', text = '' } = span;
  // A vertical of 0 counts as given and is written, whereas an empty actual sets no bit and is
  // left out.
  const hasVertical = vertical !== undefined && vertical !== null;
  writer.WriteByte(alignment);
  writer.WriteLong(
    booleans.reduce((bits, key) => bits | (span[key] ? style[key] : 0), 0) |
      (hasVertical ? style.vertical : 0) |
      (actual ? style.actual : 0),
  );
  if (hasVertical) writer.WriteDouble(vertical);
  if (actual) writer.WriteString2(actual);
  writer.WriteDouble(size);
  for (const part of color) writer.WriteDouble(part);
  writer.WriteString2(name);
  writer.WriteString2(text);
}

function readSpan(reader: FT_Stream2): RichSpan {
  const alignment = reader.GetByte();
  const bits = reader.GetLong();
  const has = (bit: number): boolean => (bits & bit) !== 0;
  // Properties are evaluated from top to bottom, so their order here is the order of the reads.
  // Without its bit, an optional field reads nothing and leaves no key.
  return {
    alignment,
    bold: has(style.bold),
    italic: has(style.italic),
    strikethrough: has(style.strikethrough),
    underlined: has(style.underlined),
    ...(has(style.vertical) && { vertical: reader.GetDouble() }),
    ...(has(style.actual) && { actual: reader.GetString2() }),
    size: reader.GetDouble(),
    color: [reader.GetDouble(), reader.GetDouble(), reader.GetDouble()],
    name: reader.GetString2(),
    text: reader.GetString2(),
  };
}

/** The text of an annotation, part by part, is another one. */
export class CChangesPDFAnnotRC extends CChangesBase<RichTextOwner> {
  constructor(
    Class: RichTextOwner,
    public Old?: readonly RichSpan[] | null,
    public New?: readonly RichSpan[] | null,
  ) {
    super(Class);
  }

  Undo(): void {
    this.Class.takeRichContents(this.Old ?? undefined);
  }
  Redo(): void {
    this.Class.takeRichContents(this.New ?? undefined);
  }

  WriteToBinary(writer: CMemory): void {
    const { New, Old } = this;
    writer.WriteLong((New ? 0 : absent.new) | (Old ? 0 : absent.old));
    for (const spans of [New, Old]) {
      if (!spans) continue;
      writer.WriteLong(spans.length);
      for (const span of spans) writeSpan(writer, span);
    }
  }

  ReadFromBinary(reader: FT_Stream2): void {
    const flags = reader.GetLong();
    const readSpans = (): RichSpan[] => Array.from({ length: reader.GetLong() }, () => readSpan(reader));
    // New comes before Old, as in the writer, and each is read only if its bit is clear.
    this.New = flags & absent.new ? undefined : readSpans();
    this.Old = flags & absent.old ? undefined : readSpans();
  }

  /**
   * The lists swap places, so redoing the reverse gives the owner Old. The arrays are shared, not
   * copied.
   */
  CreateReverseChange(): CChangesPDFAnnotRC {
    return new CChangesPDFAnnotRC(this.Class, this.New, this.Old);
  }
  Copy(): this {
    return new CChangesPDFAnnotRC(this.Class, this.Old, this.New) as this;
  }
  override IsNeedRecalculate(): boolean {
    return false;
  }
}
registerChange(historyitem_PdfAnnot_RC, CChangesPDFAnnotRC);
