/*
 * Holds what a diagram's theme adds to an ordinary one and moves it through PPTY streams. Scheme
 * numbers travel as attributes; the format scheme and the style lists travel as numbered child
 * records. One table in CThemeExt pairs each list with the class of its items and serves both
 * reading and writing, so the child numbers of the two directions cannot drift apart. CTheme looks
 * styles up in these lists by position, so the order of items has to survive a round trip.
 */
import { given, list, long, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { AttributeRecord } from '../base/AttributeRecord.ts';
import { type FormatRecord, formatRecord } from '../base/formatRecord.ts';
import type { PptyReader, PptyWriter } from '../base/ppty.ts';
import type { PptyPartReader, PptyPartWriter } from '../base/pptyParts.ts';
import { CFontProps, CLineStyle } from '../lines/themeStyles.ts';
import { FmtScheme, fmtScheme } from './FmtScheme.ts';

// What the theme of a diagram adds to that of other documents: styles of connectors, lines, texts and patterns.

const listOf = <T extends FormatRecord>(Class: () => new () => T) =>
  given(list(nested<T>(Class)) as FieldKind<T[]>, () => [] as T[]);

export class CFillProp extends formatRecord({ pattern: long }, AttributeRecord) {}

class LineStyles extends formatRecord({
  fmtConnectorSchemeLineStyles: listOf(() => CLineStyle),
  fmtSchemeLineStyles: listOf(() => CLineStyle),
}) {}

class FontStylesGroup extends formatRecord({
  connectorFontStyles: listOf(() => CFontProps),
  fontStyles: listOf(() => CFontProps),
}) {}

/** The numbers of the styles that one place of a variation uses. */
class VarStyle extends formatRecord(
  { fillIdx: long, lineIdx: long, effectIdx: long, fontIdx: long },
  AttributeRecord,
) {}

export class CVariationStyleScheme extends formatRecord({ embellishment: long, varStyle: listOf(() => VarStyle) }) {
  /**
   * The attribute's number is not looked at: whichever one arrives is read as an unsigned long
   * into embellishment.
   */
  override readAttribute(_index: number, { stream }: PptyReader): void {
    this.embellishment = stream.GetULong();
  }

  /**
   * Each child of type 0 is one VarStyle appended to the list; for another type nothing is read
   * and false is returned.
   */
  override readChild(type: number, reader: PptyReader): boolean {
    if (type === 0) readInto(this.varStyle, VarStyle, reader);
    return type === 0;
  }

  override privateWriteAttributes(writer: PptyWriter): void {
    writer._WriteUInt2(0, this.embellishment);
  }

  override writeChildren(writer: PptyWriter): void {
    for (const style of this.varStyle) this.writeRecord2(writer, 0, style);
  }
}

/**
 * Appends to the array it is given, so callers must pass the record's own list rather than a copy.
 * Stream order becomes list order.
 */
function readInto<T extends FormatRecord>(items: T[], Class: new () => T, reader: PptyReader): void {
  const item = new Class();
  item.fromPPTY(reader);
  items.push(item);
}

/**
 * The position of a name is its attribute number in the stream, for reading and writing alike:
 * attribute 1 is fmtSchemeExSchemeEnum. Reordering the names would change the format.
 */
const enumNames = ['themeSchemeSchemeEnum', 'fmtSchemeExSchemeEnum', 'fmtConnectorSchemeExSchemeEnum'] as const;

export class CThemeExt extends formatRecord({
  fmtConnectorScheme: fmtScheme,
  // The ids of built-in schemes.
  themeSchemeSchemeEnum: long,
  fmtSchemeExSchemeEnum: long,
  fmtConnectorSchemeExSchemeEnum: long,
  fillStyles: listOf(() => CFillProp),
  lineStyles: given(
    nested<LineStyles>(() => LineStyles),
    () => new LineStyles(),
  ),
  fontStylesGroup: given(
    nested<FontStylesGroup>(() => FontStylesGroup),
    () => new FontStylesGroup(),
  ),
  variationStyleSchemeLst: listOf(() => CVariationStyleScheme),
}) {
  override readAttribute(index: number, { stream }: PptyReader): void {
    // Taken before the name is looked up, so an unknown attribute number still moves the stream
    // past its value.
    const value = stream.GetLong();
    const name = enumNames[index];
    if (name) this[name] = value;
  }

  override privateWriteAttributes(writer: PptyWriter): void {
    for (const [index, name] of enumNames.entries()) writer._WriteInt2(index, this[name]);
  }

  /** The lists whose items stand among the children, each under its number; child 0 is the format scheme. */
  private lists(): [FormatRecord[], new () => FormatRecord][] {
    // These are the live arrays, so what readChild pushes lands in this record. An entry's index
    // plus one is its child number: fillStyles is 1 and variationStyleSchemeLst is 6.
    const { lineStyles, fontStylesGroup } = this;
    return [
      [this.fillStyles, CFillProp],
      [lineStyles.fmtConnectorSchemeLineStyles, CLineStyle],
      [lineStyles.fmtSchemeLineStyles, CLineStyle],
      [fontStylesGroup.connectorFontStyles, CFontProps],
      [fontStylesGroup.fontStyles, CFontProps],
      [this.variationStyleSchemeLst, CVariationStyleScheme],
    ];
  }

  override readChild(type: number, reader: PptyPartReader): boolean {
    if (type === 0) {
      this.fmtConnectorScheme = new FmtScheme();
      reader.ReadFmtScheme(this.fmtConnectorScheme);
      return true;
    }
    // Type 3 gives index 2, the fmtSchemeLineStyles. Type 7 finds no entry, so nothing is read and
    // the result is false.
    const target = this.lists()[type - 1];
    if (target) readInto(...target, reader);
    return target !== undefined;
  }

  override writeChildren(writer: PptyPartWriter): void {
    if (this.fmtConnectorScheme) {
      writer.WriteRecord1(0, this.fmtConnectorScheme, (scheme) => writer.WriteFmtScheme(scheme));
    }
    // Items of one list repeat the same child number, one record each; an empty list leaves no
    // trace in the stream.
    for (const [index, [items]] of this.lists().entries()) {
      for (const item of items) this.writeRecord2(writer, index + 1, item);
    }
  }
}

export const themeExt: FieldKind<CThemeExt> = nested<CThemeExt>(() => CThemeExt);
