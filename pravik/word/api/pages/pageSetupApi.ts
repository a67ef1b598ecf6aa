import { c_oKwePageOrientation, c_oKweSectionApplyType } from '../../../common/base/codes/binary/documentProperties.ts';
import {
  historydescription_Document_FormatParagraph,
  historydescription_Document_SetPageBorders,
  historydescription_Document_SetSectionProps,
} from '../../../common/base/codes/historyDescriptions.ts';
import { changestype_Document_SectPr } from '../../../common/base/codes/lockChecks.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CorrectMMToTwips } from '../../../common/base/units.ts';
import { CreateKweColorCustom, type kwe_CColor } from '../../../common/format/interface/kwe_CColor.ts';
import type { AutoHyphenationSettings } from '../../interface/AutoHyphenationSettings.ts';
import { borderOf } from '../../interface/formattingState.ts';
import type { kwe_CTextBorder } from '../../interface/paragraphRecords.ts';
import { CDocumentColumnsProps } from '../../sections/CDocumentColumnsProps.ts';
import { CDocumentSectionProps } from '../../sections/CDocumentSectionProps.ts';
import { SectionLnNumType } from '../../sections/pageRecords.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import { pageSides } from '../../sections/sectionCommands.ts';
import { borderFrom } from '../formatting/paragraphFormattingApi.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** Sizes that differ by less are the same, in millimetres. */
const sameSize = 0.5;

const orientationOf = (isPortrait: boolean): number =>
  isPortrait ? c_oKwePageOrientation.PagePortrait : c_oKwePageOrientation.PageLandscape;
/** Many files turn a page by its size alone: after this, it says how it lies. */
function settleOrientation(section: SectPr): boolean {
  const isUpright = section.GetPageWidth() <= section.GetPageHeight();
  section.SetOrientation(orientationOf(isUpright), false);
  return isUpright;
}

/** How a section begins, and how its pages are numbered. */
export interface SectionNumbers {
  /** One of `c_oKweSectionBreakType`. */
  type?: number;
  /** The number of its first page; -1 lets the numbers run on from the section before. */
  start?: number;
  format?: number;
}

/** What is left open stays as it is. */
export type LineNumbers = Partial<Pick<SectionLnNumType, 'CountBy' | 'Distance' | 'Start' | 'Restart'>>;

/** The paper and the lines around the pages, as the interface sees them. */
export interface PageLook extends Partial<Record<(typeof pageSides)[number], kwe_CTextBorder>> {
  /** The colour of the paper, in the whole document; null for white. */
  Paper?: kwe_CColor | null;
  /** One of the `section_borders_Display` codes. */
  Display?: number | undefined;
  /** One of the `section_borders_OffsetFrom` codes. */
  OffsetFrom?: number | undefined;
  /** The kind of all changed lines, by its place in `borderKinds`; without it each keeps its own. */
  Kind?: number | undefined;
}

/**
 * Pages and columns of the section with the cursor; `change_…` reaches all that are selected. Lengths are millimetres. Those
 * that people choose are brought to whole twips, as files hold them: lines end where they will when the file is opened again.
 */
