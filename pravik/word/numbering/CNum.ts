import {
  c_oKweNumberingFormat as formats,
  c_oKweMultiLevelNumbering as lists,
} from '../../common/base/codes/numberingFormats.ts';
import { historyitem_type_Num } from '../../common/base/codes/objectTypes.ts';
import { g_image_loader, g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { NumPr, noList } from '../../common/formatting/paragraph/NumPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { drawLabel, type LabelMeasurer, type LabelPart, measureLabel } from '../../common/formatting/text/labelText.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { CLock } from '../../common/history/coediting/CLock.ts';
import type { CStyles } from '../styles/CStyles.ts';
import type { CAbstractNum } from './CAbstractNum.ts';
import { CLvlOverride } from './CLvlOverride.ts';
import type { CNumbering } from './CNumbering.ts';
import { CNumberingLvl, type Language } from './CNumberingLvl.ts';
import { currentDocument, currentTextDocument, refreshParagraphs } from './documentLinks.ts';
import { IntToNumberFormat } from './formats/IntToNumberFormat.ts';
import { isListLevel, type LevelEdit, LevelEditor, levelCount } from './LevelEditor.ts';
import { checkListLock, holdNewList } from './listLocks.ts';
import { CChangesNumAbstractNum, CChangesNumLvlOverrideChange } from './numberingChanges.ts';

/** The numbers that a paragraph has at each level. */
export type LevelNumbers = readonly (number | undefined)[];

/** Which numbers of a label legal numbering turns into digits. */
type LegalNumbers = 'none' | 'higher' | 'all';

const noOverride = -1;
const pictureSize = ({ FontSize }: CTextPr): number => (FontSize ?? 0) * g_dKoef_pt_to_mm;

/**
 * Lists by one definition, each with the row of numbers that it is seen in: one that begins anew begins a row, and others go
 * on with it. What goes on with no such list is in row 0.
 */
function rowsOfNumbers(lists: readonly CNum[]): Map<CNum, number> {
  const begins = (list: CNum): boolean => list.GetStartOverride(0) !== noOverride;
  const known = new Map(lists.map((list) => [list.Id, list]));
  const rows = new Map<CNum, number>();
  let last = 0;
  for (const paragraphs of (lists.some(begins) && currentTextDocument()?.getListTexts()) || []) {
    let row = 0;
    for (const paragraph of paragraphs) {
      const list = known.get(paragraph.GetNumPr()?.NumId ?? '');
      if (!list) continue;
      row = rows.get(list) ?? (begins(list) ? ++last : row);
      rows.set(list, row);
    }
  }
  for (const list of lists) if (!rows.has(list)) rows.set(list, begins(list) ? ++last : 0);
  return rows;
}

interface FontCharMap {
  StartFont(name: string | undefined, bold: boolean | undefined, italic: boolean | undefined, size?: number): void;
  AddChar(text: string): void;
}

/** A list: the paragraphs that name it are counted together. */
export class CNum extends LevelEditor {
  Id = g_oIdCounter.Get_NewId();
  Lock = new CLock();
  AbstractNumId: string | null;
  LvlOverride: (CLvlOverride | undefined)[] = [];
  Numbering: CNumbering | null;
  /** The number that the list has in its file. */
  FileNumber: number | undefined = undefined;
  /** What the file says of the list that nothing here knows. */
  kept: KeptItems | undefined = undefined;

  constructor(numbering?: CNumbering | null, abstractNumId?: string | null) {
    super();
    this.Numbering = numbering ?? null;
    this.AbstractNumId = abstractNumId ?? null;
    holdNewList(this);
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }

  GetId(): string {
    return this.Id;
  }

  GetAbstractNumId(): string | null {
    return this.AbstractNumId;
  }

  SetAbstractNumId(id: string | null): void {
    if (id === this.AbstractNumId) return;
    History.Add(new CChangesNumAbstractNum(this, this.AbstractNumId, id));
    this.AbstractNumId = id;
    this.RecalculateRelatedParagraphs(-1);
  }

  GetAbstractNum(): CAbstractNum | null {
    return (this.AbstractNumId && this.Numbering?.GetAbstractNum(this.AbstractNumId)) || null;
  }

  GetLvl(index: number): CNumberingLvl | undefined {
    return this.LvlOverride[index]?.NumberingLvl ?? this.GetAbstractNum()?.GetLvl(index);
  }

  GetStartOverride(index: number): number {
    return this.LvlOverride[index]?.StartOverride ?? noOverride;
  }

  SetLvl(level: CNumberingLvl, index: number): void {
    if (!isListLevel(index)) return;
    if (this.LvlOverride[index]?.NumberingLvl) this.SetLvlOverride(level, index, this.GetStartOverride(index));
    else this.GetAbstractNum()?.SetLvl(index, level);
  }

  EditLvl(index: number, edit: LevelEdit, isNewStart = false): void {
    if (!isListLevel(index)) return;
    const own = this.LvlOverride[index]?.NumberingLvl;
    if (own) this.SetLvlOverride(edit(own.Copy()), index, isNewStart ? noOverride : this.GetStartOverride(index));
    else this.GetAbstractNum()?.EditLvl(index, edit);
  }

  /** Whether a level counts from a number of its own, and not on from other lists by the same definition. */
  BeginsAnew(): boolean {
    return this.LvlOverride.some((_, index) => this.GetStartOverride(index) !== noOverride);
  }

  /**
   * Changes a level for somebody who sees the list: by the same definition, those change with it that look the same and are
   * counted on at the highest level. Where several levels number styles, or a style stands for the list, all look alike.
   */
  ChangeLook(index: number, edit: LevelEdit): void {
    const definition = this.GetAbstractNum();
    const level = this.GetLvl(index);
    if (!definition || !level) return;
    const styled = Array.from({ length: levelCount }, (_, each) => this.GetLvl(each)?.PStyle).filter(Boolean);
    const isOfStyles = styled.length > 1 || Boolean(definition.StyleLink || definition.NumStyleLink);
    const all = this.Numbering!.GetAllNumsByAbstractNum(definition);
    const rows = isOfStyles ? null : rowsOfNumbers(all);
    const changesToo = (list: CNum): boolean =>
      list === this || (rows?.get(list) === rows?.get(this) && list.GetLvl(index)?.IsEqual(level) === true);
    const hasOwn = (list: CNum): boolean => Boolean(list.LvlOverride[index]?.NumberingLvl);
    const changed = all.filter(changesToo);
    const isForAll = all.every((list) => hasOwn(list) || changed.includes(list));
    const own = isForAll ? changed.filter(hasOwn) : changed;
    for (const list of own) list.SetLvlOverride(edit(level.Copy()), index, list.GetStartOverride(index));
    if (own.length < changed.length) definition.EditLvl(index, edit);
  }

  /** The level that numbers the paragraphs of a style; -1 where none does. */
  FindLvlByStyle(styleId: string): number {
    for (let index = 0; index < levelCount; index++) if (this.GetLvl(index)?.PStyle === styleId) return index;
    return -1;
  }

  /** Gives a level of this list alone another definition, another first number, or both. */
  SetLvlOverride(level: CNumberingLvl | null | undefined, index: number, start: number | null = noOverride): void {
    if (!isListLevel(index)) return;
    const old = this.LvlOverride[index];
    if (!level && !old && (start ?? noOverride) === noOverride) return;
    const override = new CLvlOverride(level, index, start);
    History.Add(new CChangesNumLvlOverrideChange(this, old, override, index));
    this.LvlOverride[index] = override;
    this.RecalculateRelatedParagraphs(index);
  }

  /** Makes this a ready-made list: a `c_oKweMultiLevelNumbering` number. */
  CreateDefault(kind: number = lists.Bullet): void {
    for (let index = 0; index < levelCount; index++) {
      const level = this.GetLvl(index)?.Copy() ?? new CNumberingLvl();
      level.InitDefault(index, kind);
      this.SetLvl(level, index);
    }
  }

  /** Lets a level number the paragraphs of a style. The style that it numbered before is free again. */
  LinkWithStyle(index: number, styleId: string, styles: CStyles): void {
    if (!isListLevel(index)) return;
    const linked = this.GetLvl(index)?.GetPStyle();
    if (linked) styles.Get(linked)?.SetNumPr(null);
    const style = styles.Get(styleId);
    if (!style) return;
    style.SetNumPr(this.Id, index);
    this.SetLvlPStyle(index, styleId);
  }

  LinkWithHeadings(styles: CStyles): void {
    for (let index = 0; index < levelCount; index++) {
      const heading = styles.GetDefaultHeading(index);
      if (heading) this.LinkWithStyle(index, heading, styles);
    }
    // What stands above a table of contents looks like a chapter, and is none.
    const title = styles.Get(styles.GetStyleIdByName('TOC Heading'));
    if (title && !title.ParaPr.NumPr) title.SetNumPr(noList);
  }

  /** Whether labels show numbers of other levels, as 1.1 does. */
  IsHaveRelatedLvlText(): boolean {
    return Array.from({ length: levelCount }, (_, index) => index).some((index) =>
      this.GetLvl(index)
        ?.GetRelatedLvlList()
        .some((related) => related !== index),
    );
  }

  /** Moves all levels by the way that the first one has to its new place. */
  ShiftLeftInd(newLeft: number): void {
    const oldLeft = this.GetLvl(0)?.ParaPr.Ind.Left || 0;
    for (let index = 0; index < levelCount; index++) {
      this.ChangeLook(index, (level) => {
        level.ParaPr.Ind.Left = (level.ParaPr.Ind.Left || 0) - oldLeft + newLeft;
        return level;
      });
    }
  }

  /** A list of its own that looks the same. First numbers without a level of their own stay behind. */
  Copy(): CNum | null {
    const copy = this.Numbering?.CreateNum() ?? null;
    const abstractNum = this.GetAbstractNum();
    if (copy && abstractNum) copy.GetAbstractNum()?.Copy(abstractNum);
    for (const override of this.LvlOverride) {
      if (override?.NumberingLvl)
        copy?.SetLvlOverride(override.NumberingLvl.Copy(), override.Lvl, override.StartOverride);
    }
    return copy;
  }

  /** A list by the same definition, of which a level begins with another number. */
  CreateRestarted(index: number, start: number): CNum | null {
    const { Numbering, LvlOverride } = this;
    if (!Numbering) return null;
    const list = new CNum(Numbering, this.AbstractNumId);
    Numbering.AddNum(list);
    for (const override of LvlOverride)
      if (override?.NumberingLvl) list.SetLvlOverride(override.NumberingLvl.Copy(), override.Lvl);
    list.SetLvlOverride(list.LvlOverride[index]?.NumberingLvl, index, start);
    return list;
  }

  /** Lets the paragraphs of a level compile their formatting again; of all levels without a valid one. */
  RecalculateRelatedParagraphs(index: number): void {
    const document = currentTextDocument();
    if (!document) return;
    const level = isListLevel(index) ? index : undefined;
    const styles = document.GetStyles();
    for (let each = level ?? 0; each < (level === undefined ? levelCount : level + 1); each++) {
      const styleId = this.GetLvl(each)?.GetPStyle();
      if (styleId && styles?.Get(styleId)) document.Add_ChangedStyle(styleId);
    }
    for (const paragraph of document.GetAllParagraphsByNumbering(new NumPr(this.Id, level)))
      paragraph.RecalcCompiledPr();
  }

  Refresh_RecalcData(change: CChangesBase & { readonly Index?: number }): void {
    if (History.AddChangedNumberingToRecalculateData(this.Id, change.Index ?? 0, this))
      refreshParagraphs([new NumPr(this.Id, change.Index)]);
  }

  IsSelectionLocked(changeType: number): void {
    checkListLock(this, changeType);
    this.GetAbstractNum()?.IsSelectionLocked(changeType);
  }

  private private_GetNumberedLvlText(index: number, value: number, isForceDecimal: boolean, lang?: Language): string {
    const level = this.GetLvl(index);
    const format = (isForceDecimal ? level?.GetLegalFormat() : level?.Format) ?? formats.Decimal;
    return IntToNumberFormat(value, format, { lang });
  }

  /** The label of a paragraph in parts. A number that the paragraph hasn't got leaves no trace. */
  private labelParts(index: number, values: LevelNumbers, language: Language, legal: LegalNumbers): LabelPart[] {
    const level = this.GetLvl(index);
    if (!level) return [];
    return level.LvlText.flatMap(({ Value }): LabelPart[] => {
      if (typeof Value === 'string') return [{ text: Value, isNumber: false }];
      const value = values[Value];
      if (value === undefined) return [];
      const isForceDecimal = level.IsLgl && (legal === 'all' || (legal === 'higher' && Value < index));
      return [{ text: this.private_GetNumberedLvlText(Value, value, isForceDecimal, language), isNumber: true }];
    });
  }

  /** The label as text; on demand without the sign behind its number. */
  GetText(index: number, values: LevelNumbers, isWithoutLastLiteral = false, language?: Language): string {
    const parts = this.labelParts(index, values, language, 'all');
    if (isWithoutLastLiteral && this.GetLvl(index)?.LvlText.at(-1)?.IsText()) parts.pop();
    return parts.map(({ text }) => text).join('');
  }

  /** The label without its words: the numbers, and the signs beside them. */
  getTextWithoutWords(index: number, values: LevelNumbers, language?: Language): string {
    return this.labelParts(index, values, language, 'all')
      .map(({ text, isNumber }) => (isNumber ? text : text.replace(/[\p{L}\s]+/gu, '')))
      .join('');
  }

  Measure(
    measurer: LabelMeasurer,
    index: number,
    values: LevelNumbers,
    textPr: CTextPr,
    theme?: CTheme | null,
  ): { Width: number; Ascent: number } {
    // A picture in the place of a bullet is as high as the text.
    if (this.GetLvl(index)?.IsImageBullet())
      return { Width: pictureSize(textPr), Ascent: measureLabel(measurer, [], textPr, theme).Ascent };
    return measureLabel(measurer, this.labelParts(index, values, textPr.Lang, 'higher'), textPr, theme);
  }

  Draw(
    x: number,
    y: number,
    graphics: CGraphicsBase,
    index: number,
    values: LevelNumbers,
    textPr: CTextPr,
    theme?: CTheme | null,
    isRtl = false,
  ): void {
    const picture = this.GetLvl(index)?.GetImage();
    if (picture) {
      const size = pictureSize(textPr);
      graphics.drawImage(g_image_loader?.getFullImageSrc2(picture) ?? picture, x, y - size, size, size);
      return;
    }
    drawLabel(graphics, x, y, this.labelParts(index, values, textPr.Lang, 'higher'), textPr, theme, isRtl);
  }

  CreateFontCharMap(fonts: FontCharMap, index: number, values: LevelNumbers, textPr: CTextPr): void {
    fonts.StartFont(textPr.FontFamily?.Name, textPr.Bold, textPr.Italic, textPr.FontSize);
    for (const { text } of this.labelParts(index, values, undefined, 'none')) {
      for (const character of text) fonts.AddChar(character);
    }
  }

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_Num);
    writer.WriteString2(this.Id);
    writer.WriteString2(this.AbstractNumId ?? '');
    for (let index = 0; index < levelCount; index++) {
      const override = this.LvlOverride[index];
      writer.WriteBool(override !== undefined);
      override?.WriteToBinary(writer);
    }
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    this.AbstractNumId = reader.GetString2() || null;
    this.LvlOverride = Array.from({ length: levelCount }, () => {
      if (!reader.GetBool()) return undefined;
      const override = new CLvlOverride();
      override.ReadFromBinary(reader);
      return override;
    });
    this.Numbering ??= currentDocument()?.GetNumbering() ?? null;
    this.Numbering?.AddNum(this);
  }
}
registerObjectClass(historyitem_type_Num, () => new CNum());
