/*
 * Checks how DocumentSections finds the section of an element, keeps its index in step with the
 * content, and visits headers and footers. Documents are written as strings in which a bar marks
 * an element that ends a section; the last section is that of the document itself. Where an index
 * is kept by hand, it is compared with one collected anew from the content.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { resetIds, setEvenAndOddHeaders } from '../../common/base/globals.ts';
import type { CDocumentSearch } from '../search/CDocumentSearch.ts';
import { SectPr } from './SectPr.ts';
import { headerFooter, TestDocument, TestElement } from './testing/document.ts';

beforeEach(() => resetIds());
// The setting is global and decides whether headers of even pages count as shown, so a test that
// leaves it on would change the next one.
afterEach(() => setEvenAndOddHeaders(false));

const indexes = (document: TestDocument): string =>
  document.elements.map((element) => document.SectionsInfo.GetIndexByElement(element)).join('');

test('an element belongs to the first section that ends at it or behind it', () => {
  // The marks stand on b and d, which makes three sections. For c the search compares with d first
  // and keeps the lower half, then with b, behind which c lies: section 1.
  const document = new TestDocument('a b| c d| e f');
  expect(indexes(document)).toBe('001122');
  expect(document.SectionsInfo.GetSectPrByElement(document.at('d'))).toBe(document.at('d').section);
  expect(document.SectionsInfo.GetSectPrByElement(null)).toBe(document.final);
  expect(document.SectionsInfo.GetFirstParagraph(1)).toBe(document.at('c'));
  expect(indexes(new TestDocument('a b'))).toBe('00');
});

test('text outside the flow has the section that its content tells, or the last one', () => {
  const document = new TestDocument('a| b');
  // This stands as the topmost content in place of the document, so the section comes from its
  // Get_SectPr and not from a search by position.
  const header = { elements: [] as TestElement[], Get_SectPr: () => document.at('a').section as SectPr | null };
  const inside = new TestElement('inside', document, header);
  header.elements.push(inside);
  const { SectionsInfo } = document;
  expect([SectionsInfo.GetIndexByElement(inside), SectionsInfo.GetSectPrByElement(inside)]).toEqual([
    0,
    document.at('a').section,
  ]);
  header.Get_SectPr = () => null;
  expect(SectionsInfo.GetSectPrByElement(inside)).toBe(document.final);
  expect(SectionsInfo.GetIndexByElement(new TestElement('detached', document))).toBe(-1);
});

/** The index as it would be, were it built anew. */
function rebuilt(document: TestDocument): unknown[] {
  // Reads the marks from the content itself, past the index, and ends with the final section as
  // Update does.
  return [...document.GetAllSectPrParagraphs().map((paragraph) => paragraph.Get_SectionPr()), document.final];
}
const indexed = (document: TestDocument): unknown[] => document.SectionsInfo.Elements.map(({ SectPr }) => SectPr);

test('the index follows added and removed elements and marks without a rebuild', () => {
  const document = new TestDocument('a b| c d');
  const { SectionsInfo } = document;
  // Builds the index before the content changes. Otherwise the first call below would build it
  // from the changed content, and the insertion would go untested.
  SectionsInfo.Update();
  const added = [new TestElement('x', document), new TestElement('y', document), new TestElement('z', document)];
  added[0]!.section = new SectPr(document);
  added[2]!.section = new SectPr(document);
  document.elements.splice(1, 0, ...added);
  SectionsInfo.UpdateOnAdd(added);
  // The second call finds the paragraphs already known by their ids and adds nothing.
  SectionsInfo.UpdateOnAdd(added);
  expect(indexed(document)).toEqual(rebuilt(document));

  const marked = document.at('c');
  marked.section = new SectPr(document);
  SectionsInfo.UpdateSection(marked, null, true);
  const old = marked.section;
  marked.section = new SectPr(document);
  // The section named as the old one is not the one on record, so the call is ignored and the
  // index keeps the previous section until the right one is named.
  SectionsInfo.UpdateSection(marked, document.final, true);
  expect(indexed(document)).toContain(old);
  SectionsInfo.UpdateSection(marked, old, true);
  expect(indexed(document)).toEqual(rebuilt(document));

  // Must come before the splice: a paragraph without a position is skipped, and its section would
  // stay in the index.
  SectionsInfo.UpdateOnRemove(added, true);
  document.elements.splice(1, 3);
  expect(indexed(document)).toEqual(rebuilt(document));
  // One entry stands for the single build at the start; another rebuild would have asked again for
  // a recalculation of everything.
  expect(document.log).toEqual(['all']);
});

test.each([
  [true, 'Footer_Even', 'passes on'],
  [false, 'Footer_Even', 'is lost'],
  [true, 'Header_Even', 'gives way'],
] as const)('the header of a removed section (carry over %s, next has a %s) %s', (isCarryOver, place, outcome) => {
  // The removed section has a header for even pages. The next one takes it only if carrying over
  // is on and its own slot is free: a footer in the even slot does not block it, a header there
  // does.
  const document = new TestDocument('a| b');
  const [header, own] = [headerFooter('header'), headerFooter('own')];
  const section = document.at('a').section!;
  section.Set_Header_Even(header);
  document.final[`Set_${place}`](own);
  document.SectionsInfo.Update();
  // The mark goes first, since UpdateSection reads the present one from the paragraph and takes
  // its absence as a removal.
  document.at('a').section = null;
  document.SectionsInfo.UpdateSection(document.at('a'), section, isCarryOver);
  expect(document.final.GetAllHdrFtrs()).toEqual(outcome === 'passes on' ? [header, own] : [own]);
  expect(document.SectionsInfo.GetSectionsCount()).toBe(1);
});

test('search, spelling and forms go through the shown headers, other visits through all', () => {
  const document = new TestDocument('a| b');
  const log: string[] = [];
  const [first, last] = [document.at('a').section!, document.final];
  const shared = headerFooter('shared', log);
  first.Set_Header_First(headerFooter('first', log));
  first.Set_Header_Even(headerFooter('even', log));
  first.Set_Header_Default(shared);
  last.Set_Header_Default(shared);
  last.Set_Footer_First(headerFooter('title', log, 1, true));
  last.Set_TitlePage(true);
  const { SectionsInfo } = document;
  const heard = (action: () => unknown): string => {
    log.length = 0;
    action();
    return log.join(' ');
  };
  // Neither the first nor the even header of section 0 is shown, as it has no title page and the
  // global setting is off. The shared header comes twice, once for each section.
  expect(heard(() => SectionsInfo.Search({} as CDocumentSearch))).toBe('shared:1 shared:1 title:2');
  // The search starts inside the first place where the shared header stands, then meets it again
  // as an ordinary one. Backward without a current one, it starts at the last, finds a form and
  // stops.
  expect(heard(() => SectionsInfo.FindNextFillingForm(true, shared))).toBe('shared! shared title');
  expect(heard(() => SectionsInfo.FindNextFillingForm(false))).toBe('title');
  expect(heard(() => SectionsInfo.forEachHdrFtr((one) => log.push(one.Get_Id())))).toBe(
    'first shared even shared title',
  );
  setEvenAndOddHeaders(true);
  expect(heard(() => SectionsInfo.RestartSpellCheck())).toBe('even shared shared title');
  expect(SectionsInfo.Find_ByHdrFtr(last.FooterFirst)).toBe(1);
});
