import type { Border } from './Border.ts';
import type { CellXfs } from './CellXfs.ts';
import { g_oDefaultFormat } from './defaultFormat.ts';
import type { Fill } from './Fill.ts';
import type { Font } from './Font.ts';
import { type Num, usualNum } from './Num.ts';

/** What a style is applied to. */
export interface Styled {
  setFont(font: Font | null): void;
  setFill(fill: Fill | null): void;
  setBorder(border: Border | null): void;
  setNum(num: Num | null): void;
}

export class CCellStyle {
  /** The number of a style that every workbook offers. */
  BuiltinId: number | null = null;
  CustomBuiltin: boolean | null = null;
  Hidden: boolean | null = null;
  ILevel: number | null = null;
  Name: string | null = null;
  /** The place of the style's format among those of styles. */
  XfId: number | null = null;
  ApplyBorder = true;
  ApplyFill = true;
  ApplyFont = true;
  ApplyNumberFormat = true;
  xfs: CellXfs | null = null;

  /** A copy without a place: it gets one of its own. */
  clone(): CCellStyle {
    return Object.assign(new CCellStyle(), this, { XfId: null, xfs: this.xfs?.clone() ?? null });
  }

  getFont(): Font | null {
    return this.xfs?.font ?? null;
  }

  getFill(): Fill | null {
    return this.xfs?.fill ?? null;
  }

  getBorder(): Border | null {
    return this.xfs?.border ?? null;
  }

  getNumFormatStr(): string {
    return this.xfs?.num?.getFormat() ?? 'General';
  }

  applyTo(item: Styled): void {
    if (this.ApplyFont) item.setFont(this.getFont());
    if (this.ApplyFill) item.setFill(this.getFill());
    if (this.ApplyBorder) item.setBorder(this.getBorder());
    if (this.ApplyNumberFormat) item.setNum(usualNum(this.getNumFormatStr()));
  }
}

export class CCellStyles {
  /** The styles that every workbook offers. */
  DefaultStyles: CCellStyle[] = [];
  /** The workbook's own, and those of the offered ones that it uses. */
  CustomStyles: CCellStyle[] = [];
  /** People who work together all have the same ones. */
  isClosed = false;

  /** Takes the offered styles. A workbook without any of its own gets the first of them. */
  init(defaultStyles: CCellStyle[]): void {
    this.DefaultStyles = defaultStyles;
    g_oDefaultFormat.XfId ??= 0;
    const [normal] = defaultStyles;
    if (this.CustomStyles.length > 0 || !normal) return;
    const style = normal.clone();
    style.XfId = 0;
    this.CustomStyles.push(style);
  }

  getStyleNameByXfId(xfId: number | null): string | null {
    const style = xfId === null ? null : this.getStyleByXfId(xfId);
    if (!style) return null;
    return (style.BuiltinId === null ? null : this.getDefaultStyleNameByBuiltinId(style.BuiltinId)) ?? style.Name;
  }

  getStyleByXfId(xfId: number | null): CCellStyle | null {
    return this.CustomStyles.find(({ XfId }) => XfId === xfId) ?? null;
  }

  getDefaultStyleNameByBuiltinId(id: number): string | null {
    return this.DefaultStyles.find(({ BuiltinId }) => BuiltinId === id)?.Name ?? null;
  }

  /** What the workbook has for an offered style. People may have one of their own that is called the same. */
  private ownOf({ BuiltinId, Name }: CCellStyle): CCellStyle | undefined {
    return (
      this.CustomStyles.find((style) => style.BuiltinId === BuiltinId) ??
      this.CustomStyles.find((style) => style.BuiltinId === null && style.Name === Name)
    );
  }

  /** All styles that cells can get, by their names. */
  getAll(): ReadonlyMap<string, CCellStyle> {
    const offered = this.DefaultStyles.map((style) => [style.Name, this.ownOf(style) ?? style] as const);
    const own = this.CustomStyles.filter(({ BuiltinId }) => BuiltinId === null).map(
      (style) => [style.Name, style] as const,
    );
    return new Map([...offered, ...own].filter((entry): entry is [string, CCellStyle] => Boolean(entry[0])));
  }

  /** The place of the style with this name. One that the workbook hasn't used before joins its own. */
  _prepareCellStyle(name: string): number | null {
    const offered = this.DefaultStyles.find(({ Name }) => Name === name);
    const own = offered ? this.ownOf(offered) : this.CustomStyles.find(({ Name }) => Name === name);
    if (own) return own.XfId;
    return offered ? this.add(offered) : g_oDefaultFormat.XfId;
  }

  private add(source: CCellStyle): number {
    const style = source.clone();
    style.XfId = Math.max(-1, ...this.CustomStyles.map(({ XfId }) => XfId ?? -1)) + 1;
    this.CustomStyles.push(style);
    return style.XfId;
  }

  /** The place that a style of another workbook has here, where one with its name stays as it is. */
  adopt(style: CCellStyle): number | null {
    const { BuiltinId, Name } = style;
    const offered = BuiltinId === null ? null : this.getDefaultStyleNameByBuiltinId(BuiltinId);
    if (offered !== null) return this._prepareCellStyle(offered);
    const own = this.CustomStyles.find((one) => one.Name === Name);
    if (own) return own.XfId;
    return this.isClosed ? g_oDefaultFormat.XfId : this.add(style);
  }

  fonts(): Font[] {
    return [...this.DefaultStyles, ...this.CustomStyles].flatMap((style) => style.getFont() ?? []);
  }

  generateFontMap(fontMap: Record<string, number>): void {
    for (const { fn } of this.fonts()) if (fn) fontMap[fn] = 1;
  }
}
