import { search_Footer, search_Header } from '../../common/base/codes/searchKinds.ts';
import { EvenAndOddHeaders } from '../../common/base/globals.ts';
import type { ParagraphOptions } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocumentSearch } from '../search/CDocumentSearch.ts';
import type { CTable } from '../table/CTable.ts';
import { CompareDocumentPositions } from './CompareDocumentPositions.ts';
import { continuedNumbering } from './pageRecords.ts';
import type { SectPr } from './SectPr.ts';
import type { HeaderFooterSlot } from './sectionChanges.ts';
import type {
  HeaderFooter,
  HeaderFooterContent,
  SectionDocument,
  SectionElement,
  SectionParagraph,
} from './sectionServices.ts';

type Maybe<T> = T | null | undefined;

/** A section with the paragraph that ends it. The last one has the document in its place. */
export interface DocumentSection {
  SectPr: SectPr;
  readonly Paragraph: SectionParagraph | SectionDocument;
}

const shownSlots = [
  'HeaderFirst',
  'HeaderEven',
  'HeaderDefault',
  'FooterFirst',
  'FooterEven',
  'FooterDefault',
] as const;
/** A cover that is page 0 takes that along: the text behind it begins with page 1, as it did. */
const startBehind = (start: number): number => (start === 0 ? 1 : start);
const allSlots = ['HeaderFirst', 'HeaderDefault', 'HeaderEven', 'FooterFirst', 'FooterDefault', 'FooterEven'] as const;

function isShown(section: SectPr, slot: HeaderFooterSlot): boolean {
  if (slot.endsWith('First')) return section.TitlePage;
  return slot.endsWith('Default') || EvenAndOddHeaders;
}

/**
 * The sections of a document, in its order. The last one belongs to the document; each other one ends with a paragraph
 * that carries its properties. Between rebuilds the content tells what it adds and removes.
 */
export class DocumentSections {
  readonly logicDocument: SectionDocument;
  readonly Elements: DocumentSection[] = [];
  private readonly paraToSection = new Map<string, DocumentSection>();
  private needUpdate = true;

  constructor(logicDocument: SectionDocument) {
    this.logicDocument = logicDocument;
  }

  /** The next one who asks gets a new index. */
  SetNeedUpdate(): void {
    this.needUpdate = true;
  }
  CheckNeedUpdate(): boolean {
    return this.needUpdate;
  }

  Update(): void {
    if (!this.CheckNeedUpdate()) return;
    const { logicDocument } = this;
    this.Elements.length = 0;
    this.paraToSection.clear();
    for (const paragraph of logicDocument.GetAllSectPrParagraphs()) {
      const section = paragraph.Get_SectionPr();
      if (section) this.insert(this.Elements.length, section, paragraph);
    }
    this.Elements.push({ SectPr: logicDocument.GetFinalSectPr(), Paragraph: logicDocument });
    logicDocument.RecalcInfo.Set_NeedRecalculateFromStart(true);
    this.needUpdate = false;
  }

  private insert(index: number, section: SectPr, paragraph: SectionParagraph): void {
    const record = { SectPr: section, Paragraph: paragraph };
    this.Elements.splice(index, 0, record);
    this.paraToSection.set(paragraph.Get_Id(), record);
  }

  /**
   * The next section has shown those headers and footers of one that goes for which it names none: they pass to it, and so does
   * the number of the first page, when the pages of the next one are counted on. Text that is left of it begins as it did.
   */
  private remove(index: number, isCarryOver: boolean, isTextLeft: boolean): void {
    const [record] = this.Elements.slice(index, index + 1);
    const next = this.Elements[index + 1]?.SectPr;
    if (!record || !next) return;
    const { SectPr } = record;
    if (isCarryOver) for (const slot of allSlots) next.setSlot(slot, next[slot] ?? SectPr[slot]);
    const start = SectPr.GetPageNumStart();
    const newStart = isTextLeft ? start : startBehind(start);
    if (isCarryOver && next.GetPageNumStart() === continuedNumbering) next.SetPageNumStart(newStart);
    if (isCarryOver && isTextLeft) next.Set_Type(SectPr.Type);
    if (isCarryOver) next.dropEmptyChange();
    this.Elements.splice(index, 1);
    this.paraToSection.delete(record.Paragraph.Get_Id());
    if (isCarryOver) this.dropRepeated(index);
  }

  /** A section goes on with the headers and footers of those before it where it named the same. */
  private dropRepeated(index: number): void {
    const { SectPr } = this.Elements[index]!;
    const before = this.Elements.slice(0, index);
    for (const slot of allSlots)
      if (SectPr[slot] && SectPr[slot] === before.findLast((one) => one.SectPr[slot])?.SectPr[slot])
        SectPr.setSlot(slot, null);
  }

