/*
 * Keeps the label of a list paragraph between layout and drawing. MeasureLabel stores the counters
 * it is given in Final, and those of a replaced list in Source, and adds up the widths of both.
 * DrawLabel later paints from these stored counters, so it shows nothing until MeasureLabel has
 * filled them. changesWith compares the same stored counters with new ones, to tell whether the
 * label would read differently.
 */
import { para_Numbering } from '../../../common/base/codes/paraItems.ts';
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import type { CPresentationBullet } from '../../../common/formatting/paragraph/CPresentationBullet.ts';
import type { NumPr } from '../../../common/formatting/paragraph/NumPr.ts';
import { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import type { CNumbering } from '../../numbering/CNumbering.ts';
import type { ParaRun } from '../ParaRun.ts';

/** Counters of a list, one for each level. */
export type NumInfo = readonly number[];

/** Draws and measures the labels of lists. */
export interface NumberingManager {
  Measure(
    numId: string,
    level: number,
    measurer: CTextMeasurer,
    counters: NumInfo,
    textPr: CTextPr,
    theme: CTheme | null,
  ): { Width: number; Ascent: number };
  Draw(
    numId: string,
    level: number,
    x: number,
    y: number,
    graphics: CGraphicsBase,
    counters: NumInfo,
    textPr: CTextPr,
    theme: CTheme | null,
    isRtl: boolean,
  ): void;
}

class Label {
  NumInfo: NumInfo | null = null;
  CalcValue = -1;
  NumId: string | null = null;
  NumLvl = -1;

  /**
   * Takes the counters only if there is a list id and a counter for the level; otherwise it
   * returns false and leaves the label as it was. A missing level counts as 0. With counters [3,
   * 2] and level 1, CalcValue becomes 2.
   */
  set(counters: NumInfo | null | undefined, numPr: NumPr | null | undefined): boolean {
    const value = numPr ? counters?.[numPr.Lvl ?? 0] : undefined;
    if (!counters || !numPr?.NumId || value === undefined) return false;
    this.NumInfo = counters;
    this.CalcValue = value;
    this.NumId = numPr.NumId;
    this.NumLvl = numPr.Lvl ?? 0;
    return true;
  }
}

/** The label of a paragraph in a list. While a tracked change has replaced the list, both labels show. */
export class ParaNumbering extends CRunElementBase {
  Item: CRunElementBase | null = null;
  Run: ParaRun | null = null;
  /** Where layout has placed it; -1 before. */
  Line = -1;
  Range = -1;
  Page = 0;
  Final = new Label();
  Source = new Label();
  SourceWidth = 0;
  Width = 0;
  WidthVisible = 0;
  WidthNum = 0;
  WidthSuff = 0;
  Height = 0;
  /** The bullet of a slide's paragraph. */
  Bullet: CPresentationBullet | null = null;

  get Type(): number {
    return para_Numbering;
  }

  checkRange(range: number, line: number): boolean {
    return this.Range === range && this.Line === line;
  }

  /**
   * Final, Source, SourceWidth, Height and Page stay, so the stored counters can still be compared
   * after the place is gone.
   */
  ResetPlace(): void {
    this.Line = -1;
    this.Range = -1;
    this.Width = 0;
    this.WidthVisible = 0;
    this.WidthNum = 0;
    this.WidthSuff = 0;
    this.Item = null;
    this.Run = null;
  }

  /** Whether the label reads otherwise with these numbers. Cells that are merged into others never show theirs. */
  changesWith(numbers: NumInfo, numbering: CNumbering): boolean {
    const { NumInfo, NumId, NumLvl } = this.Final;
    // Joined as strings, two arrays with the same counters are equal even if they are different
    // objects. The texts are compared only after that, since a counter may change at a level that
    // the label does not show.
    if (!NumInfo || !NumId || String(numbers) === String(NumInfo)) return false;
    return numbering.GetText(NumId, NumLvl, numbers) !== numbering.GetText(NumId, NumLvl, NumInfo);
  }

  MeasureLabel(
    measurer: CTextMeasurer,
    numbering: NumberingManager | null,
    textPr: CTextPr,
    theme: CTheme | null,
    counters?: NumInfo | null,
    numPr?: NumPr | null,
    replacedCounters?: NumInfo | null,
    replacedNumPr?: NumPr | null,
  ): void {
    // Fresh labels are needed because set() changes nothing when it fails: a list that has been
    // removed would otherwise keep its old label.
    this.Final = new Label();
    this.Source = new Label();
    this.SourceWidth = 0;
    this.Height = 0;
    let width = 0;
    const measure = ({ NumId, NumLvl, NumInfo: info }: Label): number => {
      const { Width, Ascent } = numbering!.Measure(NumId!, NumLvl, measurer, info!, textPr, theme);
      this.Height = Math.max(this.Height, Ascent);
      width += Width;
      return Width;
    };
    // The order of measuring does not matter for the sum, but SourceWidth has to be kept apart,
    // since it moves the final label when drawing. A source of 4 and a final label of 6 give a
    // Width of 10, with the final one drawn at x + 4.
    if (numbering && this.Final.set(counters, numPr)) measure(this.Final);
    if (numbering && this.Source.set(replacedCounters, replacedNumPr)) this.SourceWidth = measure(this.Source);
    this.Width = width;
    this.WidthVisible = width;
    this.WidthNum = width;
    this.WidthSuff = 0;
  }

  override GetWidthVisible(): number {
    return this.WidthVisible;
  }

  /**
   * A label needs the numbering manager and perhaps a second formatting for the replaced list, so
   * DrawLabel paints it and the inherited call does nothing.
   */
  override Draw(): void {}

  DrawLabel(
    x: number,
    y: number,
    graphics: CGraphicsBase,
    numbering: NumberingManager,
    textPr: CTextPr,
    theme: CTheme | null,
    replacedTextPr: CTextPr | null,
    isRtl: boolean,
  ): void {
    let left = x;
    const draw = ({ NumId, NumLvl, NumInfo: info }: Label, formatting: CTextPr): void => {
      if (NumId && info) numbering.Draw(NumId, NumLvl, left, y, graphics, info, formatting, theme, isRtl);
    };
    draw(this.Source, replacedTextPr ?? textPr);
    // Without a replaced list SourceWidth is 0, and the final label begins at x itself.
    left += this.SourceWidth;
    draw(this.Final, textPr);
  }

  /**
   * The copy starts empty, without counters or widths, and has to be measured before it can draw a
   * label.
   */
  override Copy(): ParaNumbering {
    return new ParaNumbering();
  }
}
