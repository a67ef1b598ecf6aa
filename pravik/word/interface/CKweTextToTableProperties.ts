import { c_oKweTextToTableSeparator } from '../../common/base/codes/textFormatting.ts';
import { CTextToTableEngine } from '../table/CTextToTableEngine.ts';

/** What was selected: one element after the other. */
export interface SelectedText {
  readonly Elements: readonly { readonly Element: { CalculateTextToTable(engine: CTextToTableEngine): void } }[];
}

/** How a text becomes a table, as the interface sees it. */
export class CKweTextToTableProperties {
  private separatorType: number = c_oKweTextToTableSeparator.Paragraph;
  private separator = 0;
  private columns = 1;
  private rows = 0;

  constructor(readonly Selected: SelectedText) {}

  get_SeparatorType(): number {
    return this.separatorType;
  }
  put_SeparatorType(type: number): void {
    this.separatorType = type;
  }
  /** The code of the character that parts the cells of a row. */
  get_Separator(): number {
    return this.separator;
  }
  put_Separator(code: number): void {
    this.separator = code;
  }
  get_ColsCount(): number {
    return this.columns;
  }
  /** Only paragraphs can be put into as many columns as one likes. */
  put_ColsCount(count: number): void {
    this.columns = count;
    this.CalculateTableSize();
  }
  get_RowsCount(): number {
    return this.rows;
  }

  CalculateTableSize(): void {
    const engine = new CTextToTableEngine();
    engine.SetCalculateTableSizeMode(this.separatorType, this.separator);
    for (const { Element } of this.Selected.Elements) Element.CalculateTextToTable(engine);
    const isByParagraph = this.separatorType === c_oKweTextToTableSeparator.Paragraph;
    if (!isByParagraph) this.columns = engine.MaxCols;
    this.rows = isByParagraph ? Math.ceil(engine.ParagraphsCount / this.columns) : engine.ParagraphsCount;
  }
}
