import { c_oSerNumTypes } from '../../common/base/codes/binary/documentProperties.ts';
import {
  c_oKweMultiLevelNumbering,
  c_oKweNumberingFormat,
  c_oKweNumberingLevel,
  c_oKweNumberingLvlTextType,
  c_oKweNumberingSuff,
} from '../../common/base/codes/numberingFormats.ts';
import { align_Left } from '../../common/base/codes/textFormatting.ts';
import { CollaborativeEditing, IsCheckSymbols } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { type KeptItems, keptOf, readKept, writeKept } from '../../common/base/records/keptItems.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CNumberingLvlLegacy } from './CNumberingLvlLegacy.ts';
import { GetNumberingSymbolsByFormat } from './formats/formatSymbols.ts';
import { IntToNumberFormat, type NumberFormatOptions } from './formats/IntToNumberFormat.ts';
import { CKweNumberingLvlText, type KweNumberingLvl } from './interfaceRecords.ts';
import { type LevelJson, levelFromJson, levelToJson } from './levelJson.ts';
import { getLevelTemplate, getSingleLevelTemplate, type LevelTemplate } from './levelTemplates.ts';
import {
  CNumberingLvlTextNum,
  CNumberingLvlTextString,
  isEqualLvlText,
  type LvlTextElement,
  literals,
  parseLvlText,
  readLvlTextElement,
} from './levelText.ts';

export type Language = NumberFormatOptions['lang'];

export const IsBulletedNumbering = (format: number): boolean =>
  format === c_oKweNumberingFormat.Bullet || format === c_oKweNumberingFormat.None;
export const IsNumberedNumbering = (format: number): boolean => !IsBulletedNumbering(format);

/** Counts what a document holds. */
interface DocumentStatistics {
  Add_Symbol(isSpace: boolean): void;
  Add_Word(): void;
}

const blanks: readonly unknown[] = [' ', '\u00a0'];

const knownLists: readonly number[] = Object.values(c_oKweMultiLevelNumbering);

/**
 * One level of a list: what stands in front of its paragraphs, and how they are indented. A level that a list holds is
 * never changed in place: its owner takes a changed copy.
 */
export class CNumberingLvl {
  /** Where the label stands by the place of its number: behind it, before it or around it. */
  Jc: number = align_Left;
  Format: number = c_oKweNumberingFormat.Bullet;
  /** The id of the paragraph style that this level belongs to. */
  PStyle: string | undefined = undefined;
  Start = 1;
  /** -1: behind every paragraph of a higher level; 0: never; else behind those of a level above this number. */
  Restart = -1;
  Suff: number = c_oKweNumberingSuff.Tab;
  LvlText: LvlTextElement[] = [];
  TextPr = new CTextPr();
  ParaPr = new CParaPr();
  Legacy: CNumberingLvlLegacy | undefined = undefined;
  /** Numbers of higher levels are shown as digits. */
  IsLgl = false;
  /** The picture that stands for each character of the label. */
  Image: string | null = null;
  /** What the file says of the level that nothing here knows. */
  kept: KeptItems | undefined = undefined;

  GetFormat(): number {
    return this.Format;
  }

  SetFormat(format: number): void {
    this.Format = format;
    if (IsCheckSymbols) FontPickerByCharacter.getFontsByString(GetNumberingSymbolsByFormat(format));
  }

  GetJc(): number {
    return this.Jc;
  }

  GetStart(): number {
    return this.Start;
  }

  GetRestart(): number {
    return this.Restart;
  }

  GetSuff(): number {
    return this.Suff;
  }

  GetPStyle(): string | undefined {
    return this.PStyle;
  }

  SetPStyle(styleId: string | null | undefined): void {
    this.PStyle = styleId ?? undefined;
  }

  GetTextPr(): CTextPr {
    return this.TextPr;
  }

  SetTextPr(textPr: CTextPr): void {
    this.TextPr = textPr;
  }

  GetParaPr(): CParaPr {
    return this.ParaPr;
  }

