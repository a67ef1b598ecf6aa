import { c_oKweSectionApplyType, c_oKweSectionBreakType } from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import {
  historydescription_Document_AddSectionBreak,
  historydescription_Document_SetLineNumbersProps,
  historydescription_Document_SetPageBorders,
  historydescription_Document_SetSectionProps,
} from '../../common/base/codes/historyDescriptions.ts';
import { changestype_Document_SectPr } from '../../common/base/codes/lockChecks.ts';
import { para_InlineLevelSdt, para_Math } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add } from '../../common/base/codes/textFormatting.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { withoutReachedEnd } from '../content/reachedEnd.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_Content } from '../document/elementTypes.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';
import type { CDocumentSectionProps } from './CDocumentSectionProps.ts';
import { continuedNumbering, type SectionLnNumType, type SectionPageBorders } from './pageRecords.ts';
import { SectPr } from './SectPr.ts';

const options = { changeType: changestype_Document_SectPr };

export const pageSides = ['Top', 'Left', 'Right', 'Bottom'] as const;
/** Lines around pages, which pages have them, and from where their distance counts. */
export interface PageBorders
  extends Partial<Pick<SectionPageBorders, (typeof pageSides)[number] | 'Display' | 'OffsetFrom'>> {
  /** The place in `borderKinds` for all lines; without it those that are there stay double or dashed. */
  Kind?: number | undefined;
}

/** A line that is there keeps its shadow. */
function changedLine(old: CDocumentBorder, line: CDocumentBorder, kind: number | undefined): CDocumentBorder {
  const { Size, Space, Color, Unifill } = line.Copy();
  const isNew = old.IsNone() || line.IsNone();
  const next = isNew ? line.Copy() : Object.assign(old.Copy(), { Size, Space, Color, Unifill });
  if (kind !== undefined && !next.IsNone()) next.setValue(kind);
  return next;
}

/** Controls and equations in the text stay in one piece where a page or a section ends. */
export const isKeptWhole = ({ Type }: CParagraphContentBase): boolean =>
  Type === para_InlineLevelSdt || Type === para_Math;

const paperOf = (section: SectPr): string => `${section.GetPageWidth()} ${section.GetPageHeight()}`;

