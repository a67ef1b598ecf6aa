import { historyitem_type_TableCell } from '../../../common/base/codes/objectTypes.ts';
import { tblwidth_Mm } from '../../../common/base/codes/textFormatting.ts';
import { g_oIdCounter, g_oTableId } from '../../../common/base/globals.ts';
import { registerObjectClass } from '../../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsIn } from '../../../common/base/methods.ts';
import type { KeptItems } from '../../../common/base/records/keptItems.ts';
import type { ClrMap } from '../../../common/format/colors/ClrMap.ts';
import { TextListStyle } from '../../../common/format/text/TextListStyle.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import type { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import { CTableCellPr } from '../../../common/formatting/table/CTableCellPr.ts';
import { CTableMeasurement } from '../../../common/formatting/table/CTableMeasurement.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { stylesWithList } from '../../../common/shapes/objects/text/textStyles.ts';
import { CDocumentContent } from '../../content/CDocumentContent.ts';
import type { ContentOwner, LineQuestion } from '../../content/contentOwner.ts';
import type { CellControl } from '../../controls/CellControl.ts';
import { type ControlAround, noControls, type Surrounded, surround, withoutOwn } from '../../controls/ControlAround.ts';
import type { ContentFrame, LogicDocument, StyleSource, TopContent } from '../../document/documentServices.ts';
import type { TextWidths } from '../../paragraph/items/CParagraphContentBase.ts';
import type { WrapObstacle } from '../../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import type { CParagraphWholeEndInfo } from '../../paragraph/layout/pageRecords.ts';
import type { CopyOptions } from '../../run/copyOptions.ts';
import type { DocumentPosition } from '../../sections/CompareDocumentPositions.ts';
import type { CTable } from '../CTable.ts';
import type { CTableRow } from '../CTableRow.ts';
import { type CellBorders, type CellInfo, newCellBorders, newCellFrames, newCellInfo } from '../tableRecords.ts';
import { cellContent } from './cellContent.ts';
import { cellCursor } from './cellCursor.ts';
import { cellFormatting } from './cellFormatting.ts';
import { cellPlaces } from './cellPlaces.ts';

const groups = [cellFormatting, cellContent, cellCursor, cellPlaces] as const;

export interface CTableCell extends MethodsIn<typeof groups> {}

interface CompiledCell {
  Pr: CTableCellPr | null;
  TextPr: CTextPr | null;
  ParaPr: CParaPr | null;
  NeedRecalc: boolean;
  /** That of the table for which it was compiled. */
  Version: number;
}

/** A cell of a table, with a text of its own. */
export class CTableCell implements ContentOwner, Surrounded {
  Id: string = g_oIdCounter.Get_NewId();
  Row: CTableRow | null;
  Prev: CTableCell | null = null;
  Next: CTableCell | null = null;
  Content: CDocumentContent;
  CompiledPr: CompiledCell = { Pr: null, TextPr: null, ParaPr: null, NeedRecalc: true, Version: 0 };
  Pr = new CTableCellPr();
  BorderInfo = newCellBorders();
  Metrics: CellInfo = newCellInfo();
  Temp = newCellFrames();
  /** The widths that its text needs. They hold until that changes, or everything is laid out anew. */
  CachedMinMax: { RecalcId: number; MinMax: TextWidths | null } = { RecalcId: -1, MinMax: null };
  Index = 0;
  /** On how many pages the cell has text; one more than laid out while it goes on. */
  PagesCount = 1;
  controls: readonly ControlAround[] = noControls;
  /** On slides, how the levels of the text look. */
  lstStyle: TextListStyle | null = null;
  /** What the file says of the cell that nothing here knows. */
  kept: KeptItems | undefined = undefined;

  /** Whoever reads the text of a cell makes one without a paragraph, and gives it the text before anybody else sees it. */
  constructor(row: CTableRow | null = null, width?: number, hasParagraph = true) {
    this.Row = row;
    const table = row?.Table;
    this.Content = new CDocumentContent(this, 0, 0, 0, 0, false, false, table?.bPresentation === true, hasParagraph);
    this.Content.Set_StartPage(table?.PageNum ?? 0);
    if (width !== undefined) this.Pr.TableCellW = new CTableMeasurement(tblwidth_Mm, width);
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }
  GetId(): string {
    return this.Id;
  }
  GetRow(): CTableRow | null {
    return this.Row;
  }
  GetTable(): CTable | null {
    return this.Row?.Table ?? null;
  }
  GetIndex(): number {
    return this.Index;
  }
  GetRowIndex(): number {
    return this.Row?.Index ?? -1;
  }
  GetContent(): CDocumentContent {
    return this.Content;
  }
  GetBorderInfo(): CellBorders {
    return this.BorderInfo;
  }
  GetLogicDocument(): LogicDocument | null {
    return this.GetTable()?.GetLogicDocument() ?? null;
  }

  Copy(row: CTableRow | null, options?: CopyOptions): CTableCell {
    const copy = new CTableCell(row);
    copy.kept = withoutOwn(this.kept);
    copy.lstStyle = this.lstStyle?.createDuplicate() ?? null;
    surround(copy, this.controls);
    copy.Copy_Pr(this.Pr);
    copy.Content.fillWithCopies(this.Content.Content, options);
    copy.BorderInfo = { ...this.BorderInfo, TopHeader: null };
    copy.Metrics = { ...this.Metrics };
    return copy;
  }