  SetParaPr(paraPr: CParaPr): void {
    this.ParaPr = paraPr;
  }

  GetLvlText(): readonly LvlTextElement[] {
    return this.LvlText;
  }

  IsLegalStyle(): boolean {
    return this.IsLgl;
  }

  IsBulleted(): boolean {
    return IsBulletedNumbering(this.Format);
  }

  IsNumbered(): boolean {
    return !this.IsBulleted();
  }

  /** The format in which legal numbering shows this level. */
  GetLegalFormat(): number {
    return this.Format === c_oKweNumberingFormat.DecimalZero ? this.Format : c_oKweNumberingFormat.Decimal;
  }

  IsImageBullet(): boolean {
    return this.Image !== null;
  }

  GetImage(): string | null {
    return this.Image;
  }

  SetImage(source: string | null): void {
    this.Image = source;
  }

  /** A picture is known by a number that came with the level. */
  private dropImage(): void {
    this.Image = null;
    this.kept = this.kept?.filter(({ item }) => item !== c_oSerNumTypes.lvl_PicBulletId);
  }

  private takeTemplate(level: number, { format, text, jc, suff, font, left, first }: LevelTemplate): void {
    this.Jc = jc ?? align_Left;
    this.SetFormat(format);
    this.Start = 1;
    this.Restart = -1;
    this.Suff = suff ?? c_oKweNumberingSuff.Tab;
    this.LvlText = format === c_oKweNumberingFormat.Bullet ? literals(text) : parseLvlText(level, text);
    this.dropImage();
    this.TextPr = new CTextPr();
    if (font) this.TextPr.RFonts.SetAll(font, -1);
    this.ParaPr = new CParaPr();
    this.ParaPr.Ind.Left = left * g_dKoef_pt_to_mm;
    this.ParaPr.Ind.FirstLine = first * g_dKoef_pt_to_mm;
  }

  /** Makes this a level of a ready-made list: a `c_oKweMultiLevelNumbering` number; bullets for any other. */
  InitDefault(level: number, kind?: number): void {
    if (kind === undefined || !knownLists.includes(kind)) this.PStyle = undefined;
    this.takeTemplate(level, getLevelTemplate(kind, level));
  }

  /** Makes this one ready-made level: a `c_oKweNumberingLevel` number; for bullets with their text and formatting. */
  SetByType(kind: number, level: number, text?: string | null, textPr?: CTextPr | null): void {
    this.takeTemplate(level, getSingleLevelTemplate(kind, level, text));
    if (kind === c_oKweNumberingLevel.Bullet && textPr) this.TextPr = textPr.Copy();
  }

  /** Makes this a level with a label as files write it (`%1.`), and the usual indents. */
  SetByFormat(level: number, format: number, text: string, jc: number = align_Left): void {
    this.takeTemplate(level, { ...getSingleLevelTemplate(c_oKweNumberingLevel.DecimalDot_Right, level), format, jc });
    this.SetLvlTextFormat(level, text);
  }

  SetLvlTextFormat(level: number, text: string): void {
    this.LvlText = parseLvlText(level, text);
  }

  AddStringToLvlText(text: string): void {
    this.LvlText.push(...literals(text));
  }

  AddLvlToLvlText(level: number): void {
    this.LvlText.push(new CNumberingLvlTextNum(level));
  }

  /** Adds to the label: a number stands for that level's number, a text for itself. */
  FillLvlText(items: readonly unknown[]): void {
    for (const item of items) {
      if (typeof item === 'number') this.AddLvlToLvlText(item);
      else if (typeof item === 'string') this.AddStringToLvlText(item);
    }
  }

  /** Lets a label that was copied from another level show the number of the given one in place of its own. */
  ResetNumberedText(level: number): void {
    const own = this.GetRelatedLvlList().at(-1);
    this.LvlText = this.LvlText.map((element) => (element.Value === own ? new CNumberingLvlTextNum(level) : element));
  }

