/*
 * Compares the headers and footers of paired sections and marks where they differ. The constructor
 * goes through the six slots of each pair, finds what the other section shows, makes a header
 * where the own document needs one, and keeps a comparison for it. All of this comes before
 * forEachPair and markDifferences are called, so a header is copied before its differences are
 * marked here.
 */
import { hdrftr_Footer, hdrftr_Header } from '../../common/base/codes/binary/documentProperties.ts';
import { EvenAndOddHeaders } from '../../common/base/globals.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { CHeaderFooter } from '../headers-footers/CHeaderFooter.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { SectPr } from '../sections/SectPr.ts';
import { DocumentComparison } from './DocumentComparison.ts';
import { type ReadingRules, treeOf } from './documentTree.ts';
import type { Marking } from './markText.ts';

const slots = ['HeaderDefault', 'HeaderFirst', 'HeaderEven', 'FooterDefault', 'FooterFirst', 'FooterEven'] as const;
type Slot = (typeof slots)[number];

/** A section without a header shows that of the section before. */
function shownIn(sections: readonly SectPr[], section: SectPr, slot: Slot): CHeaderFooter | null {
  const known = sections.slice(0, sections.indexOf(section) + 1);
  return (known.findLast((one) => one[slot])?.[slot] ?? null) as CHeaderFooter | null;
}

/** As versions are compared: the numbers of pages are no difference. */
const textOf = (shown: CHeaderFooter | null, rules: ReadingRules): string =>
  treeOf((shown?.Content.Content ?? []) as BlockElement[], rules).text;

/** The headers and footers of two documents, by the sections that are versions of each other. */
export class HeadersComparison {
  private readonly comparisons: DocumentComparison[] = [];

  constructor(
    private readonly document: CDocument,
    pairs: readonly (readonly [SectPr, SectPr])[],
    others: readonly SectPr[],
    private readonly rules: ReadingRules,
  ) {
    const known = new Set<CHeaderFooter>();
    for (const [own, other] of pairs)
      for (const slot of slots) {
        // Where neither section has one of its own there is nothing to do: both go on showing that
        // of a section before.
        if (!own[slot] && !other[slot]) continue;
        const version = shownIn(others, other, slot);
        const shown = (own[slot] as CHeaderFooter | null) ?? this.makeFor(own, slot, other, version);
        // A header that several pairs lead to is compared once; a second comparison would mark it
        // twice.
        if (!shown || known.has(shown)) continue;
        known.add(shown);
        // Where the other section shows nothing, the own header is compared with an empty list.
        const blocks = (version?.Content.Content ?? []) as BlockElement[];
        this.comparisons.push(new DocumentComparison(shown.Content, blocks, rules));
      }
  }

  /** What the other section shows needs a place here: it begins as what this section has shown till now. */
  private makeFor(own: SectPr, slot: Slot, other: SectPr, version: CHeaderFooter | null): CHeaderFooter | null {
    const { document, rules } = this;
    const [isFirst, isEven] = [slot.endsWith('First'), slot.endsWith('Even')];
    // The other section has such a header but doesn't show it: first pages need its TitlePage,
    // even pages the setting for the whole document.
    if ((isFirst && !other.TitlePage) || (isEven && !EvenAndOddHeaders)) return null;
    const sections = document.SectionsInfo;
    const all = Array.from({ length: sections.GetSectionsCount() }, (_, index) => sections.GetSectPrByIndex(index)!);
    const before = shownIn(all, own, slot);
    // What is shown here already reads the same, so the section can go on without a header of its
    // own.
    if (textOf(before, rules) === textOf(version, rules)) return null;
    const made = document.createHdrFtr(own, slot.startsWith('Header') ? hdrftr_Header : hdrftr_Footer, isFirst, isEven);
    const copyOf = (block: BlockElement): BlockElement => block.Copy(made.Content, { CopyReviewPr: true });
    // With nothing shown before, the new header stays as it was created.
    if (before) made.Content.AddContent((before.Content.Content as BlockElement[]).map(copyOf));
    return made;
  }

  forEachPair(callback: (own: Paragraph, other: Paragraph) => void): void {
    for (const comparison of this.comparisons) comparison.forEachPair(callback);
  }
  markDifferences(marking: Marking): void {
    for (const comparison of this.comparisons) comparison.markDifferences(marking);
  }
}