  private current(): readonly DocumentSection[] {
    this.Update();
    return this.Elements;
  }

  // Lookup

  Find(section: Maybe<SectPr>): number {
    return this.current().findIndex(({ SectPr }) => SectPr === section);
  }
  Get(index: number): DocumentSection | undefined {
    return this.current()[index];
  }
  GetSectPrByIndex(index: number): SectPr | undefined {
    return this.current()[index]?.SectPr;
  }
  GetSectionsCount(): number {
    return this.current().length;
  }

  /** The paragraph that ends a section; null for the last one, which ends with the document. */
  GetEndParagraph(index: number): SectionParagraph | null {
    const end = this.current()[index]?.Paragraph;
    return end && end !== this.logicDocument ? (end as SectionParagraph) : null;
  }

  GetFirstParagraph(index: number): object | null {
    if (index === 0) return this.logicDocument.GetFirstParagraph();
    return (
      this.GetEndParagraph(index - 1)
        ?.Get_DocumentNext()
        ?.GetFirstParagraph() ?? null
    );
  }

  /** Whether the lines of any section keep to a grid. */
  hasGrid(): boolean {
    return this.current().some(({ SectPr }) => (SectPr.DocGrid?.getLinePitch() ?? 0) > 0);
  }

  GetSectPrByElement(element: Maybe<SectionElement>): SectPr {
    const index = this.GetIndexByElement(element);
    const own = index === -1 && element ? this.getSectPrOfTop(element) : this.Elements[index]?.SectPr;
    return own ?? this.logicDocument.GetFinalSectPr();
  }

  GetIndexByElement(element: Maybe<SectionElement>): number {
    this.Update();
    const position = element?.GetDocumentPositionFromObject();
    if (!element || !position?.length) return -1;
    if (position[0]!.Class !== this.logicDocument) return this.Find(this.getSectPrOfTop(element));
    let [begin, end] = [0, this.Elements.length - 1];
    while (begin < end) {
      const middle = (begin + end) >> 1;
      const place = this.GetEndParagraph(middle)!.GetDocumentPositionFromObject();
      if (CompareDocumentPositions(position, place) <= 0) end = middle;
      else begin = middle + 1;
    }
    return begin;
  }

  /** Text of headers, notes and drawings has the section that its topmost content tells. */
  private getSectPrOfTop(element: SectionElement): SectPr | null {
    const top = element.GetDocumentPositionFromObject()[0]?.Class;
    return (top as { Get_SectPr?(): SectPr | null } | undefined)?.Get_SectPr?.() ?? null;
  }

  // Changes of the content

  UpdateOnAdd(elements: readonly SectionElement[]): void {
    this.Update();
    for (const element of elements)
      for (const paragraph of element.GetAllSectPrParagraphs()) {
        const section = paragraph.Get_SectionPr();
        if (!section || this.paraToSection.has(paragraph.Get_Id())) continue;
        const index = this.GetIndexByElement(paragraph);
        if (index !== -1) this.insert(index, section, paragraph);
      }
  }

  /** Called before the elements go, while they still have their places. */
  UpdateOnRemove(elements: readonly SectionElement[], isCarryOver: boolean): void {
    this.Update();
    for (const paragraph of elements.flatMap((element) => element.GetAllSectPrParagraphs())) {
      const record = this.paraToSection.get(paragraph.Get_Id());
      if (!record || !paragraph.GetDocumentPositionFromObject().length) continue;
      const index = this.Elements.indexOf(record);
      const first = this.GetFirstParagraph(index);
      const isTextLeft = !elements.some((element) => element.GetFirstParagraph() === first);
      this.remove(index, isCarryOver, isTextLeft);
    }
  }

  /** A paragraph got another section mark, its first one, or lost it. */
  UpdateSection(paragraph: SectionParagraph, old: Maybe<SectPr>, isCarryOver: boolean): void {
    this.Update();
    const section = paragraph.Get_SectionPr();
    const record = this.paraToSection.get(paragraph.Get_Id());
    if (old) {
      if (!record || record.SectPr !== old) return;
      if (section) record.SectPr = section;
      else this.remove(this.Elements.indexOf(record), isCarryOver, true);
    } else if (section) {
      if (record) {
        record.SectPr = section;
        return;
      }
      const index = this.GetIndexByElement(paragraph);
      if (index !== -1) this.insert(index, section, paragraph);
    }
  }

  /** Whether tracked changes have changed any of them. */
  hasChanges(): boolean {
    return this.current().some(({ SectPr }) => SectPr.PrChange);
  }

  /** Once its removal is accepted, a section goes paragraph by paragraph. All of its text does: the next one begins as it did. */
  beforeTextGoes(section: SectPr): void {
    const next = this.GetSectPrByIndex(this.Find(section) + 1);
    if (!next) return;
    section.Set_Type(next.Type);
    section.SetPageNumStart(startBehind(section.GetPageNumStart()));
  }