export const pageSetupApi = methodsOf<kwe_docs_api>()({
  getCurrentSection(): SectPr | null {
    return this.logicDocument?.GetCurrentSectPr() ?? null;
  },

  changeSection(change: (section: SectPr) => void): void {
    const section = this.getCurrentSection();
    if (section) this.changeSections(() => [section], change);
  },
  changeSections(find: () => readonly SectPr[], change: (section: SectPr) => void): void {
    const { logicDocument: document } = this;
    const changeAll = (): void => {
      for (const section of find()) change(section);
    };
    const options = { changeType: changestype_Document_SectPr };
    document?.edit(
      historydescription_Document_SetSectionProps,
      () => document.keepDrawingsOnPaper(changeAll),
      undefined,
      options,
    );
    if (this.WordControl.isFitToWidth) this.WordControl.fitToWidth();
  },
  /** Changes the pages of all that is selected. */
  changeSelectedSections(change: (section: SectPr) => void): void {
    this.changeSections(() => this.logicDocument?.getSelectedSections() ?? [], change);
  },

  kwe_GetSectionProps(): CDocumentSectionProps | null {
    const section = this.getCurrentSection();
    return section && new CDocumentSectionProps(section, this.logicDocument);
  },

  kwe_GetColumnsProps(): CDocumentColumnsProps | null {
    const section = this.getCurrentSection();
    const columns = new CDocumentColumnsProps();
    if (section) columns.fromSectPr(section);
    return section && columns;
  },

  /** The pages of sections, chosen by `c_oKweSectionApplyType`. */
  kwe_GetSectionsProps(place: number): CDocumentSectionProps[] {
    const { logicDocument: document } = this;
    const sections = document?.GetSectionsByApplyType(place) ?? [];
    return sections.map((section) => new CDocumentSectionProps(section, document));
  },

  /**
   * Changes the section with the cursor in one step, and its pages also in others, chosen by `c_oKweSectionApplyType`. What
   * the records leave open stays.
   */
  kwe_SetSectionProps(
    props: CDocumentSectionProps,
    { type, start, format }: SectionNumbers = {},
    place: number = c_oKweSectionApplyType.Current,
  ): void {
    const { logicDocument: document } = this;
    this.changeSection((section) => {
      document?.Set_SectionProps(props, place);
      if (type !== undefined) section.Set_Type(type);
      if (start !== undefined) document?.SetSectionStartPage(start);
      if (format !== undefined) section.SetPageNumFormat(format);
    });
  },
  kwe_SetColumnsProps(props: CDocumentColumnsProps): void {
    const section = this.getCurrentSection();
    if (section && !section.IsEqualColumnProps(props)) this.changeSection(() => section.SetColumnProps(props));
  },

  /** A new section begins behind the cursor, in one of the ways of `c_oKweSectionBreakType`. */
  kwe_AddSectionBreak(type: number): void {
    this.logicDocument?.AddSectionBreak(type);
  },
  kwe_GetSectionNumbers(): SectionNumbers {
    const section = this.getCurrentSection();
    if (!section) return {};
    return { type: section.Get_Type(), start: section.GetPageNumStart(), format: section.GetPageNumFormat() };
  },

  kwe_GetLineNumbers(): SectionLnNumType | null {
    return this.getCurrentSection()?.GetLineNumbers() ?? null;
  },
  /** Numbers the lines of sections, chosen by `c_oKweSectionApplyType`; with null takes the numbers away. */
  kwe_SetLineNumbers(type: number, numbers: LineNumbers | null): void {
    const { CountBy, Distance, Start, Restart } = numbers ?? {};
    const record = numbers && new SectionLnNumType(CountBy, Distance, Start, Restart);
    this.logicDocument?.SetLineNumbersProps(type, record);
  },
  /** Whether the paragraph with the cursor is left out of the count of lines. */
  kwe_isWithoutLineNumbers(): boolean {
    return this.logicDocument?.GetCurrentParagraph(true)?.Get_CompiledPr2(false).ParaPr.SuppressLineNumbers === true;
  },
  kwe_setWithoutLineNumbers(isWithout: boolean): void {
    const { logicDocument: document } = this;
    document?.edit(historydescription_Document_FormatParagraph, () => {
      for (const paragraph of document.getFormattedParagraphs()) paragraph.SetSuppressLineNumbers(isWithout);
    });
  },

  /** How the pages of the section with the cursor look. */
  kwe_GetPageLook(): PageLook {
    const { logicDocument: document } = this;
    const section = this.getCurrentSection();
    if (!document || !section) return {};
    const { Display, OffsetFrom } = section.Borders;
    const sides = pageSides.map((side) => [side, borderOf(section.Borders[side], document)]);
    const paper = document.getPageColor();
    const Paper = paper && CreateKweColorCustom(paper.r, paper.g, paper.b);
    return { Paper, Display, OffsetFrom, ...Object.fromEntries(sides) };
  },
  /** Changes that of sections, chosen by `c_oKweSectionApplyType`. What is left open stays. */
  kwe_SetPageLook(type: number, look: PageLook): void {
    const { Paper, Display, OffsetFrom, Kind } = look;
    const { logicDocument: document } = this;
    const sides = pageSides.map((side) => [side, look[side] && borderFrom(look[side])]);
    document?.edit(historydescription_Document_SetPageBorders, () => {
      if (Paper !== undefined) document.setPageColor(Paper);
      document.SetPageBorders(type, { Display, OffsetFrom, Kind, ...Object.fromEntries(sides) });
    });
  },

  kwe_getAutoHyphenationSettings(): AutoHyphenationSettings | null {
    return this.logicDocument?.getAutoHyphenationSettings() ?? null;
  },
  kwe_setAutoHyphenationSettings(record: AutoHyphenationSettings): void {
    this.logicDocument?.setAutoHyphenationSettings(record);
  },
  kwe_setAutoHyphenation(isOn: boolean): void {
    this.logicDocument?.setAutoHyphenation(isOn);
  },

  change_PageOrient(isPortrait: boolean): void {
    this.changeSelectedSections((section) => {
      settleOrientation(section);
      section.SetOrientation(orientationOf(isPortrait), true);
    });
  },

  /** Takes the size of an upright page; a page that lies on its side stays so. */
  change_DocSize(width: number, height: number): void {
    const [wide, high] = [CorrectMMToTwips(width), CorrectMMToTwips(height)];
    this.changeSelectedSections((section) => {
      const [w, h] = settleOrientation(section) ? [wide, high] : [high, wide];
      if (Math.abs(section.GetPageWidth() - w) > sameSize || Math.abs(section.GetPageHeight() - h) > sameSize)
        section.SetPageSize(w, h);
    });
  },

  change_PageMargins(left: number, top: number, right: number, bottom: number): void {
    const stored = CorrectMMToTwips;
    this.changeSelectedSections((section) =>
      section.SetPageMargins(stored(left), stored(top), stored(right), stored(bottom)),
    );
  },

  /** Lays the selected paragraphs out in columns, or else all of the section. */
  change_Columns(count: number): void {
    this.changeSections(
      () => this.logicDocument?.partSelection() ?? [],
      (section) => {
        section.Set_Columns_EqualWidth(true);
        section.Set_Columns_Num(count);
      },
    );
  },
});
