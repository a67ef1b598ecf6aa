import {
  styletype_Character,
  styletype_Numbering,
  styletype_Table,
} from '../../common/base/codes/binary/documentProperties.ts';
import { g_oIdCounter } from '../../common/base/globals.ts';
import type { CUniColor } from '../../common/format/colors/CUniColor.ts';
import { CreateUniFillByUniColorCopy } from '../../common/format/fills/createFill.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CTableCellPr } from '../../common/formatting/table/CTableCellPr.ts';
import type { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import type { CTableRowPr } from '../../common/formatting/table/CTableRowPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CNumbering } from '../numbering/CNumbering.ts';
import type { CNumberingLvl } from '../numbering/CNumberingLvl.ts';
import type { CStyle } from './CStyle.ts';
import type { CStyles } from './CStyles.ts';
import { CTableStylePr } from './CTableStylePr.ts';
import { type ConditionalPart, conditionalParts } from './conditionalParts.ts';
import { currentStyledDocument } from './documentLinks.ts';
import { headingLevelOf } from './headingNames.ts';

/** What a style comes to with all that it inherits. */
export interface CompiledStyle extends Record<ConditionalPart, CTableStylePr> {
  TextPr: CTextPr;
  ParaPr: CParaPr;
  TablePr: CTablePr;
  TableRowPr: CTableRowPr;
  TableCellPr: CTableCellPr;
}

/** The part of a table style, or the style of a shape, that text stands in. */
export type SurroundingTable = { readonly TextPr?: CTextPr; readonly ParaPr?: CParaPr } | null | undefined;
export type SurroundingShape = { readonly fontRef?: { readonly Color?: CUniColor | null } | null } | null | undefined;

/** Every style walks through all that it is based on. Nobody builds on so many. */
const longestChain = 100;

/** A style and what it is based on, the style itself last. A chain that runs in a circle ends where it closes. */
export function chainOf(styles: Pick<CStyles, 'Get'>, styleId: string | null | undefined): CStyle[] {
  const chain: CStyle[] = [];
  let style = styleId ? styles.Get(styleId) : null;
  while (style && chain.length < longestChain && !chain.includes(style)) {
    chain.unshift(style);
    style = style.BasedOn ? styles.Get(style.BasedOn) : null;
  }
  return chain;
}

interface ListLevel {
  level: CNumberingLvl;
  index: number;
}

/** The list level that each style of a chain puts its paragraphs in; a style may name the list, its heir the level. */
function listLevelsOf(chain: readonly CStyle[], numbering?: CNumbering | null): (ListLevel | null)[] {
  const numPr = new NumPr();
  return chain.map((style) => {
    const own = style.ParaPr.NumPr;
    if (!own) return null;
    if (own.NumId !== undefined) numPr.Set(own.NumId, own.Lvl);
    else numPr.Lvl = own.Lvl ?? numPr.Lvl;
    const num = numPr.IsValid() ? numbering?.GetNum(numPr.NumId!) : null;
    // Files may leave it to the level to name the style.
    const index = numPr.Lvl ?? Math.max(num?.FindLvlByStyle(style.Id) ?? 0, 0);
    const level = num?.GetLvl(index);
    return level ? { level, index } : null;
  });
}

/** What the styles of a chain set: text and paragraph formatting, laid over one another. */
interface Overlay {
  /** The records that it was made of. Changes of styles put others in their place. */
  sources: readonly unknown[];
  TextPr: CTextPr;
  ParaPr: CParaPr;
}

function makeOverlay(chain: readonly CStyle[], lists: readonly (ListLevel | null)[]): Omit<Overlay, 'sources'> {
  const TextPr = new CTextPr();
  const ParaPr = new CParaPr();
  chain.forEach((style, i) => {
    const list = lists[i];
    if (list) ParaPr.Merge(list.level.ParaPr);
    // Files may leave it to the name that a style is for headings.
    const level = headingLevelOf(style.Name);
    if (level >= 0) ParaPr.OutlineLvl = level;
    ParaPr.Merge(style.ParaPr);
    if (list && ParaPr.NumPr) ParaPr.NumPr.Lvl = list.index;
    TextPr.Merge(style.TextPr);
  });
  return { TextPr, ParaPr };
}

const isSame = (first: readonly unknown[], second: readonly unknown[]): boolean =>
  first.length === second.length && first.every((source, i) => source === second[i]);

/** Compiles styles, and keeps what whole chains of them come to. */
export class StyleCompiler {
  private overlays = new Map<string, Overlay>();
  private readonly styles: CStyles;

  constructor(styles: CStyles) {
    this.styles = styles;
  }

  Clear(): void {
    this.overlays.clear();
  }

  private overlayOf(styleId: string | null | undefined): Overlay {
    const chain = chainOf(this.styles, styleId);
    const lists = listLevelsOf(chain, (this.styles.LogicDocument ?? currentStyledDocument())?.GetNumbering());
    const sources = chain.flatMap((style, i) => [style.Name, style.TextPr, style.ParaPr, lists[i]?.level]);
    const known = styleId ? this.overlays.get(styleId) : undefined;
    // While a document is read its styles are filled in place.
    if (known && isSame(known.sources, sources) && !g_oIdCounter.m_bLoad) return known;
    const overlay = { sources, ...makeOverlay(chain, lists) };
    if (styleId) this.overlays.set(styleId, overlay);
    return overlay;
  }

  /**
   * Document defaults, then what the surrounding table and shape give, then the chain of styles, each with its list level
   * before its own formatting. A character style has only what its chain sets. The result is the caller's own.
   */
  Compile(
    styleId: string | null | undefined,
    type: number,
    tableStyle?: SurroundingTable,
    shapeStyle?: SurroundingShape,
  ): CompiledStyle {
    const { Default } = this.styles;
    const result = {} as CompiledStyle;
    if (type === styletype_Character) {
      const overlay = this.overlayOf(styleId);
      result.TextPr = overlay.TextPr.Copy();
      result.ParaPr = new CParaPr();
      return result;
    }
    const isTable = type === styletype_Table;
    const usual = isTable ? Default.Table : type === styletype_Numbering ? Default.Numbering : Default.Paragraph;
    const id = styleId || usual;
    const overlay = this.overlayOf(id);
    result.TextPr = Default.TextPr.Copy();
    result.ParaPr = Default.ParaPr.Copy();
    if (tableStyle?.TextPr) result.TextPr.Merge(tableStyle.TextPr);
    if (tableStyle?.ParaPr) result.ParaPr.Merge(tableStyle.ParaPr);
    const shapeColor = shapeStyle?.fontRef?.Color;
    if (shapeColor) result.TextPr.Unifill = CreateUniFillByUniColorCopy(shapeColor);
    result.TextPr.MergeStyle(overlay.TextPr, Default.TextPr);
    result.ParaPr.Merge(overlay.ParaPr);
    if (isTable) this.compileTable(result, id);
    return result;
  }

  private compileTable(result: CompiledStyle, styleId: string | null | undefined): void {
    const { Default } = this.styles;
    result.TablePr = Default.TablePr.Copy();
    result.TableRowPr = Default.TableRowPr.Copy();
    result.TableCellPr = Default.TableCellPr.Copy();
    for (const part of conditionalParts) result[part] = new CTableStylePr();
    for (const style of chainOf(this.styles, styleId)) {
      result.TablePr.Merge(style.TablePr);
      result.TableRowPr.Merge(style.TableRowPr);
      result.TableCellPr.Merge(style.TableCellPr);
      for (const [part, value] of style.GetUsedParts()) result[part].Merge(value);
    }
  }
}
