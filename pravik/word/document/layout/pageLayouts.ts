import { c_oKweDropCap, linerule_Auto } from '../../../common/base/codes/textFormatting.ts';
import type { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import { SectPr } from '../../sections/SectPr.ts';
import type { CTable } from '../../table/CTable.ts';

/** The way in which text is laid out: on the pages that its sections ask for. */
export class PrintLayout {
  IsReadMode(): boolean {
    return false;
  }
  /** The page that a section is laid out on. */
  CheckSectPr(section: SectPr): SectPr {
    return section;
  }
  /** How much of its width what stands in a section keeps. */
  GetScaleBySection(_section: SectPr | null): number {
    return 1;
  }
  GetFontScale(): number {
    return 1;
  }
  /** How far a table is moved from the edge of the text. */
  calculateIndent(indent: number, _table: CTable): number {
    return indent;
  }
}

/** Lines are no longer than people like to read, in millimetres for letters of the usual size. */
const longestLine = 170;
/** Beside the text. */
const leastMargin = 4.5;
/** A page must have room for a picture and some lines, however low the window. */
const leastHeight = 120;

/** Text flows in the width of the window; its pages are pieces that join without a gap. */
export class ReadLayout extends PrintLayout {
  private page: SectPr | null = null;
  private fontScale = 1;

  /** The room for the text in millimetres, and how much larger its letters are than on paper. */
  Set(width: number, height: number, scale: number): void {
    this.page ??= new SectPr();
    const { PageSize, PageMargins, Columns } = this.page;
    const side = Math.max(leastMargin, (width - longestLine * Math.max(1, scale)) / 2);
    Object.assign(PageSize, { W: width, H: Math.max(leastHeight, height) });
    Object.assign(PageMargins, { Left: side, Right: side, Top: 0, Bottom: 0, Header: 0, Footer: 0 });
    Columns.Num = 1;
    this.fontScale = scale;
  }

  override IsReadMode(): boolean {
    return true;
  }
  override CheckSectPr(section: SectPr): SectPr {
    return this.page ?? section;
  }
  override GetScaleBySection(section: SectPr | null): number {
    const column = section?.Get_LayoutInfo().Columns[0];
    return column ? Math.min(1, this.GetLineWidth() / Math.max(1, column.XLimit - column.X)) : 1;
  }
  override GetFontScale(): number {
    return this.fontScale;
  }
  override calculateIndent(indent: number, table: CTable): number {
    return indent * this.GetScaleBySection(table.Parent?.Get_SectPr?.(table.Index) ?? null);
  }
  GetLineWidth(): number {
    return this.page?.GetContentFrameWidth() ?? longestLine;
  }
}

/** Makes the formatting of a paragraph fit narrower lines with letters of another size. */
export function scaleParagraph(paraPr: CParaPr, across: number, font: number): void {
  const { Ind, Spacing, Tabs, FramePr } = paraPr;
  const { Left = 0, Right = 0, FirstLine = 0 } = Ind;
  if (across !== 1) {
    paraPr.Ind = Ind.Copy();
    for (const side of ['Left', 'Right', 'FirstLine'] as const)
      if (paraPr.Ind[side] !== undefined) paraPr.Ind[side] = Ind[side]! * across;
    paraPr.Tabs = Tabs?.Copy();
    for (const tab of paraPr.Tabs?.Tabs ?? []) if (tab.Pos !== undefined) tab.Pos *= across;
  }
  // What stands in the margin of a page would be cut off here.
  if (Left < 0 || Right < 0 || Left + FirstLine < 0) {
    const left = Math.max(0, paraPr.Ind.Left ?? 0);
    paraPr.Ind = Object.assign(Ind.Copy(), {
      Left: left,
      Right: Math.max(0, paraPr.Ind.Right ?? 0),
      FirstLine: Math.max(-left, paraPr.Ind.FirstLine ?? 0),
    });
  }
  if (font !== 1 && Spacing.Line !== undefined && (Spacing.LineRule ?? linerule_Auto) !== linerule_Auto) {
    paraPr.Spacing = Spacing.Copy();
    paraPr.Spacing.Line = Spacing.Line * font;
  }
  // Beside a frame there is no room for text.
  if ((FramePr?.DropCap ?? c_oKweDropCap.None) === c_oKweDropCap.None) paraPr.FramePr = undefined;
}