  SetDocumentContent(content: CDocumentContent): void {
    this.Content = content;
    content.Parent = this;
  }

  /** The controls around the cell, alone or with others: the outermost comes first. */
  getControls(): readonly CellControl[] {
    const ofRow = this.Row?.controls ?? noControls;
    if (!ofRow.length && !this.controls.length) return [];
    return [...ofRow, ...this.controls].flatMap(({ control: one }) => {
      const control = one as CellControl | null;
      return control?.isAround(this) ? [control] : [];
    });
  }

  // What the text stands in

  IsCell(): boolean {
    return true;
  }
  GetDocumentPositionFromObject(): DocumentPosition {
    const table = this.GetTable();
    if (!table) return [];
    return [
      ...table.GetDocumentPositionFromObject(),
      { Class: table, Position: this.GetRowIndex() },
      { Class: this.Row!, Position: this.Index },
    ];
  }
  GetAbsolutePage(page: number): number {
    return this.GetTable()?.GetAbsolutePage(page) ?? page;
  }
  GetAbsoluteColumn(page: number): number {
    return this.GetTable()?.GetAbsoluteColumn(page) ?? 0;
  }
  GetAbsoluteSection(page: number): number {
    return this.GetTable()?.GetAbsoluteSection(page) ?? 0;
  }
  GetTopDocumentContent(): TopContent | null {
    return this.GetTable()?.Parent?.GetTopDocumentContent() ?? null;
  }
  getHdrFtrType(): 'header' | 'footer' | null {
    return this.GetTable()?.Parent?.getHdrFtrType?.() ?? null;
  }
  IsFootnote(): boolean {
    return this.GetTable()?.Parent?.IsFootnote?.() ?? false;
  }
  IsEndnote(): boolean {
    return this.GetTable()?.Parent?.IsEndnote?.() ?? false;
  }
  Get_Theme(): CTheme | null {
    return this.GetTable()?.Get_Theme() ?? null;
  }
  Get_ColorMap(): ClrMap | null {
    return this.GetTable()?.Get_ColorMap() ?? null;
  }
  Get_Styles(level?: number): { styles: StyleSource; lastId: string | null } | null {
    const source = this.GetTable()?.Parent?.Get_Styles(level) ?? null;
    return source && this.lstStyle && level !== undefined ? stylesWithList(source, this.lstStyle, level) : source;
  }
  /** What the table's style gives to the text. */
  Get_TableStyleForPara(): { TextPr: CTextPr; ParaPr: CParaPr } {
    this.Get_CompiledPr(false);
    return { TextPr: this.CompiledPr.TextPr!, ParaPr: this.CompiledPr.ParaPr! };
  }
  Get_ShapeStyleForPara(): unknown {
    return this.GetTable()?.Parent?.Get_ShapeStyleForPara() ?? null;
  }
  Get_TextBackGroundColor(): CDocumentColor | undefined {
    const color = this.Get_Shd()?.GetSimpleColor(this.Get_Theme(), this.Get_ColorMap());
    return color ?? this.GetTable()?.Parent?.Get_TextBackGroundColor();
  }
  IsUseInDocument(id?: string): boolean {
    if (id !== undefined && id !== this.Content.Id) return false;
    const { Row } = this;
    const table = this.GetTable();
    return table?.Content[Row!.Index] === Row && Row!.Content[this.Index] === this && table.IsUseInDocument();
  }
  IsTableFirstRowOnNewPage(): boolean {
    return this.GetTable()?.IsTableFirstRowOnNewPage(this.GetRowIndex()) ?? false;
  }
  IsInFixedForm(): boolean {
    return this.GetTable()?.Parent?.IsInFixedForm?.() ?? false;
  }
  Get_PageContentFrame(page: number): ContentFrame {
    return this.frameOfPage(this.Content.StartPage + page);
  }
  CheckRange(...line: LineQuestion): WrapObstacle[] {
    return this.GetTable()?.Parent?.CheckRange(...line) ?? [];
  }
  GetPrevElementEndInfo(): CParagraphWholeEndInfo | null {
    const previous = this.Prev ?? this.Row?.Prev?.Content.at(-1);
    if (previous) return previous.Content.Content.at(-1)?.GetEndInfo() ?? null;
    const table = this.GetTable();
    return table?.Parent?.GetPrevElementEndInfo(table) ?? null;
  }

  // Co-editing

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_TableCell);
    writer.WriteString2(this.Id);
    this.Pr.Write_ToBinary(writer);
    writer.WriteString2(this.Content.Id);
    writer.WriteBool(this.lstStyle !== null);
    this.lstStyle?.Write_ToBinary(writer);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    this.Pr = new CTableCellPr();
    this.Pr.Read_FromBinary(reader);
    this.Recalc_CompiledPr();
    const content = g_oTableId.Get_ById<CDocumentContent>(reader.GetString2());
    if (content) this.SetDocumentContent(content);
    if (!reader.GetBool()) return;
    this.lstStyle = new TextListStyle();
    this.lstStyle.Read_FromBinary(reader);
  }
}
addMethods(CTableCell, groups);
registerObjectClass(historyitem_type_TableCell, () => new CTableCell());