  Copy(): CNumberingLvl {
    const copy = new CNumberingLvl();
    copy.Jc = this.Jc;
    copy.SetFormat(this.Format);
    copy.PStyle = this.PStyle;
    copy.Start = this.Start;
    copy.Restart = this.Restart;
    copy.Suff = this.Suff;
    copy.LvlText = this.LvlText.map((element) => element.Copy());
    copy.TextPr = this.TextPr.Copy();
    copy.ParaPr = this.ParaPr.Copy();
    copy.Legacy = this.Legacy?.Copy();
    copy.IsLgl = this.IsLgl;
    copy.Image = this.Image;
    copy.kept = this.kept;
    return copy;
  }

  IsEqual(other: CNumberingLvl): boolean {
    return (
      this.IsSimilar(other) &&
      this.Jc === other.Jc &&
      this.PStyle === other.PStyle &&
      this.Start === other.Start &&
      this.Restart === other.Restart &&
      this.Suff === other.Suff &&
      this.IsLgl === other.IsLgl &&
      this.TextPr.IsEqual(other.TextPr) &&
      this.ParaPr.IsEqual(other.ParaPr) &&
      this.Legacy === other.Legacy
    );
  }

  /** Whether a list with the one level may go on as a list with the other: their labels are written alike. */
  IsSimilar(other: CNumberingLvl): boolean {
    return this.Format === other.Format && isEqualLvlText(this.LvlText, other.LvlText);
  }

  /** The same for people who see the lists: to them, all bullets are of one kind. */
  IsSameKind(other: CNumberingLvl): boolean {
    return this.IsSimilar(other) || (this.IsBulleted() && other.IsBulleted());
  }

  /** The levels whose numbers the label shows, from the highest on. */
  GetRelatedLvlList(): number[] {
    const levels = this.LvlText.flatMap((element) =>
      element.IsText() ? [] : [(element as CNumberingLvlTextNum).Value],
    );
    return [...new Set(levels)].sort((first, second) => first - second);
  }

  /** The label of the n-th item of a level, for previews. `levels` are all levels of the same list. */
  GetStringByLvlText(
    levels: readonly CNumberingLvl[] | null | undefined,
    level: number,
    n?: number | null,
    language?: Language,
    isLegal = false,
  ): string {
    const numberOf = (shown: number): string => {
      if (typeof n !== 'number') return '';
      const higher = shown < level ? levels?.[shown] : undefined;
      const value = higher ? higher.Start : shown === level ? this.Start - 1 + n : n;
      const source = higher ?? this;
      return IntToNumberFormat(value, isLegal ? source.GetLegalFormat() : source.Format, { lang: language });
    };
    return this.LvlText.map(({ Value }) => (typeof Value === 'string' ? Value : numberOf(Value))).join('');
  }

  /** What a preview shows in front of the n-th item: a text, or so many pictures. */
  GetDrawingContent(
    levels: readonly CNumberingLvl[] | null | undefined,
    level: number,
    n?: number | null,
    language?: Language,
    isLegal = false,
  ): string | { image: string; amount: number } {
    if (this.Image === null) return this.GetStringByLvlText(levels, level, n, language, isLegal);
    return { image: this.Image, amount: this.LvlText.filter((element) => element.IsText()).length };
  }

  CollectDocumentStatistics(statistics: DocumentStatistics): void {
    let isInWord = false;
    for (const element of this.LvlText) {
      const isBlank = blanks.includes(element.Value);
      if (!isBlank && !isInWord) statistics.Add_Word();
      statistics.Add_Symbol(isBlank);
      isInWord = !isBlank;
    }
    if (this.Suff !== c_oKweNumberingSuff.None) statistics.Add_Symbol(true);
  }

  /** The characters that the level shows, for the fonts that they need. */
  GetSymbols(): string {
    return this.GetStringByLvlText(null, this.GetRelatedLvlList().at(-1) ?? 0, 1);
  }

