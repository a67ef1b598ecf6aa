/*
 * Gives pasted text the page size, orientation, columns and margins that the style sheet names for
 * its sections. When a section ends, its last paragraph takes these properties, and they are kept
 * by name in oMsoSections. From the highest number among those names the section behind the last
 * break is derived. Both ways use msoBreakType, which the break before has left behind.
 */
import { c_oKwePageOrientation, c_oKweSectionBreakType } from '../../../common/base/codes/binary/documentProperties.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { SectPr } from '../../../word/sections/SectPr.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import { valueToMm } from './cssValues.ts';

const sectionName = 'WordSection';

/** The four lengths of a shorthand, from the top on to the left. */
function fourLengths(value: string): (number | undefined)[] {
  // One to four lengths, as in CSS: of "2cm 3cm" the bottom takes over the top's 2cm and the left
  // the right's 3cm.
  const given = value.trim().split(/\s+/).map(valueToMm);
  const [top, right = top, bottom = top, left = right] = given;
  return [top, right, bottom, left];
}

/** Sections of office programs: a break between two blocks, and rules of the style sheet for their pages. */
export const htmlSections = methodsOf<PasteProcessor>()({
  /** The text so far is a section: its last paragraph says how its pages look. */
  endMsoSection(node: HTMLElement): void {
    this.endParagraph();
    const name = this.curMsoSection;
    if (!name || this.isPresentation || this.owner !== this.oDocument) return;
    const last = this.aContent.at(-1);
    let paragraph = last?.IsParagraph() ? (last as Paragraph) : null;
    // A table at the end cannot take the section, and a paragraph that has one must keep it: an
    // empty paragraph is added instead.
    if (!paragraph || paragraph.SectPr) {
      paragraph = this.owner.createParagraph();
      this.aContent.push(paragraph);
      this.addedCount++;
    }
    paragraph.SectPr = this.getMsoSectionPr('@page', name);
    this.oMsoSections[name] = paragraph.SectPr;
    // Set only after the properties were built, because this break says how the next section
    // begins, not the one that ends here.
    this.msoBreakType = /page-break-before:\s*always/i.test(node.getAttribute('style') ?? '')
      ? c_oKweSectionBreakType.NextPage
      : c_oKweSectionBreakType.Continuous;
  },

  getMsoSectionPr(prefix: string, name: string): SectPr {
    const section = new SectPr(this.oLogicDocument);
    section.Set_Type(this.msoBreakType);
    const rule = this.msoStyles?.find(`${prefix} ${name}`);
    // Without a rule for the name, the section has its break type and otherwise what SectPr starts
    // with.
    if (!rule) return section;
    const { size, margin, 'mso-columns': columns } = rule;
    const [width, height] = size?.trim().split(/\s+/).map(valueToMm) ?? [];
    if (width && height) {
      section.SetPageSize(width, height);
      section.SetOrientation(
        width > height ? c_oKwePageOrientation.PageLandscape : c_oKwePageOrientation.PagePortrait,
        false,
      );
    }
    // "2 even 36pt" gives a count of 2 and a space of 36pt; the word between is passed over.
    const [count, , space] = columns?.trim().split(/\s+/) ?? [];
    if (Number(count) > 0) section.Set_Columns_Num(Number(count));
    const between = valueToMm(space);
    if (between !== undefined) section.Set_Columns_Space(between);
    if (margin) {
      const [top, right, bottom, left] = fourLengths(margin);
      section.SetPageMargins(left, top, right, bottom);
    }
    return section;
  },

  /** The section behind the last break. */
  getLastSectionPr(): SectPr | null {
    // With WordSection1 and WordSection2 kept, the answer is for WordSection3; without a number
    // above 0 it is null.
    const numbers = Object.keys(this.oMsoSections).map((name) => Number.parseInt(name.split(sectionName)[1] ?? '', 10));
    const last = Math.max(0, ...numbers.filter((number) => number > 0));
    return last ? this.getMsoSectionPr('@page', `${sectionName}${last + 1}`) : null;
  },
});
