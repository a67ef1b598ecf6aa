/*
 * Defines a content control that is itself one element of a text and holds a second text, Content,
 * with blocks of its own. Questions about the surroundings, such as theme, styles or notes, go out
 * to Parent, while copying and partial selections go in to Content. Much of the behaviour is mixed
 * in from the groups, which are added once the class is declared. For co-editing the control is
 * written as its id, the id of its text and its settings, so the text itself is looked up when
 * reading.
 */
import { historyitem_type_BlockLevelSdt } from '../../common/base/codes/objectTypes.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { openLogicDocument } from '../../common/formatting/openDocument.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import { CLock } from '../../common/history/coediting/CLock.ts';
import { CDocumentContent } from '../content/CDocumentContent.ts';
import type { ContentOwner } from '../content/contentOwner.ts';
import { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type {
  BlockContainer,
  ContentFrame,
  LogicDocument,
  StyleSource,
  TopContent,
} from '../document/documentServices.ts';
import { type_BlockLevelSdt } from '../document/elementTypes.ts';
import { formKinds } from '../forms/formKinds.ts';
import { formValues } from '../forms/formValues.ts';
import type { CParagraphWholeEndInfo } from '../paragraph/layout/pageRecords.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import type { CSelectedContent } from '../transfer/CSelectedContent.ts';
import { blockSdtContent } from './blockSdtContent.ts';
import { blockSdtLayout } from './blockSdtLayout.ts';
import { blockSdtPlaces } from './blockSdtPlaces.ts';
import type { ContentControl } from './ContentControl.ts';
import { CSdtBase } from './CSdtBase.ts';
import { CSdtPr } from './CSdtPr.ts';
import { handedOn } from './handedOn.ts';
import { sdtKinds } from './sdtKinds.ts';
import { sdtSettings } from './sdtSettings.ts';
import { storedValues } from './storedValues.ts';

/**
 * This one list feeds both the interface, for the types, and addMethods, for the methods
 * themselves, so that the two cannot drift apart.
 */
const groups = [
  sdtSettings,
  sdtKinds,
  formKinds,
  formValues,
  storedValues,
  CSdtBase,
  handedOn,
  blockSdtLayout,
  blockSdtContent,
  blockSdtPlaces,
] as const;

/**
 * Merges with the class below by name. It declares the methods but does not make them: they are
 * there only after addMethods has run at the end of the file.
 */
export interface CBlockLevelSdt extends MethodsBeyond<CDocumentContentElementBase, typeof groups> {}

/** A content control around paragraphs and tables, which stand in a text of its own. */
export class CBlockLevelSdt extends CDocumentContentElementBase implements ContentOwner, ContentControl {
  LogicDocument: LogicDocument | null;
  Content: CDocumentContent;
  Pr = new CSdtPr();
  /** Who of several people holds the control. */
  Lock = new CLock();
  SkipSpecialLock = 0;
  Current = false;
  runningEdits = 0;
  /** The selection is being made from outside: the text inside does not take the cursor for it. */
  isSelectingInside = false;

  constructor(document: LogicDocument | null = null, parent: BlockContainer | null = null) {
    super(parent);
    this.LogicDocument = document;
    this.Content = new CDocumentContent(this, 0, 0, 0, 0, true, false, false);
    g_oTableId.Add(this, this.Id);
  }

  GetType(): number {
    return type_BlockLevelSdt;
  }
  IsBlockLevel(): boolean {
    return true;
  }
  IsForm(): boolean {
    return false;
  }
  GetLogicDocument(): LogicDocument | null {
    return this.LogicDocument;
  }
  GetContent(): CDocumentContent {
    return this.Content;
  }

  override Copy(parent?: BlockContainer | null, options?: CopyOptions): this {
    const Placeholder = this.private_CopyPlaceholder();
    // Without a parent given, the copy names that of the original, but nothing here puts it among
    // that parent's elements.
    const copy = new CBlockLevelSdt(this.LogicDocument, parent ?? this.Parent);
    copy.Pr = Object.assign(this.Pr.copyWithContent(), { Placeholder });
    copy.SetDocumentContent(this.Content.Copy(copy, options));
    // This comes last because emptiness has to be judged by the copied text, not by the one from
    // the constructor.
    if (copy.IsEmpty()) copy.private_ReplaceContentWithPlaceHolder(false);
    return copy as this;
  }

  /** A part of the text goes elsewhere without the control. */
  override GetSelectedContent(selected: CSelectedContent): void {
    if (!this.IsSelectedAll()) {
      this.Content.GetSelectedContent(selected);
      return;
    }
    super.GetSelectedContent(selected);
    // Has to follow the base call directly: the key is the entry which that call put last.
    selected.controls.set(selected.Elements.at(-1)!.Element, this);
  }

  SetDocumentContent(content: CDocumentContent): void {
    // The text and its link back are set together, since the inner text asks this control about
    // its surroundings. The former text keeps its own link; IsUseInDocument tells the two apart by
    // id.
    this.Content = content;
    content.Parent = this;
    content.SetLogicDocument(this.LogicDocument);
  }

  // What the text stands in

  GetTopDocumentContent(): TopContent | null {
    // A control that stands nowhere has no parent; the answers from here on then fall back to
    // null, undefined or false.
    return this.Parent?.GetTopDocumentContent() ?? null;
  }
  Get_Theme(): CTheme | null {
    return this.Parent?.Get_Theme() ?? null;
  }
  Get_ColorMap(): ClrMap | null {
    return this.Parent?.Get_ColorMap() ?? null;
  }
  Get_Styles(level?: number): { styles: StyleSource; lastId: string | null } | null {
    return this.Parent?.Get_Styles(level) ?? null;
  }
  Get_TableStyleForPara(): { TextPr?: CTextPr } | null {
    return this.Parent?.Get_TableStyleForPara() ?? null;
  }
  Get_ShapeStyleForPara(): unknown {
    return this.Parent?.Get_ShapeStyleForPara() ?? null;
  }
  Get_TextBackGroundColor(): CDocumentColor | undefined {
    return this.Parent?.Get_TextBackGroundColor();
  }
  Get_ParentTextTransform(): CMatrix | null {
    // Not every container has this method, hence the second question mark: a lacking method counts
    // like a lacking parent.
    return this.Parent?.Get_ParentTextTransform?.() ?? null;
  }
  IsHdrFtr(): boolean {
    return this.Parent?.IsHdrFtr() ?? false;
  }
  getHdrFtrType(): 'header' | 'footer' | null {
    return this.Parent?.getHdrFtrType?.() ?? null;
  }
  IsFootnote(): boolean {
    return this.Parent?.IsFootnote?.() ?? false;
  }
  IsEndnote(): boolean {
    return this.Parent?.IsEndnote?.() ?? false;
  }
  IsLastTableCellInRow(isSelection: boolean): boolean {
    return this.Parent?.IsLastTableCellInRow(isSelection) ?? false;
  }
  IsTableFirstRowOnNewPage(): boolean {
    return this.Parent?.IsTableFirstRowOnNewPage?.() ?? false;
  }
  IsInFixedForm(): boolean {
    return this.Parent?.IsInFixedForm?.() ?? false;
  }
  override IsUseInDocument(id?: string): boolean {
    // An id names the inner text that is meant. A text that has since been replaced gets false,
    // even while the control itself is in the document.
    return (id === undefined || id === this.Content.Id) && super.IsUseInDocument();
  }
  Get_PageContentFrame(page: number): ContentFrame {
    return this.GetPageContentFrame(page);
  }
  GetPrevElementEndInfo(): CParagraphWholeEndInfo | null {
    return this.Parent?.GetPrevElementEndInfo(this) ?? null;
  }
  override GetPrevParagraphForLineNumbers(isBefore: boolean, isNewSection: boolean): Paragraph | null {
    // For what comes before the control, the parent searches from its index; otherwise the search
    // starts in the inner text.
    return isBefore
      ? (this.Parent?.GetPrevParagraphForLineNumbers?.(this.Index, isNewSection) ?? null)
      : this.Content.GetPrevParagraphForLineNumbers(-1, isNewSection);
  }
  override getOutermost(isLast: boolean): CDocumentContentElementBase | null {
    const { Content: elements } = this.Content;
    return (isLast ? elements.at(-1) : elements[0])?.getOutermost(isLast) ?? null;
  }
  Set_CurrentElement(isUpdateStates: boolean): void {
    if (!this.isSelectingInside) this.Parent?.Set_CurrentElement?.(this.Index, isUpdateStates);
  }
  IsThisElementCurrent(): boolean {
    return this.Parent?.IsCurrentIndex?.(this.Index) ?? false;
  }

  // Co-editing

  Write_ToBinary2(writer: CMemory): void {
    // The type code serves to pick the class: Read_FromBinary2 starts behind it, at the id. From
    // there both methods have to keep the same order.
    writer.WriteLong(historyitem_type_BlockLevelSdt);
    writer.WriteString2(this.Id);
    writer.WriteString2(this.Content.Id);
    this.Pr.Write_ToBinary(writer);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    // Set before the text, because SetDocumentContent hands it on to the text.
    this.LogicDocument = openLogicDocument();
    const content = g_oTableId.Get_ById<CDocumentContent>(reader.GetString2());
    // A text whose id is not in the table is passed over, and the one already there stays.
    if (content) this.SetDocumentContent(content);
    this.Pr = new CSdtPr();
    this.Pr.Read_FromBinary(reader);
  }
}
addMethods(CBlockLevelSdt, groups);
registerObjectClass(historyitem_type_BlockLevelSdt, () => new CBlockLevelSdt());
