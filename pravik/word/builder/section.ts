/*
 * Lets scripts read and change the sections of a document: break type, columns, page size,
 * margins, headers and footers. Each method pairs argument readers with a body that works on the
 * wrapped `SectPr`, and `addWrapperMethods` hangs the set on `ApiSection` when the module loads.
 * Nothing is cached here: sections are read anew from the logic document whenever a neighbour is
 * asked for. Page sizes and margins come back from the section in millimetres and leave for the
 * script in twips.
 */
import {
  c_oKwePageOrientation,
  c_oKweSectionBreakType,
  hdrftr_Footer,
  hdrftr_Header,
} from '../../common/base/codes/binary/documentProperties.ts';
import { MMToTwips, TwipsToMM } from '../../common/base/units.ts';
import { argument, flag, list, oneOf, whole } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import type { CHeaderFooter } from '../headers-footers/CHeaderFooter.ts';
import { continuedNumbering } from '../sections/pageRecords.ts';
import { SectionColumn } from '../sections/SectionColumns.ts';
import type { SectPr } from '../sections/SectPr.ts';
import { ApiDocumentContent, ApiSection, private_GetLogicDocument } from './frame.ts';
import { twips } from './values.ts';

export const sectionBreaks = {
  oddPage: c_oKweSectionBreakType.OddPage,
  evenPage: c_oKweSectionBreakType.EvenPage,
  continuous: c_oKweSectionBreakType.Continuous,
  nextColumn: c_oKweSectionBreakType.Column,
  nextPage: c_oKweSectionBreakType.NextPage,
} as const;

/**
 * The pair is spread as the last arguments of `GetHdrFtr` and `createHdrFtr`, so its order must
 * stay first, then even. The default slot is neither of the two.
 */
type Slot = readonly [isFirst: boolean, isEven: boolean];
const slots: Readonly<Record<string, Slot>> = { title: [true, false], even: [false, true], default: [false, false] };

/** A section that begins behind another one goes on with its headers and its numbers. */
export function continueSection(section: SectPr, kind: number): void {
  section.Set_Type(kind);
  section.SetPageNumStart(continuedNumbering);
  // A section without headers of its own shows those of the section before it, so removing them is
  // what makes the headers go on.
  section.RemoveAllHdrFtr();
}

/** All sections in their order. */
export function allSections(): ApiSection[] {
  const { SectionsInfo: sections } = private_GetLogicDocument();
  return Array.from(
    { length: sections.GetSectionsCount() },
    (_, index) => new ApiSection(sections.GetSectPrByIndex(index)!),
  );
}

/**
 * Wrappers are made anew on every call, so sections are compared by `Id`; comparing the wrappers
 * themselves would find nothing.
 */
function neighbour({ Section }: ApiSection, step: number): ApiSection | null {
  const sections = allSections();
  const index = sections.findIndex((one) => one.Section.Id === Section.Id);
  // Without the check for a negative index, a section that is not in the list would get the first
  // one as its next, since -1 + 1 is 0. Behind the last and before the first the lookup gives
  // undefined, which becomes null.
  return index < 0 ? null : (sections[index + step] ?? null);
}

const section = methodFor<ApiSection>();
/**
 * Only a real `true` asks for creation; 1 or "true" reads as false.
 */
const isMade = argument('boolean', (value) => value === true, false);

/** The text of a header or a footer; null where there is none and none is asked for. */
export function headerOf(
  { Section }: ApiSection,
  type: number,
  slot: Slot,
  isCreated: boolean,
): ApiDocumentContent | null {
  const found = Section.GetHdrFtr(type === hdrftr_Header, ...slot) as CHeaderFooter | null;
  // What the section already has wins over `isCreated`, so asking with true does not replace an
  // existing header.
  const made = found ?? (isCreated ? private_GetLogicDocument().createHdrFtr(Section, type, ...slot) : null);
  return made && new ApiDocumentContent(made.Content);
}