  FillToKweNumberingLvl(record: KweNumberingLvl): void {
    record.put_Format(this.Format);
    record.put_Align(this.Jc);
    record.put_Restart(this.Restart);
    record.put_Start(this.Start);
    record.put_Suff(this.Suff);
    record.put_PStyle(this.PStyle);
    record.put_Text(
      this.LvlText.map((element) => {
        const text = new CKweNumberingLvlText();
        text.put_Type(element.IsText() ? c_oKweNumberingLvlTextType.Text : c_oKweNumberingLvlTextType.Num);
        text.put_Value(element.Value);
        return text;
      }),
    );
    record.TextPr = this.TextPr.Copy();
    record.ParaPr = this.ParaPr.Copy();
    record.put_IsLgl(this.IsLgl);
    record.put_Image(this.Image);
  }

  FillFromKweNumberingLvl(record: KweNumberingLvl): void {
    this.SetFormat(record.get_Format() ?? this.Format);
    this.Jc = record.get_Align() ?? this.Jc;
    this.Restart = record.get_Restart() ?? this.Restart;
    this.Start = record.get_Start() ?? this.Start;
    this.Suff = record.get_Suff() ?? this.Suff;
    const label = this.LvlText;
    this.LvlText =
      record.get_Text()?.flatMap((text): LvlTextElement[] => {
        const value = text.get_Value();
        if (text.get_Type() === c_oKweNumberingLvlTextType.Text)
          return [new CNumberingLvlTextString(String(value ?? ''))];
        return text.get_Type() === c_oKweNumberingLvlTextType.Num ? [new CNumberingLvlTextNum(Number(value))] : [];
      }) ?? this.LvlText;
    const image = record.get_Image();
    const isOther = image === undefined ? !isEqualLvlText(label, this.LvlText) : image !== this.Image;
    if (isOther) this.dropImage();
    if (image) this.Image = image;
    this.TextPr = record.get_TextPr()?.Copy() ?? this.TextPr;
    this.ParaPr = record.get_ParaPr()?.Copy() ?? this.ParaPr;
    this.PStyle = record.get_PStyle() ?? this.PStyle;
    this.IsLgl = record.get_IsLgl() ?? this.IsLgl;
  }

  WriteToBinary(writer: CMemory): void {
    writer.WriteLong(this.Jc);
    writer.WriteLong(this.Format);
    writer.WriteString2(this.PStyle ?? '');
    writer.WriteLong(this.Start);
    writer.WriteLong(this.Restart);
    writer.WriteLong(this.Suff);
    this.TextPr.WriteToBinary(writer);
    this.ParaPr.WriteToBinary(writer);
    writer.WriteLong(this.LvlText.length);
    for (const element of this.LvlText) element.WriteToBinary(writer);
    writer.WriteBool(this.Legacy !== undefined);
    this.Legacy?.WriteToBinary(writer);
    writer.WriteBool(this.IsLgl);
    writer.WriteString2(this.Image ?? '');
    writeKept(writer, keptOf(this));
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.Jc = reader.GetLong();
    this.SetFormat(reader.GetLong());
    this.PStyle = reader.GetString2() || undefined;
    this.Start = reader.GetLong();
    this.Restart = reader.GetLong();
    this.Suff = reader.GetLong();
    this.TextPr = new CTextPr();
    this.TextPr.ReadFromBinary(reader);
    this.ParaPr = new CParaPr();
    this.ParaPr.ReadFromBinary(reader);
    this.LvlText = [];
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const element = readLvlTextElement(reader);
      if (element) this.LvlText.push(element);
    }
    this.Legacy = undefined;
    if (reader.GetBool()) {
      this.Legacy = new CNumberingLvlLegacy();
      this.Legacy.ReadFromBinary(reader);
    }
    this.IsLgl = reader.GetBool();
    this.Image = reader.GetString2() || null;
    if (this.Image) CollaborativeEditing?.Add_NewImage(this.Image);
    const kept = readKept(reader);
    this.kept = kept.length ? kept : undefined;
  }

  ToJson(level: number): LevelJson {
    return levelToJson(this, level);
  }

  /** Makes a level from its JSON form; null where that is none. */
  static FromJson(json: unknown): CNumberingLvl | null {
    return levelFromJson(new CNumberingLvl(), json);
  }
}
