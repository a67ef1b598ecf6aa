import { styletype_Character, styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import {
  BULLET_TYPE_BULLET_AUTONUM,
  BULLET_TYPE_BULLET_NONE,
  BULLET_TYPE_TYPEFACE_TX,
  numbering_presentationnumfrmt_None,
} from '../../common/base/codes/bullets.ts';
import { c_oKweNumberingSuff } from '../../common/base/codes/numberingFormats.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { withUsualLetters } from '../../common/fonts/selection/replacements.ts';
import { CBulletTypeface } from '../../common/format/bullets/bulletParts.ts';
import { CBullet } from '../../common/format/bullets/CBullet.ts';
import { createBullet } from '../../common/format/bullets/createBullet.ts';
import { sameLength } from '../../common/formatting/length.ts';
import type { CPresentationBullet } from '../../common/formatting/paragraph/CPresentationBullet.ts';
import type { DrawingBullet } from '../../common/formatting/paragraph/drawingBullet.ts';
import { NumPr, noList } from '../../common/formatting/paragraph/NumPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { AddAndExecuteChange } from '../../common/history/AddAndExecuteChange.ts';
import type { CNumberingLvl } from '../numbering/CNumberingLvl.ts';
import type { ParaRun } from '../run/ParaRun.ts';

import type { Paragraph } from './Paragraph.ts';
import { CChangesParagraphIndFirst, CChangesParagraphIndLeft, CChangesParagraphNumbering } from './paragraphChanges.ts';

const deepestLevel = 8;
const smallestFont = 1;
/** Where the document says nothing, in millimetres. */
const defaultTab = 12.5;
/** The room of a bullet on a slide where the text leaves none, in millimetres. */
const labelRoom = 9.5;
/** Numbers need more, the larger the text is: in points, and in millimetres. */
const numberRooms = [
  [28, 14.3],
  [20, 12.7],
  [0, labelRoom],
] as const;

/** The paragraph as part of a list, and its label. */
export const paragraphNumbering = methodsOf<Paragraph>()({
  SetNumPr(numId?: string | null, level = 0): void {
    const old = this.Pr.NumPr;
    const lvl = level < 0 || level > deepestLevel ? 0 : level;
    if (numId ? old?.NumId === numId && old.Lvl === lvl : !old) return;
    this.changePr(CChangesParagraphNumbering, old, numId ? new NumPr(numId, lvl) : undefined);
  },

  RemoveNumPr(): void {
    this.SetNumPr(null);
  },

  /**
   * Joins a list, which indents its paragraphs. With `isCheckingIndents` a paragraph that stands further in than the list
   * keeps its place, and its label hangs out from there.
   */
  ApplyNumPr(numId: string, level: number, isCheckingIndents = false): void {
    const { Left = 0 } = this.Get_CompiledPr2(false).ParaPr.Ind;
    const isInList = this.GetNumPr()?.IsValid() === true;
    this.SetNumPr(numId, level);
    const indents = this.getNumberingLevel(this.GetNumPr())?.GetParaPr().Ind;
    const isFurtherIn = isCheckingIndents && !isInList && Left > (indents?.Left ?? 0) + sameLength;
    const { Right } = this.Pr.Ind;
    this.Set_Ind(isFurtherIn ? { Left, Right, FirstLine: indents?.FirstLine } : { Right }, true);
  },

  /** Takes the paragraph out of its list, and back to where it would stand without one. */
  leaveNumbering(): void {
    if (!this.GetNumPr()?.IsValid()) return;
    this.RemoveNumPr();
    // The list of a style is left by a reference to none.
    if (this.GetNumPr()?.IsValid()) this.SetNumPr(noList);
    this.Set_Ind({ Right: this.Pr.Ind.Right }, true);
  },

  /** Goes back into the list of its style, where that has one. */
  returnToStyleList(): void {
    const own = this.Pr.NumPr;
    if (!own) return;
    this.RemoveNumPr();
    if (this.GetNumPr()?.IsValid()) this.Set_Ind({ Right: this.Pr.Ind.Right }, true);
    else if (own.NumId !== noList) this.SetNumPr(own.NumId, own.Lvl);
  },

  getNumberingLevel(numPr: NumPr | null | undefined): CNumberingLvl | null {
    if (!numPr?.IsValid()) return null;
    const num = this.LogicDocument?.GetNumbering?.()?.GetNum(numPr.NumId!);
    return num?.GetLvl(numPr.Lvl ?? 0) ?? null;
  },

  /** The list before a tracked change of the formatting: its label is still shown. */
  GetPrChangeNumPr(): NumPr | null {
    const previous = this.Pr.PrChange;
    if (!previous) return null;
    let numPr = previous.NumPr;
    const parent = this.Parent;
    if (!numPr && previous.PStyle && parent) {
      const table = parent.Get_TableStyleForPara();
      const shape = parent.Get_ShapeStyleForPara();
      numPr = this.Get_Styles()?.Get_Pr(previous.PStyle, styletype_Paragraph, table, shape).ParaPr.NumPr?.Copy();
    }
    if (!numPr) return null;
    return numPr.Lvl === undefined ? new NumPr(numPr.NumId, this.GetNumPr()?.Lvl) : numPr;
  },

  /** Takes the paragraph out of its list; the text stays where the label stood. */
  removeLabel(): void {
    const level = this.getNumberingLevel(this.GetNumPr());
    if (!level) return;
    const { Left = 0, FirstLine = 0 } = level.GetParaPr().Ind;
    // The list of a style is left by a reference to none.
    if (this.Pr.PStyle && !this.Pr.NumPr) this.SetNumPr(noList);
    else this.RemoveNumPr();
    this.Set_Ind({ FirstLine: 0, Left: Math.max(0, Left + FirstLine) });
  },

  /** An empty paragraph goes a level up in its list, and out of it at last; false when it is in none. */
  leaveList(): boolean {
    const numPr = this.GetNumPr();
    if (!numPr) return false;
    if ((numPr.Lvl ?? 0) > 0) this.IndDecNumberingLevel(false);
    else this.leaveNumbering();
    return true;
  },

  /** Before a paragraph is joined to the one above, its label goes and then its indents, one by one; in drawings the bullet. */
  stepOutOfIndent(): boolean {
    if (!this.bFromDocument) {
      const isLabelled = this.Get_PresentationNumbering()?.IsNone() === false;
      if (isLabelled) this.ChangeBullet(createBullet(numbering_presentationnumfrmt_None));
      return isLabelled;
    }
    if (this.GetNumPr()) {
      this.removeLabel();
      return true;
    }
    const { Left = 0, FirstLine = 0 } = this.Get_CompiledPr2(false).ParaPr.Ind;
    if (FirstLine > 0) this.Set_Ind({ FirstLine: 0 });
    else if (Left > 0) this.IncreaseDecreaseIndent(false);
    return FirstLine > 0 || Left > 0;
  },

  // Levels

  IndDecNumberingLevel(isIncrease: boolean): void {
    this.SetNumberingLevel((this.GetNumPr()?.Lvl ?? 0) + (isIncrease ? 1 : -1));
  },

  /** Moves the paragraph of a list to a level, which can have a style of its own. */
  SetNumberingLevel(asked: number): void {
    const numPr = this.GetNumPr();
    const level = Math.max(0, Math.min(asked, deepestLevel));
    if (!numPr || level === (numPr.Lvl ?? 0) || this.returnToLevel(level)) return;
    const own = this.Pr.Copy(true);
    const { Right } = this.Pr.Ind;
    const next = new NumPr(numPr.NumId, level);
    this.changePr(CChangesParagraphNumbering, this.Pr.NumPr, next);
    const definition = this.LogicDocument?.IsDocumentEditor() ? this.getNumberingLevel(next) : null;
    if (!definition) return;
    const style = definition.GetPStyle();
    if (style && this.isNumberedBy(style, next)) {
      this.Style_Add(style, false);
      // The numbers may begin anew here.
      if (this.GetNumPr()?.NumId !== next.NumId) this.SetNumPr(next.NumId, level);
    }
    this.Set_Ind({ Right }, true);
    this.leftLevels ??= new Map();
    this.leftLevels.set(numPr.Lvl ?? 0, { own, next: this.Pr.Copy(true) });
  },

  /** Back on a level that it has just left, the paragraph has the style and the indents again that it had there. */
  returnToLevel(level: number): boolean {
    const left = this.leftLevels?.get(level);
    if (!left || !this.Pr.Is_Equal(left.next)) return false;
    const isSuggested = this.Pr.HavePrChange();
    // What was settled since would be open again, and a new change known to nobody.
    if (isSuggested !== left.next.HavePrChange()) return false;
    if (!isSuggested && this.LogicDocument?.IsTrackRevisions()) return false;
    this.SetDirectParaPr(left.own);
    return true;
  },

  /** Files can name a style at a level from which it doesn't take its numbers. */
  isNumberedBy(styleId: string, { NumId }: NumPr): boolean {
    const definitionOf = (id?: string): string | null | undefined =>
      id ? this.LogicDocument?.GetNumbering?.()?.GetNum(id)?.GetAbstractNumId() : undefined;
    const own = this.Get_Styles()?.Get_Pr(styleId, styletype_Paragraph).ParaPr.NumPr;
    return own?.IsValid() === true && definitionOf(own.NumId) === definitionOf(NumId);
  },

  /** The first paragraph moves its whole list; others go a level deeper, or higher. */
  Shift_NumberingLvl(isLeft: boolean): void {
    const numPr = this.GetNumPr();
    if (!numPr) return;
    const isFirst = (numPr.Lvl ?? 0) === 0 && (this.getNumberingCounters()?.[0] ?? 1) <= 1;
    if (this.Selection.Use || !isFirst) {
      this.IndDecNumberingLevel(!isLeft);
      return;
    }
    const num = this.LogicDocument?.GetNumbering?.()?.GetNum(numPr.NumId!);
    if (num?.GetLvl(0)?.GetParaPr().Ind.Left === undefined) return;
    const { Left = 0, FirstLine = 0 } = this.Get_CompiledPr2(false).ParaPr.Ind;
    const step = this.LogicDocument?.GetDefaultTab?.() ?? defaultTab;
    let left = Left + step;
    if (isLeft) {
      left = Math.max(0, Left - step);
      // A label that hangs out stays on the text area.
      if (FirstLine < 0 && left + FirstLine < 0) left = -FirstLine;
    }
    const leftOf = (one: Paragraph): number => one.Get_CompiledPr2(false).ParaPr.Ind.Left ?? 0;
    const leftOfList = (one: Paragraph): number => one.getNumberingLevel(one.GetNumPr())?.GetParaPr().Ind.Left ?? 0;
    const isTracked = this.LogicDocument?.IsTrackRevisions() === true;
    const items = this.LogicDocument?.GetAllParagraphsByNumbering?.(new NumPr(numPr.NumId)) ?? [];
    const places = items.map((item) => {
      const place = leftOf(item);
      return { item, place, isOfList: Math.abs(place - leftOfList(item)) <= sameLength };
    });
    // Nothing tells of a change of the list itself.
    if (!isTracked) {
      num.ShiftLeftInd(left);
      this.private_AddPrChange();
      AddAndExecuteChange(new CChangesParagraphIndFirst(this, this.Pr.Ind.FirstLine, undefined));
      AddAndExecuteChange(new CChangesParagraphIndLeft(this, this.Pr.Ind.Left, undefined));
      this.private_UpdateTrackRevisionOnChangeParaPr(true);
    }
    // Indents of paragraphs and of their styles hide those of the list: items that stood where it says go with it all the same.
    for (const { item, place, isOfList } of places) {
      const next = isOfList && !isTracked ? leftOfList(item) : place + left - Left;
      if (Math.abs(leftOf(item) - next) > sameLength) item.Set_Ind({ Left: next });
    }
  },

  /** Whether no text of a slide's paragraph becomes too small to read on another level. */
  Can_IncreaseLevel(isIncrease: boolean): boolean {
    const level = this.Pr.Lvl ?? 0;
    if (isIncrease ? level >= deepestLevel : level <= 0) return false;
    const target = this.Internal_CompiledParaPrPresentation(level + (isIncrease ? 1 : -1)).TextPr.FontSize!;
    const difference = target - this.Get_CompiledPr2(false).TextPr.FontSize!;
    const isReadable = (size?: number): boolean => size === undefined || size + difference >= smallestFont;
    const isTooSmall = (run: ParaRun): boolean => !isReadable(run.Get_CompiledPr(false).FontSize);
    return (
      isReadable(this.Pr.DefaultRunPr?.FontSize) &&
      isReadable(this.TextPr.Value.FontSize) &&
      !this.CheckRunContent(isTooSmall)
    );
  },

  Increase_Level(isIncrease: boolean): void {
    if (this.Can_IncreaseLevel(isIncrease)) this.Set_PresentationLevel((this.Pr.Lvl ?? 0) + (isIncrease ? 1 : -1));
  },

  /** Gives text of drawings a bullet or a number, or changes parts of the one that it has. */
  ChangeBullet(changed: CBullet): void {
    const { Bullet: shown, Ind } = this.Get_CompiledPr2(false).ParaPr;
    const type = changed.bulletType?.type ?? undefined;
    const own = (this.Pr.Bullet as CBullet | undefined) ?? new CBullet();
    const next = own.createDuplicate();
    // What a bullet is counts as one: a first number without its kind says nothing.
    if (changed.bulletType) next.bulletType = (shown as CBullet | undefined)?.bulletType?.createDuplicate();
    next.merge(changed);
    // The font of a bullet may have signs in place of digits.
    if (type === BULLET_TYPE_BULLET_AUTONUM && shown?.bulletType?.type !== type && !changed.bulletTypeface) {
      next.bulletTypeface = new CBulletTypeface();
      next.bulletTypeface.type = BULLET_TYPE_TYPEFACE_TX;
    }
    if (!next.isEqual(own)) this.Set_Bullet(next as unknown as DrawingBullet);
    if (type === undefined) return;
    const { Left = 0, FirstLine = 0 } = Ind;
    const isLabelled = type !== BULLET_TYPE_BULLET_NONE;
    const isNumber = type === BULLET_TYPE_BULLET_AUTONUM && shown?.bulletType?.type !== type;
    const { FontSize = 0 } = this.Get_FirstTextPr2();
    const room = isNumber ? numberRooms.find(([size]) => FontSize >= size)![1] : labelRoom;
    if (isLabelled && (FirstLine >= 0 || (isNumber && -FirstLine < room)))
      this.Set_Ind({ Left: Left + Math.min(0, FirstLine) + room, FirstLine: -room });
    else if (!isLabelled && FirstLine < 0) this.Set_Ind({ Left: Left + FirstLine, FirstLine: 0 });
  },

  Get_PresentationNumbering(): CPresentationBullet | null {
    this.Get_CompiledPr2(false);
    return this.PresentationPr.Bullet;
  },

  // The label

  /** The numbers of its level and those above; on slides its own alone. */
  getNumberingCounters(): readonly number[] | null {
    const { savedCounters: saved } = this;
    if (saved || this.bFromDocument) return saved ?? this.LogicDocument?.getListValues?.(this) ?? null;
    const number = this.Get_PresentationNumbering() && this.GetBulletNum();
    return number === null ? null : [number];
  },

  /** How the label stands to the place where it begins; null without a label of a list. */
  getNumberingJc(): number | null {
    const numPr = this.GetNumPr() ?? this.GetPrChangeNumPr();
    return this.getNumberingLevel(numPr)?.GetJc() ?? null;
  },

  /** The formatting of the label, or of that of another level. */
  GetNumberingTextPr(shown?: CNumberingLvl): CTextPr {
    const textPr = this.Get_CompiledPr2(true).TextPr;
    const { Underline } = textPr;
    const { Value } = this.TextPr;
    if (Value.RStyle) textPr.MergeStyle(this.Get_Styles()?.Get_Pr(Value.RStyle, styletype_Character).TextPr);
    textPr.Merge(Value);
    textPr.Underline = Underline;
    const level = shown ?? this.getNumberingLevel(this.GetNumPr() ?? this.GetPrChangeNumPr());
    if (!level) return textPr;
    textPr.Merge(level.GetTextPr());
    return this.withThemeFonts(textPr);
  },

  GetNumberingCompiledPr(): CTextPr | null {
    const level = this.getNumberingLevel(this.GetNumPr());
    if (!level) return null;
    const textPr = this.Get_CompiledPr2(true).TextPr;
    textPr.Merge(this.TextPr.Value);
    textPr.Merge(level.GetTextPr());
    return textPr;
  },

  /** Whether it may go on with a list: as an item of that of headings, a line of the text would change the numbers of chapters. */
  canJoinListOf(other: Paragraph): boolean {
    return other.GetOutlineLvl() === undefined || this.GetOutlineLvl() !== undefined;
  },

  GetNumberingText(isWithoutLastLiteral = false): string {
    const numPr = this.GetNumPr();
    const counters = this.Parent && numPr && this.Index >= 0 ? this.getNumberingCounters() : null;
    const num = counters && this.LogicDocument?.GetNumbering?.()?.GetNum(numPr!.NumId!);
    if (!num) return '';
    return num.GetText(numPr!.Lvl ?? 0, counters, isWithoutLastLiteral, this.GetNumberingTextPr().Lang);
  },

  GetNumberingTextWithSuffix({ TabSymbol = '\t' }: { TabSymbol?: string | undefined } = {}): string {
    const level = this.getNumberingLevel(this.GetNumPr());
    const text = withUsualLetters(this.GetNumberingText(false), level?.GetTextPr().RFonts.Ascii?.Name);
    if (!text) return '';
    const suffix = level?.GetSuff();
    if (suffix === c_oKweNumberingSuff.Tab) return text + TabSymbol;
    return suffix === c_oKweNumberingSuff.Space ? `${text} ` : text;
  },
});