const header = (type: number) =>
  section([oneOf<Slot>(slots), isMade], (own, slot, isCreated) => headerOf(own, type, slot, isCreated));

/** Lengths that a section has one of each. */
const margins = ['Left', 'Top', 'Right', 'Bottom'] as const;

addWrapperMethods('ApiSection', ApiSection, 'section', {
  SetType: section(
    [oneOf<number>(sectionBreaks)],
    ({ Section }, type) => {
      Section.Set_Type(type);
      return true;
    },
    { refused: false },
  ),
  SetEqualColumns: section(
    [whole(1, 45), twips],
    ({ Section }, count, space) => {
      Section.Set_Columns_EqualWidth(true);
      Section.Set_Columns_Num(count);
      Section.Set_Columns_Space(space);
      return true;
    },
    { refused: false },
  ),
  SetNotEqualColumns: section(
    [list(), list()],
    ({ Section }, widths, spaces) => {
      // Spaces lie between columns, so there is one fewer than widths: three columns need two. A
      // single column is refused.
      const isFitting = widths.length > 1 && spaces.length === widths.length - 1;
      const all = [...widths, ...spaces];
      // All items are checked before the first setter runs, so a refused call leaves the section
      // as it was. Zero passes; negative, infinite and non-numeric lengths do not.
      if (!isFitting || !all.every((one) => typeof one === 'number' && Number.isFinite(one) && one >= 0)) return false;
      // The last column has no space behind it, and the missing item counts as 0. Widths 1440 and
      // 2880 with one space of 720 give columns of 25.4 mm with 12.7 behind it, and 50.8 mm with
      // 0.
      const inMM = (value: unknown): number => TwipsToMM((value as number | undefined) ?? 0);
      Section.Set_Columns_EqualWidth(false);
      Section.Set_Columns_Cols(widths.map((width, index) => SectionColumn.of(inMM(width), inMM(spaces[index]))));
      Section.Set_Columns_Num(widths.length);
      return true;
    },
    { refused: false },
  ),
  SetPageSize: section(
    [twips, twips, flag(false)],
    ({ Section }, width, height, isPortrait) => {
      // Written as a negation so that NaN is refused too.
      if (!(width > 0 && height > 0)) return false;
      Section.SetPageSize(width, height);
      const { PageLandscape, PagePortrait } = c_oKwePageOrientation;
      // A square page counts as portrait. 15840 by 12240 becomes landscape unless `isPortrait` is
      // set, which changes the orientation only and leaves the given width and height alone.
      Section.SetOrientation(isPortrait || height >= width ? PagePortrait : PageLandscape, false);
      return true;
    },
    { refused: false },
  ),
  GetPageWidth: section([], ({ Section }) => MMToTwips(Section.GetPageWidth())),
  GetPageHeight: section([], ({ Section }) => MMToTwips(Section.GetPageHeight())),
  SetPageMargins: section(
    [twips, twips, twips, twips],
    ({ Section }, left, top, right, bottom) => {
      Section.SetPageMargins(left, top, right, bottom);
      return true;
    },
    { refused: false },
  ),
  GetPageMargins: section([], ({ Section }) =>
    Object.fromEntries(margins.map((side) => [side, MMToTwips(Section[`GetPageMargin${side}`]())])),
  ),
  SetHeaderDistance: section([twips], ({ Section }, distance) => {
    Section.SetPageMarginHeader(distance);
    return true;
  }),
  SetFooterDistance: section([twips], ({ Section }, distance) => {
    Section.SetPageMarginFooter(distance);
    return true;
  }),
  SetTitlePage: section([flag()], ({ Section }, isDifferent) => {
    Section.Set_TitlePage(isDifferent);
    return true;
  }),
  GetHeader: header(hdrftr_Header),
  GetFooter: header(hdrftr_Footer),
  GetNext: section([], (own) => neighbour(own, 1)),
  GetPrevious: section([], (own) => neighbour(own, -1)),
});
