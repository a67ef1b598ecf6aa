import { c_oKweTextToTableSeparator } from '../../common/base/codes/textFormatting.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';

const inspecting = 0;
const measuring = 1;
const converting = 2;

/**
 * Text that is to become a table. The runs of the text report to it: in a first pass which separators they hold, in a
 * second one how many cells they make, in a third where the separators stand.
 */
export class CTextToTableEngine {
  SeparatorType: number = c_oKweTextToTableSeparator.Paragraph;
  /** The code of the character that parts cells. */
  Separator = 0;
  Mode = inspecting;
  Tab = true;
  Semicolon = true;
  /** The most cells that a paragraph makes. */
  MaxCols = 0;
  CurCols = 0;
  ParagraphsCount = 0;
  ParaPositions: CParagraphContentPos[] = [];

  SetCheckSeparatorMode(): void {
    this.Mode = inspecting;
    this.Tab = false;
    this.Semicolon = false;
  }
  SetCalculateTableSizeMode(separatorType: number, separator = 0): void {
    this.Mode = measuring;
    this.setSeparator(separatorType, separator);
    this.MaxCols = 0;
  }
  SetConvertMode(separatorType: number, separator = 0): void {
    this.Mode = converting;
    this.setSeparator(separatorType, separator);
    this.ParaPositions = [];
  }
  private setSeparator(type: number, separator: number): void {
    this.SeparatorType = type;
    this.Separator = separator;
  }

  IsCheckSeparatorMode(): boolean {
    return this.Mode === inspecting;
  }
  IsCalculateTableSizeMode(): boolean {
    return this.Mode === measuring;
  }
  IsConvertMode(): boolean {
    return this.Mode === converting;
  }

  CheckSeparator(element: CRunElementBase): boolean {
    if (this.SeparatorType === c_oKweTextToTableSeparator.Tab) return element.IsTab();
    if (this.SeparatorType !== c_oKweTextToTableSeparator.Symbol) return false;
    return (element.IsText() || element.IsSpace() || element.IsMathText()) && element.GetCodePoint() === this.Separator;
  }

  AddTab(): void {
    this.Tab = true;
  }
  AddSemicolon(): void {
    this.Semicolon = true;
  }
  HaveTab(): boolean {
    return this.Tab;
  }
  HaveSemicolon(): boolean {
    return this.Semicolon;
  }

  /** Every paragraph begins a row, with one cell. */
  startParagraph(): void {
    this.CurCols = 0;
    this.ParagraphsCount++;
    this.AddItem();
  }
  AddItem(): void {
    this.CurCols++;
    this.MaxCols = Math.max(this.MaxCols, this.CurCols);
  }
  AddParaPosition(position: CParagraphContentPos): void {
    this.ParaPositions.push(position);
  }
}