/** Commands that begin sections, and change those that are there. */
export const sectionCommands = methodsOf<CDocument>()({
  /** The paper of each section, by the paragraph with which it begins. */
  getPapers(): Map<Paragraph | null, string> {
    const { SectionsInfo: sections } = this;
    return new Map(
      Array.from({ length: sections.GetSectionsCount() }, (_, index) => [
        sections.GetFirstParagraph(index) as Paragraph | null,
        paperOf(sections.Get(index)!.SectPr),
      ]),
    );
  },

  /** Whoever removes the end of a section may see the next one alone, whose paper the whole text before it has got. */
  tellOtherPaper(papers: ReadonlyMap<Paragraph | null, string>): void {
    const { SectionsInfo: sections } = this;
    if (papers.size <= sections.GetSectionsCount()) return;
    const isOther = ([first, paper]: [Paragraph | null, string]): boolean =>
      first?.IsUseInDocument() === true && paperOf(sections.GetSectPrByElement(first)) !== paper;
    if ([...papers].some(isOther))
      editor?.sendEvent('kwe_onError', c_oKweError.ID.OtherPaper, c_oKweError.Level.NoCritical);
  },

  /** A new section begins behind the cursor, in one of the ways of `c_oKweSectionBreakType`. */
  AddSectionBreak(type: number): boolean {
    if (this.GetDocPosType() !== docpostype_Content) return false;
    return this.edit(historydescription_Document_AddSectionBreak, () => {
      if (this.IsSelectionUse()) this.onTarget('MoveCursorLeft', false, false);
      this.beginSectionAtCursor(type);
    });
  },

  beginSectionAtCursor(type: number): void {
    const section = this.GetCurrentSectPr();
    const end = this.endTextAtCursor();
    const before = new SectPr(this);
    before.Copy(section);
    end.Set_SectionPr(before);
    section.Set_Type(type);
    // It goes on with the headers and the numbers of the one before.
    section.RemoveAllHdrFtr();
    section.SetPageNumStart(continuedNumbering);
  },

  /**
   * The sections that a selection means where only the text in it shall change. Whole paragraphs of one section become a
   * section of their own on the same page.
   */
  partSelection(): SectPr[] {
    const sections = this.getSelectedSections();
    const isPart = this.GetDocPosType() === docpostype_Content && sections.length === 1;
    const chosen = isPart ? this.getSelectedElements().filter((element) => !element.IsSelectionEmpty()) : [];
    const [first, last] = [chosen[0], chosen.at(-1)];
    if (!first || !last || (first === last && !first.IsSelectedAll())) return sections;
    let begin = first;
    for (const start of [this.Content[last.Index + 1], first]) {
      const previous = start && this.Content[start.Index - 1];
      if (!previous || (previous.IsParagraph() && (previous as Paragraph).Get_SectionPr())) continue;
      this.RemoveSelection();
      this.Set_CurrentElement(start.Index);
      start.MoveCursorToStartPos(false);
      this.beginSectionAtCursor(c_oKweSectionBreakType.Continuous);
      // Where changes are tracked, the text may go on in a new paragraph.
      if (start === first) begin = this.getCurrentElement()!;
    }
    this.selectElements(begin.Index, first === last ? begin.Index : last.Index);
    return [this.GetCurrentSectPr()];
  },

  /**
   * The paragraph that the text before the cursor ends with. A table is parted between its rows. A tracked change has one of its
   * own, with which it goes when it is rejected.
   */
  endTextAtCursor(): Paragraph {
    const element = this.getCurrentElement()!;
    const previous = this.Content[element.Index - 1];
    const before = previous?.IsParagraph() ? (previous as Paragraph) : null;
    const isOpen = before && !before.Get_SectionPr() && !before.isEndKeptByRejecting();
    if (isOpen && element.IsCursorAtBegin()) return before;
    if (element.IsParagraph()) {
      const paragraph = element as Paragraph;
      paragraph.itemsAroundSelection().findLast(isKeptWhole)?.MoveCursorOutsideElement(false);
      this.endTextBefore(paragraph);
      return paragraph;
    }
    const rest = element.IsTable() ? (element as CTable).Split() : null;
    const end = this.createParagraph();
    this.Internal_Content_Add(element.Index + (rest ? 1 : 0), end);
    if (this.IsTrackRevisions()) end.GetParaEndRun()?.SetReviewTypeWithInfo(reviewtype_Add, ReviewInfo.now());
    if (rest) this.Internal_Content_Add(end.Index + 1, rest);
    const next = rest ?? element;
    next.MoveCursorToStartPos(false);
    this.Set_CurrentElement(next.Index);
    return end;
  },

  GetSectionsByApplyType(type: number): SectPr[] {
    const { SectionsInfo: sections } = this;
    const all = Array.from({ length: sections.GetSectionsCount() }, (_, index) => sections.GetSectPrByIndex(index)!);
    const current = this.GetCurrentSectPr();
    const { Current, ToEnd } = c_oKweSectionApplyType;
    if (type === Current) return [current];
    return type === ToEnd ? all.slice(Math.max(0, all.indexOf(current))) : all;
  },

  /** The sections that the selection reaches, or that of the cursor. */
  getSelectedSections(): SectPr[] {
    const isMain = this.GetDocPosType() === docpostype_Content;
    const paragraphs = isMain ? withoutReachedEnd(this.getSelectedParagraphs()) : [];
    const all = this.GetSectionsByApplyType(c_oKweSectionApplyType.All);
    const placeOf = (paragraph?: Paragraph): number =>
      paragraph ? all.indexOf(this.SectionsInfo.GetSectPrByElement(paragraph)) : -1;
    const [first, last] = [placeOf(paragraphs[0]), placeOf(paragraphs.at(-1))];
    return first < 0 || last < 0 ? [this.GetCurrentSectPr()] : all.slice(first, last + 1);
  },

  /**
   * Numbers the lines of sections, for `Current` of all that are selected; without a record they lose their numbers. What the
   * record leaves open stays.
   */
  SetLineNumbersProps(type: number, record?: SectionLnNumType | null): void {
    const isHere = type === c_oKweSectionApplyType.Current;
    const sections = isHere ? this.getSelectedSections() : this.GetSectionsByApplyType(type);
    const change = (): void => {
      for (const section of sections)
        if (record)
          section.SetLineNumbers(
            record.GetCountBy() ?? (section.GetLineNumbersCountBy() || 1),
            record.GetDistance() ?? section.GetLineNumbersDistance(),
            record.GetStart() ?? section.GetLineNumbersStart(),
            record.GetRestart() ?? section.GetLineNumbersRestart(),
          );
        else section.RemoveLineNumbers();
    };
    this.edit(historydescription_Document_SetLineNumbersProps, change, undefined, options);
  },

  /** Draws frames around the pages of sections. What is left open stays. */
  SetPageBorders(type: number, { Display, OffsetFrom, Kind, ...sides }: PageBorders): void {
    const sections = this.GetSectionsByApplyType(type);
    const change = (): void => {
      for (const section of sections) {
        if (Display !== undefined) section.Set_Borders_Display(Display);
        if (OffsetFrom !== undefined) section.SetBordersOffsetFrom(OffsetFrom);
        for (const side of pageSides)
          if (sides[side]) section[`Set_Borders_${side}`](changedLine(section.Borders[side], sides[side], Kind));
      }
    };
    this.edit(historydescription_Document_SetPageBorders, change, undefined, options);
  },

  /** Changes the pages of the section with the cursor, or of others as well. What the record leaves open stays. */
  Set_SectionProps(props: CDocumentSectionProps, type: number = c_oKweSectionApplyType.Current): void {
    const sections = this.GetSectionsByApplyType(type);
    const change = (): void => {
      for (const section of sections) {
        section.SetPageSize(props.get_W() ?? section.GetPageWidth(), props.get_H() ?? section.GetPageHeight());
        section.SetPageMargins(
          props.get_LeftMargin(),
          props.get_TopMargin(),
          props.get_RightMargin(),
          props.get_BottomMargin(),
        );
        section.SetPageMarginHeader(props.get_HeaderDistance() ?? section.GetPageMarginHeader());
        section.SetPageMarginFooter(props.get_FooterDistance() ?? section.GetPageMarginFooter());
        section.SetGutter(props.get_Gutter() ?? section.GetGutter());
        section.SetGutterRTL(props.get_GutterRTL() ?? section.IsGutterRTL());
        section.SetOrientation(props.get_Orientation() ?? section.GetOrientation(), false);
      }
      this.SetGutterAtTop(props.get_GutterAtTop() ?? this.IsGutterAtTop());
      this.SetMirrorMargins(props.get_MirrorMargins() ?? this.IsMirrorMargins());
    };
    this.edit(historydescription_Document_SetSectionProps, change, undefined, options);
  },

  /** The number of the first page of the section with the cursor; -1 lets the numbers run on. */
  SetSectionStartPage(start: number): void {
    const section = this.GetCurrentSectPr();
    const change = (): void => section.SetPageNumStart(start);
    this.edit(historydescription_Document_SetSectionProps, change, undefined, options);
  },
});
