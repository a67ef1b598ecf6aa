import {
  styletype_Character,
  styletype_Numbering,
  styletype_Paragraph,
  styletype_Table,
} from '../../common/base/codes/binary/documentProperties.ts';
import { historyitem_Paragraph_PStyle, historyitem_Style_Name } from '../../common/base/codes/historyItems.ts';
import * as checks from '../../common/base/codes/lockChecks.ts';
import { historyitem_type_Style } from '../../common/base/codes/objectTypes.ts';
import { c_oKweTOCStylesType, c_oKweTOFStylesType } from '../../common/base/codes/textFormatting.ts';
import { CollaborativeEditing, g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { bool, long, text } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CTableCellPr } from '../../common/formatting/table/CTableCellPr.ts';
import { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import { CTableRowPr } from '../../common/formatting/table/CTableRowPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CTableStylePr } from './CTableStylePr.ts';
import { type ConditionalPart, conditionalParts } from './conditionalParts.ts';
import { currentStyledDocument, type StyledDocument, type StyledParagraph } from './documentLinks.ts';
import type { StyleDefinition, StyleValues } from './StyleDefinition.ts';
import { styleSetters } from './styleSetters.ts';
import { tableGrid, tableWithBands } from './tablePresets.ts';
import { tableOfContents, tableOfFigures } from './tocPresets.ts';

type Maybe<T> = T | null | undefined;

const kinds: readonly unknown[] = [styletype_Paragraph, styletype_Character, styletype_Table, styletype_Numbering];

const flags = ['uiPriority', 'qFormat', 'hidden', 'semiHidden', 'unhideWhenUsed'] as const;
const references = ['BasedOn', 'Next', 'Type'] as const;
const records = ['TextPr', 'ParaPr', 'TablePr', 'TableRowPr', 'TableCellPr'] as const;

/** Commands that a selected style stops. */
const lockedChecks: readonly number[] = [
  checks.changestype_Paragraph_Content,
  checks.changestype_Paragraph_Properties,
  checks.changestype_Paragraph_AddText,
  checks.changestype_Paragraph_TextProperties,
  checks.changestype_ContentControl_Add,
  checks.changestype_Document_Content,
  checks.changestype_Document_Content_Add,
  checks.changestype_Image_Properties,
  checks.changestype_Remove,
  checks.changestype_Delete,
  checks.changestype_Document_SectPr,
  checks.changestype_Table_Properties,
  checks.changestype_Table_RemoveCells,
  checks.changestype_HdrFtr,
];

/** The upper half of a change's number names the class of what changed. */
const classOf = (changeType: number): number => changeType >> 16;

// An optional value travels behind a byte that tells whether it is unset, null or there.
const unset = 0;
const empty = 1;
const present = 2;

function writeMaybe<T>(writer: CMemory, kind: FieldKind<T>, value: Maybe<T>): void {
  writer.WriteByte(value === undefined ? unset : value === null ? empty : present);
  if (value !== undefined && value !== null) kind.write(writer, value);
}

function readMaybe<T>(reader: FT_Stream2, kind: FieldKind<T>): Maybe<T> {
  const state = reader.GetByte();
  return state === present ? kind.read(reader, reader) : state === empty ? null : undefined;
}

/** What a part is that nobody has formatted. */
const emptyPart = new CTableStylePr();
const isSamePart = (first: CTableStylePr = emptyPart, second: CTableStylePr = emptyPart): boolean =>
  first === second || first.Is_Equal(second);

/** Where somebody else has taken a change back, the former value is another object. */
const isSame = (first: unknown, second: unknown): boolean =>
  first === second || (first as { Is_Equal?(other: unknown): boolean } | null)?.Is_Equal?.(second) === true;

const setters = [styleSetters] as const;

export interface CStyle extends MethodsIn<typeof setters>, Partial<Record<ConditionalPart, CTableStylePr>> {}

/** A named set of formatting. What it leaves unset comes from the style that it is based on. */
export class CStyle {
  Id = g_oIdCounter.Get_NewId();
  Parent: object | null = null;
  /** The name under which the file has the style. */
  StyleId: string | null = null;
  Name: Maybe<string>;
  BasedOn: Maybe<string>;
  /** The style of the paragraph behind one of this style. */
  Next: Maybe<string>;
  Type: number;
  /** The style of the other kind that goes with this one: of paragraphs and of characters. */
  Link: Maybe<string> = null;
  Custom = false;
  qFormat: Maybe<boolean> = null;
  uiPriority: Maybe<number> = null;
  hidden: Maybe<boolean> = null;
  semiHidden: Maybe<boolean> = null;
  unhideWhenUsed: Maybe<boolean> = null;
  TextPr = new CTextPr();
  ParaPr = new CParaPr();
  TablePr = new CTablePr();
  TableRowPr = new CTableRowPr();
  TableCellPr = new CTableCellPr();
  /** Of a built-in style that only waits to be chosen: what somebody has changed of it, as it was before. */
  private offered: Map<keyof CStyle, unknown> | null = null;
  /** What the file says of the style that nothing here knows. */
  kept: KeptItems | undefined = undefined;
  /** The parts of a table that are formatted apart, as far as anybody has asked for them; null where there are none. */
  parts: Partial<Record<ConditionalPart, CTableStylePr>> | null = null;

  constructor(
    name?: Maybe<string>,
    basedOn?: Maybe<string>,
    next?: Maybe<string>,
    type?: Maybe<number>,
    isWithoutConditionalParts?: boolean,
  ) {
    this.Name = name;
    this.BasedOn = basedOn;
    this.Next = next;
    this.Type = type ?? styletype_Paragraph;
    if (isWithoutConditionalParts !== true) this.InitConditionalTableStyles();
    g_oTableId.Add(this, this.Id);
  }

  /** Makes a style of its definition; the styles that it refers to are left to the caller. */
  static fromObject(definition?: StyleDefinition | null): CStyle | null {
    if (typeof definition?.Name !== 'string' || !kinds.includes(definition.Type)) return null;
    const style = new CStyle(definition.Name, null, null, definition.Type);
    style.SetFromObject(definition);
    style.SetPartsFromObject(definition);
    return style;
  }

  /** From now on, people can choose the style, but files do not hold it until it is used or changed. */
  offer(): void {
    this.offered = new Map();
  }
  get isOffered(): boolean {
    const { offered } = this;
    return offered !== null && [...offered].every(([name, value]) => isSame(this[name], value));
  }

  /** Changes a field, also by undoing. */
  setField(name: keyof CStyle, value: unknown): void {
    if (this.offered && !this.offered.has(name)) this.offered.set(name, this[name]);
    Object.assign(this, { [name]: value });
  }

  /** Gives the style fresh parts. Hardly any style uses them, so each is made when it is first asked for. */
  InitConditionalTableStyles(): void {
    this.parts = {};
  }

  GetPart(part: ConditionalPart): CTableStylePr | undefined {
    if (!this.parts) return undefined;
    this.parts[part] ??= new CTableStylePr();
    return this.parts[part];
  }

  SetPart(part: ConditionalPart, value: CTableStylePr | null | undefined): void {
    this.parts ??= {};
    this.parts[part] = value ?? undefined;
  }

  /** The parts that can have formatting. */
  GetUsedParts(): readonly (readonly [ConditionalPart, CTableStylePr])[] {
    const { parts } = this;
    return parts ? conditionalParts.flatMap((part) => (parts[part] ? [[part, parts[part]] as const] : [])) : [];
  }

  Get_Id(): string {
    return this.Id;
  }

  GetId(): string {
    return this.Id;
  }

  /** In its simple form a name has no capitals and no blanks: programs differ in those. */
  Get_Name(isSimple = false): Maybe<string> {
    return isSimple ? this.Name?.toLowerCase().replaceAll(' ', '') : this.Name;
  }

  GetName(isSimple = false): Maybe<string> {
    return this.Get_Name(isSimple);
  }

  Get_BasedOn(): Maybe<string> {
    return this.BasedOn;
  }

  GetBasedOn(): Maybe<string> {
    return this.BasedOn;
  }

  Get_Next(): Maybe<string> {
    return this.Next;
  }

  GetNext(): Maybe<string> {
    return this.Next;
  }

  GetLink(): Maybe<string> {
    return this.Link;
  }

  GetType(): number {
    return this.Type;
  }

  GetLogicDocument(): StyledDocument | null {
    return currentStyledDocument();
  }

  Copy(): CStyle {
    const copy = new CStyle(this.Name, this.BasedOn, this.Next, this.Type);
    for (const name of flags) Object.assign(copy, { [name]: this[name] });
    for (const name of records) Object.assign(copy, { [name]: this[name].Copy() });
    for (const [part, value] of this.GetUsedParts()) copy.SetPart(part, value.Copy());
    copy.kept = this.kept;
    return copy;
  }

  /** Makes this style look like another one. */
  Set(style: unknown): void {
    if (!(style instanceof CStyle)) return;
    this.Set_Name(style.Name);
    this.Set_BasedOn(style.BasedOn);
    this.Set_Next(style.Next);
    this.Set_Type(style.Type);
    this.Set_QFormat(style.qFormat);
    this.Set_UiPriority(style.uiPriority);
    this.Set_Hidden(style.hidden);
    this.Set_SemiHidden(style.semiHidden);
    this.Set_UnhideWhenUsed(style.unhideWhenUsed);
    for (const name of records) this[`Set_${name}`](style[name]);
    if (style.parts) for (const part of conditionalParts) this[`Set_${part}`](style[part]);
  }

  /** Takes the values that a plain object has. */
  SetFromObject(values: StyleValues): void {
    const { QFormat, UiPriority, Hidden, SemiHidden, UnhideWhenUsed } = values;
    if (QFormat !== undefined) this.Set_QFormat(QFormat);
    if (UiPriority !== undefined) this.Set_UiPriority(UiPriority);
    if (Hidden !== undefined) this.Set_Hidden(Hidden);
    if (SemiHidden !== undefined) this.Set_SemiHidden(SemiHidden);
    if (UnhideWhenUsed !== undefined) this.Set_UnhideWhenUsed(UnhideWhenUsed);
    for (const name of records) if (values[name] !== undefined) this[`Set_${name}`](values[name]);
  }

  /** The same for the parts of a table that the style formats apart. */
  SetPartsFromObject(values: StyleValues): void {
    for (const part of conditionalParts) if (values[part] !== undefined) this[`Set_${part}`](values[part]);
  }

  /** Takes all formatting away, ahead of other formatting or of a comparison. */
  Clear(name: Maybe<string>, basedOn: Maybe<string>, next: Maybe<string>, type: number): void {
    this.Set_Name(name);
    this.Set_BasedOn(basedOn);
    this.Set_Next(next);
    this.Set_Type(type);
    this.Set_Link(null);
    this.Set_QFormat(null);
    this.Set_UiPriority(null);
    this.Set_Hidden(null);
    this.Set_SemiHidden(null);
    this.Set_UnhideWhenUsed(null);
    for (const record of records) this[`Set_${record}`](null);
    for (const [part] of this.GetUsedParts()) this[`Set_${part}`](null);
  }

  CreateNormal(): void {
    this.Set_UiPriority(0);
    this.Set_QFormat(true);
  }

  /** A level of a table of contents, from 0 on, in one of the looks of `c_oKweTOCStylesType`. */
  CreateTOC(level: number, kind?: Maybe<number>): void {
    this.SetFromObject(tableOfContents(level, kind ?? c_oKweTOCStylesType.Standard));
  }

  /** A table of figures in one of the looks of `c_oKweTOFStylesType`. */
  CreateTOF(kind?: Maybe<number>): void {
    const { ParaPr, TextPr, ...values } = tableOfFigures(kind ?? c_oKweTOFStylesType.Formal);
    this.SetFromObject(values);
    this.Set_ParaPr(ParaPr);
    this.Set_TextPr(TextPr);
  }

  /** Thin black lines around all cells. */
  Create_TableGrid(): void {
    this.SetFromObject(tableGrid());
  }

  /** Thin lines of a colour around all cells. */
  Create_TableGrid_Light(borderFill: CUniFill): void {
    this.SetFromObject(tableGrid(borderFill));
  }

  /** Bands of a colour without lines. */
  Create_Table_Plain_4(bandFill: CUniFill): void {
    const values = tableWithBands(bandFill);
    this.SetFromObject(values);
    this.SetPartsFromObject(values);
  }

  /**
   * Tables of slides have the lines around the table on the cells of its whole-table part, and those inside on its table.
   * Both go to the style's own table formatting.
   */
  wholeToTablePr(): void {
    const whole = this.parts?.TableWholeTable;
    if (!whole) return;
    const tablePr = this.TablePr.Copy();
    const move = (from: object, sides: readonly string[]): void => {
      const borders = from as Record<string, unknown>;
      for (const side of sides) {
        if (!borders[side]) continue;
        Object.assign(tablePr.TableBorders, { [side]: borders[side] });
        borders[side] = undefined;
      }
    };
    move(whole.TablePr.TableBorders, ['InsideH', 'InsideV']);
    move(whole.TableCellPr.TableCellBorders, ['Top', 'Bottom', 'Left', 'Right']);
    this.TablePr = tablePr;
  }

  /** Whether two styles format paragraphs and text alike, under the same name. */
  isEqual(other: CStyle, isSimpleNames = false): boolean {
    return (
      (this.Get_Name(isSimpleNames) ?? null) === (other.Get_Name(isSimpleNames) ?? null) &&
      [...references, ...flags].every((name) => (this[name] ?? null) === (other[name] ?? null)) &&
      this.ParaPr.isEqual(this.ParaPr, other.ParaPr) &&
      this.TextPr.isEqual(this.TextPr, other.TextPr)
    );
  }

  /** Whether two styles agree in everything, apart from what they are called in their files. */
  Is_Equal(other: CStyle): boolean {
    const fields = ['Name', 'Link', ...references, ...flags] as const;
    return fields.every((name) => (this[name] ?? null) === (other[name] ?? null)) && this.isFormattedLike(other);
  }

  /** Whether two styles format text, paragraphs and tables alike, whatever they are called. */
  isFormattedLike(other: CStyle): boolean {
    return (
      this.TextPr.Is_Equal(other.TextPr) &&
      this.ParaPr.Is_Equal(other.ParaPr) &&
      this.TablePr.Is_Equal(other.TablePr) &&
      this.TableRowPr.Is_Equal(other.TableRowPr) &&
      this.TableCellPr.Is_Equal(other.TableCellPr) &&
      conditionalParts.every((part) => isSamePart(this.parts?.[part], other.parts?.[part]))
    );
  }

  IsEqual(other: CStyle): boolean {
    return this.Is_Equal(other);
  }

  /** Adds the names of the fonts that the style uses. */
  Document_Get_AllFontNames(names: Record<string, unknown>): void {
    this.TextPr.Document_Get_AllFontNames(names);
    for (const [, part] of this.GetUsedParts()) part.TextPr.Document_Get_AllFontNames(names);
  }

  Refresh_RecalcData(change: { readonly Type: number }): void {
    if (classOf(change.Type) === classOf(historyitem_Style_Name)) this.Refresh_RecalcData2();
  }

  Refresh_RecalcData2(): void {
    this.RecalculateRelatedParagraphs();
  }

  /** The style with all that inherit from it; null where every paragraph does. */
  private relatedStyles(document: StyledDocument): string[] | null {
    const styles = document.GetStyles();
    if (!styles) return [];
    return styles.GetDefaultParagraph() === this.Id ? null : styles.private_GetAllBasedStylesId(this.Id);
  }

  /** Lets the paragraphs that the style formats be laid out again. */
  RecalculateRelatedParagraphs(): void {
    const document = currentStyledDocument();
    if (!document?.GetStyles()) return;
    const StylesId = this.relatedStyles(document);
    const found = History.GetAllParagraphsForRecalcData(StylesId ? { Style: true, StylesId } : { All: true });
    document.Add_ChangedStyle(StylesId ?? [this.Id]);
    for (const paragraph of found as readonly StyledParagraph[])
      paragraph.Refresh_RecalcData({ Type: historyitem_Paragraph_PStyle });
  }

  GetRelatedParagraphs(): readonly StyledParagraph[] {
    const document = this.GetLogicDocument();
    if (!document?.GetStyles()) return [];
    const styleIds = this.relatedStyles(document);
    return styleIds ? document.GetAllParagraphsByStyle(styleIds) : document.getParagraphsOfAllTexts({ All: true });
  }

  /** Called when the changes of co-authors are in, with what was noted about this style. */
  Process_EndLoad(linkData: { StyleUpdate?: boolean }): void {
    const document = currentStyledDocument();
    if (!linkData.StyleUpdate || !document?.GetStyles()) return;
    document.Add_ChangedStyle(this.relatedStyles(document) ?? [this.Id]);
    for (const paragraph of this.GetRelatedParagraphs()) {
      paragraph.Recalc_CompiledPr();
      paragraph.Recalc_RunsCompiledPr();
    }
  }

  Document_Is_SelectionLocked(checkType: number): void {
    if (lockedChecks.includes(checkType)) CollaborativeEditing?.Add_CheckLock(true);
  }

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_Style);
    writer.WriteString2(this.Id);
    writeMaybe(writer, text, this.Name);
    writeMaybe(writer, text, this.BasedOn);
    writeMaybe(writer, text, this.Next);
    writer.WriteLong(this.Type);
    writeMaybe(writer, long, this.uiPriority);
    writeMaybe(writer, bool, this.qFormat);
    writeMaybe(writer, bool, this.hidden);
    writeMaybe(writer, bool, this.semiHidden);
    writeMaybe(writer, bool, this.unhideWhenUsed);
    for (const name of records) this[name].Write_ToBinary(writer);
    writeMaybe(writer, text, this.StyleId);
    writeMaybe(writer, text, this.Link);
    writer.WriteBool(this.Custom);
    const { parts } = this;
    writer.WriteBool(parts !== null);
    for (const part of parts ? conditionalParts : []) {
      // One that somebody has only asked for says nothing.
      const value = isSamePart(parts![part]) ? undefined : parts![part];
      writer.WriteBool(value !== undefined);
      value?.Write_ToBinary(writer);
    }
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    this.Name = readMaybe(reader, text);
    this.BasedOn = readMaybe(reader, text);
    this.Next = readMaybe(reader, text);
    this.Type = reader.GetLong();
    this.uiPriority = readMaybe(reader, long);
    this.qFormat = readMaybe(reader, bool);
    this.hidden = readMaybe(reader, bool);
    this.semiHidden = readMaybe(reader, bool);
    this.unhideWhenUsed = readMaybe(reader, bool);
    for (const name of records) this[name].Read_FromBinary(reader);
    this.StyleId = readMaybe(reader, text) ?? null;
    this.Link = readMaybe(reader, text);
    this.Custom = reader.GetBool();
    if (!reader.GetBool()) return;
    this.InitConditionalTableStyles();
    for (const part of conditionalParts) if (reader.GetBool()) this.GetPart(part)!.Read_FromBinary(reader);
  }
}
addMethods(CStyle, setters);
for (const part of conditionalParts) {
  Object.defineProperty(CStyle.prototype, part, {
    get(this: CStyle) {
      return this.GetPart(part);
    },
    set(this: CStyle, value: CTableStylePr) {
      this.SetPart(part, value);
    },
  });
}
registerObjectClass(historyitem_type_Style, () => new CStyle());