  /** A section that was only added goes again: the next one, which is already what it was before, takes nothing from it. */
  beforeRejecting(section: SectPr): void {
    const next = this.GetSectPrByIndex(this.Find(section) + 1);
    if (!next || next.PrChange) return;
    section.Set_Type(next.Type);
    section.SetPageNumStart(next.GetPageNumStart());
  }

  // Headers and footers

  Find_ByHdrFtr(headerFooter: Maybe<HeaderFooter>): number {
    const sections = this.current();
    return headerFooter ? sections.findIndex(({ SectPr }) => SectPr.GetHdrFtrInfo(headerFooter) !== null) : -1;
  }

  /** The headers and footers that pages show. One that two sections refer to comes twice. */
  private getShown(): { headerFooter: HeaderFooter; isHeader: boolean }[] {
    return this.current().flatMap(({ SectPr }) =>
      shownSlots.flatMap((slot) => {
        const headerFooter = isShown(SectPr, slot) ? SectPr[slot] : null;
        return headerFooter ? [{ headerFooter, isHeader: slot.startsWith('Header') }] : [];
      }),
    );
  }

  private_GetHdrFtrsArray(current?: Maybe<HeaderFooter>): { HdrFtrs: HeaderFooter[]; CurPos: number } {
    const HdrFtrs = this.getShown().map(({ headerFooter }) => headerFooter);
    return { HdrFtrs, CurPos: current ? HdrFtrs.indexOf(current) : -1 };
  }

  FindNextFillingForm(isForward: boolean, current?: Maybe<HeaderFooter>): object | null {
    const { HdrFtrs, CurPos } = this.private_GetHdrFtrsArray(current);
    const isInside = CurPos !== -1;
    const start = isInside ? CurPos : isForward ? 0 : HdrFtrs.length - 1;
    const step = isForward ? 1 : -1;
    for (let i = start; i >= 0 && i < HdrFtrs.length; i += step) {
      const isCurrent = i === start && isInside;
      const form = HdrFtrs[i]!.Content.FindNextFillingForm?.(isForward, isCurrent, isCurrent);
      if (form) return form;
    }
    return null;
  }

  RestartSpellCheck(): void {
    for (const { headerFooter } of this.getShown()) headerFooter.Content.RestartSpellCheck?.();
  }

  Search(engine: CDocumentSearch): void {
    for (const { headerFooter, isHeader } of this.getShown())
      headerFooter.Content.findText(engine, isHeader ? search_Header : search_Footer);
  }

  /** Every header and footer that a section refers to, shown or not. */
  forEachHdrFtr(callback: (headerFooter: HeaderFooter) => void): void {
    for (const { SectPr } of this.current()) for (const slot of allSlots) if (SectPr[slot]) callback(SectPr[slot]);
  }

  GetAllHdrFtrs(): HeaderFooter[] {
    const found: HeaderFooter[] = [];
    for (const { SectPr } of this.current()) SectPr.GetAllHdrFtrs(found);
    return found;
  }

  /** Those that no page shows now: they come back where a section sets its first or its even pages apart again. */
  getUnshown(): HeaderFooter[] {
    const { HdrFtrs: shown } = this.private_GetHdrFtrsArray();
    return this.GetAllHdrFtrs().filter((headerFooter) => !shown.includes(headerFooter));
  }

  RemoveEmptyHdrFtrs(): void {
    for (const { SectPr } of this.current()) SectPr.RemoveEmptyHdrFtrs();
  }

  private getContents(): HeaderFooterContent[] {
    return this.GetAllHdrFtrs().map(({ Content }) => Content);
  }
  GetAllParagraphs(options: ParagraphOptions | undefined, into: Paragraph[] = []): Paragraph[] {
    for (const content of this.getContents()) content.GetAllParagraphs(options, into);
    return into;
  }
  GetAllTables(options: object | undefined, into: CTable[] = []): CTable[] {
    for (const content of this.getContents()) content.GetAllTables(options, into);
    return into;
  }
  GetAllDrawingObjects(into: ParaDrawing[] = []): ParaDrawing[] {
    for (const content of this.getContents()) content.GetAllDrawingObjects(into);
    return into;
  }
  UpdateBookmarks(manager: object): void {
    for (const content of this.getContents()) content.UpdateBookmarks?.(manager);
  }
  Document_Get_AllFontNames(into: Record<string, unknown>): void {
    for (const content of this.getContents()) content.Document_Get_AllFontNames(into);
  }
  CheckRunContent(check: (run: object) => boolean): boolean {
    return this.getContents().some((content) => content.CheckRunContent(check));
  }
}
