/*
 * Lays out small documents with footnotes and endnotes and compares where notes and text end up.
 * Some documents are built in memory with `doc` and `p`, with notes hung on their paragraphs by
 * `refer`; others are WordprocessingML strings that `openDocument` reads together with their
 * notes. The outcome is condensed into short strings: `layoutOf` gives the lines in each column,
 * `notesOf` and `endnotesOf` give number, line count and place of the notes. These reflect the
 * last layout, so a document that was changed has to be laid out again before they are read.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, section, p as written } from '../../../tests/openedDocument.ts';
import { table } from '../../../tests/tables.ts';
import { doc, layoutOf, p } from '../../../tests/wordDocument.ts';
import {
  c_oKweEndnotePos,
  c_oKweFootnotePos,
  c_oKweSectionBreakType,
  hdrftr_Footer,
  section_footnote_RestartEachPage,
  section_footnote_RestartEachSect,
} from '../../common/base/codes/binary/documentProperties.ts';
import { break_Page } from '../../common/base/codes/paraItems.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { RendererType } from '../../common/graphics/constants.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CHeaderFooter } from '../headers-footers/CHeaderFooter.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import { CRunPagesCount } from '../run/elements/CRunPageNum.ts';
import { CRunEndnoteReference, CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { SectPr } from '../sections/SectPr.ts';
import type { CFootEndnote } from './CFootEndnote.ts';

// Line counts and millimetres in the expectations depend on the widths and heights of glyphs, so
// the fonts have to be there before the first layout.
beforeAll(useFontPack);

/** Five lines of text in a page of 60 millimetres. */
const five = 'The quick brown fox jumps over the lazy dog. '.repeat(4);

/** Adds notes of these texts behind the paragraph's own; in front of a text, `*` gives the reference a mark of its own. */
function refer(paragraph: Paragraph, texts: readonly string[], isEndnote = false): void {
  // Notes are created by the document's own collections, so the paragraph must already belong to a
  // document when it gets here.
  const document = paragraph.LogicDocument as CDocument;
  const run = paragraph.createRun();
  for (const text of texts) {
    const note = isEndnote ? document.Endnotes.CreateEndnote() : document.Footnotes.CreateFootnote();
    const content = note.GetFirstParagraph()!;
    const own = content.createRun();
    own.AddText(text.replace('*', ''));
    // The text goes in front of whatever the new note's paragraph holds. The test of page breaks
    // relies on this when it takes `Content[0]` for the run with the letters.
    content.AddToContent(0, own);
    const Reference = isEndnote ? CRunEndnoteReference : CRunFootnoteReference;
    // References are appended to one run, so the notes follow each other in the order of `texts`.
    // A reference with a mark of its own does not advance the count: `a`, `*own`, `b` counted from
    // 3 give 3, 3, 4.
    run.AddToContent(run.Content.length, new Reference(note, text.startsWith('*') ? '*' : undefined));
  }
  // The last place in the paragraph's content is that of its end, so the run is put in front of
  // it.
  paragraph.AddToContent(paragraph.Content.length - 1, run);
}

/**
 * Returns a function, because the note can be made only once `p` has a paragraph to pass to it;
 * calling `foot('a')` alone creates nothing.
 */
const foot =
  (...texts: string[]) =>
  (paragraph: Paragraph): void =>
    refer(paragraph, texts);
const end =
  (...texts: string[]) =>
  (paragraph: Paragraph): void =>
    refer(paragraph, texts, true);

const lineCount = (note: CFootEndnote, part: number): number => {
  const { StartLine, EndLine } = note.GetFirstParagraph()!.Pages[part]!;
  return EndLine - StartLine + 1;
};

/** For each page its notes: their numbers, how many lines, and where they begin and end. */
function notesOf(document: CDocument): string[] {
  // A page without notes yields an empty string rather than being left out, so the index in the
  // result is the page number.
  return document.Pages.map((_, page) =>
    (document.Footnotes.Pages[page]?.Columns ?? [])
      .flatMap(({ Elements }, column) =>
        Elements.map((note) => {
          // A note counts its pieces from zero, independently of the document's pages. One that
          // begins on page 0 and goes on to page 1 has piece 0 there and piece 1 here, and bounds
          // and lines must be asked for by piece.
          const part = note.GetElementPageIndex(page, column);
          const { Top, Bottom } = note.Get_PageBounds(part);
          // `1:6@16-40` reads as note 1 with six lines, from 16 to 40 millimetres down the page.
          // Rounding keeps fractions of a millimetre out of the comparison.
          return `${note.GetNumber()}:${lineCount(note, part)}@${Top.toFixed(0)}-${Bottom.toFixed(0)}`;
        }),
      )
      .join(' '),
  );
}

const layOut = (document: CDocument): string[] => {
  document.RecalculateAllAtOnce(true);
  return layoutOf(document);
};

test('footnotes stand at the bottom of the page with their references, and the text leaves them room', () => {
  const document = doc([60, 40], p('one', foot('first', 'second')), p(five), p('three', foot('third')));
  expect(layOut(document)).toEqual(['0.0 0:0-0 1:0-4', '1.0 2:0-0']);
  // A line of a note takes 4 millimetres here. Two notes fill 32 to 40 at the foot of the first
  // page; the third has the next page to itself and stands at 36 to 40.
  expect(notesOf(document)).toEqual(['1:1@32-36 2:1@36-40', '3:1@36-40']);
});

test('the line above the notes keeps to the style of all text, also to a changed one', () => {
  const note = (id: number, what: string): string =>
    `<w:footnote w:type="${what}" w:id="${id}"><w:p><w:r><w:${what}/></w:r></w:p></w:footnote>`;
  const document = openDocument(`<w:p><w:r><w:footnoteReference w:id="1"/></w:r></w:p>`, '', section(), {
    styles: '<w:style w:type="paragraph" w:default="1" w:styleId="a"><w:name w:val="Normal"/></w:style>',
    footnotes: `${note(0, 'separator')}<w:footnote w:id="1">${written('a')}</w:footnote>`,
  });
  // Taken before the style changes. The document has been laid out by opening it, so its notes
  // already have places.
  const before = notesOf(document);
  const { Styles } = document;
  Styles!.Get(Styles!.GetDefaultParagraph()!)!.Set_ParaPr({ Spacing: { After: 8 } });
  layOut(document);
  // The space after paragraphs in the default style makes the whole area of notes taller, yet the
  // note itself must keep its number, lines and place.
  expect(document.Footnotes.Pages[0]!.Columns[0]!.Height).toBeGreaterThan(15);
  expect(notesOf(document)).toEqual(before);
});

test('a note without room goes on on the next page, behind the end of the text as well', () => {
  const document = doc([60, 40], p('one'), p('two', foot(five.repeat(2))), p(five), p('three'));
  expect(layOut(document)).toEqual(['0.0 0:0-0 1:0-0', '1.0 2:0-2', '2.0 2:3-4 3:0-0']);
  // The note has ten lines: six fit below the two lines of text, from 16 to 40, and four go on at
  // the foot of the next page. The third page has text but no notes.
  expect(notesOf(document)).toEqual(['1:6@16-40', '1:4@24-40', '']);
  const last = doc([60, 40], p('one', foot(five.repeat(5))));
  // With the text at its end after one line, pages 1 and 2 exist only to hold the rest of the
  // note, so their columns list no paragraph. The note takes 7, 8 and 8 lines.
  expect(layOut(last)).toEqual(['0.0 0:0-0', '1.0 ', '2.0 ']);
  expect(notesOf(last)).toEqual(['1:7@12-40', '1:8@8-40', '1:8@8-40']);
});

test('a long note leaves room for the lines that its paragraph does not part', () => {
  const noted = (paragraph: Paragraph): void => {
    refer(paragraph, [five.repeat(2)]);
    paragraph.MoveCursorToEndPos();
    const run = paragraph.createRun();
    // Text behind the reference makes the paragraph five lines long, with the reference in the
    // first. Without it there would be no second line to keep with the first one.
    run.AddText(five);
    paragraph.AddToContent(paragraph.Content.length - 1, run);
  };
  const document = doc([60, 40], p(five), p('one', noted));
  expect(layOut(document)).toEqual(['0.0 0:0-4 1:0-1', '1.0 1:2-4', '2.0 ']);
});

test('a line whose notes cannot begin below it moves on with them', () => {
  const document = doc([60, 30], p(five), p('last', foot('note')));
  // Five lines of text nearly fill a page of 30 millimetres. The last line moves on because its
  // note would find no room below it, and the first page ends up without notes.
  expect(layOut(document)).toEqual(['0.0 0:0-4', '1.0 1:0-0']);
  expect(notesOf(document)).toEqual(['', '1:1@26-30']);
  // Lines that are kept together take the notes along that they had brought here.
  const kept = doc(
    [60, 30],
    p('one', foot('a')),
    p('two', (paragraph) => {
      // The paragraph's first line would bring note `b` to the first page before the later lines
      // turn out not to fit. As the lines must stay together, the paragraph moves as a whole.
      paragraph.Pr.KeepLines = true;
      refer(paragraph, ['b']);
      const run = paragraph.createRun();
      run.AddText(five);
      paragraph.AddToContent(paragraph.Content.length - 1, run);
    }),
  );
  expect(layOut(kept)).toEqual(['0.0 0:0-0', '1.0 1:0-4']);
  // Note `a` stands at the very foot of the first page, 26 to 30, which shows that no room is
  // still held for `b` there.
  expect(notesOf(kept)).toEqual(['1:1@26-30', '2:1@26-30']);
});

test('a page break in a note only ends its line', () => {
  const document = doc([60, 40], p('one', foot('first')));
  const [note] = document.GetFootnotesList();
  const run = note!.GetFirstParagraph()!.Content[0] as ParaRun;
  // The first break falls behind two letters, parting `fi` from `rst`; the second stands at the
  // very end.
  run.AddToContent(2, new CRunBreak(break_Page));
  run.AddToContent(run.Content.length, new CRunBreak(break_Page));
  expect(layOut(document)).toEqual(['0.0 0:0-0']);
  // Two lines, not three: the break at the end opens no further line, and neither break sends a
  // part of the note to another page.
  expect(notesOf(document)).toEqual(['1:2@32-40']);
});

test('numbers run on, or begin again on each page or in each section', () => {
  const make = (restart: number): CDocument => {
    const document = doc(
      [60, 60],
      p('one', foot('a', '*own', 'b')),
      p('two', foot('c')),
      p('three', (paragraph) => {
        paragraph.Pr.PageBreakBefore = true;
        refer(paragraph, ['d']);
      }),
    );
    // The first section ends with the first paragraph. It is a copy, so both sections share the
    // page size, and the second is made continuous to begin on the same page; otherwise restarting
    // by page and by section could not be told apart.
    const first = new SectPr(document);
    first.Copy(document.SectPr);
    document.GetAllParagraphs()[0]!.Set_SectionPr(first);
    document.SectPr.Set_Type(c_oKweSectionBreakType.Continuous);
    // Each section carries its own numbering settings, so both get them.
    for (const sectPr of [first, document.SectPr]) {
      sectPr.SetFootnoteNumStart(3);
      sectPr.SetFootnoteNumRestart(restart);
    }
    return document;
  };
  const numbers = (restart: number): number[] => {
    const document = make(restart);
    // Laid out once more, nothing counts twice.
    layOut(document);
    layOut(document);
    return document.GetFootnotesList().map((note) => note.GetNumber());
  };
  // The notes are `a`, `*own`, `b`, `c`, `d`. `*own` repeats the number before it. By section, `c`
  // begins again at 3, as it is the first note of the second section; by page, `c` runs on as 5
  // and `d`, behind the page break, begins again. A start of 3 in the second section has no effect
  // while numbers run on.
  expect(numbers(0)).toEqual([3, 3, 4, 5, 6]);
  expect(numbers(section_footnote_RestartEachSect)).toEqual([3, 3, 4, 3, 4]);
  expect(numbers(section_footnote_RestartEachPage)).toEqual([3, 3, 4, 5, 3]);
});

test('footnotes below the text, and in columns', () => {
  const document = doc([130, 60], p('one', foot('a')), p(five.repeat(4), foot('b')));
  document.SectPr.SetFootnotePos(c_oKweFootnotePos.BeneathText);
  expect(layOut(document)).toEqual(['0.0 0:0-0 1:0-8']);
  // Below the text, the notes end at 53 and leave the rest of the 60 millimetres empty; at the
  // bottom of the page they would end at 60.
  expect(notesOf(document)).toEqual(['1:1@45-49 2:1@49-53']);
  document.SectPr.Set_Columns_Num(2);
  document.SectPr.Set_Columns_Space(10);
  document.SectPr.Set_Columns_EqualWidth(true);
  document.SectPr.SetFootnotePos(c_oKweFootnotePos.PageBottom);
  expect(layOut(document)).toEqual(['0.0 0:0-0 1:0-10', '0.1 1:11-18']);
  expect(notesOf(document)).toEqual(['1:1@56-60 2:1@56-60']);
  const [left, right] = document.Footnotes.Pages[0]!.Columns;
  // Equal columns of a 130 wide page with a gap of 10 are (130 - 10) / 2 = 60 wide: 0 to 60 and 70
  // to 130.
  expect([left!.XLimit, right!.X, right!.XLimit]).toEqual([60, 70, 130]);
  // The point lies in the gap between the columns, just left of its middle at 65, and still counts
  // as a hit.
  expect(document.Footnotes.CheckHitInFootnote(64.9, 59, 0)).toBe(true);
});

/** Endnotes by page: their numbers, lines and places. */
const endnotesOf = (document: CDocument): string[] =>
  document.Pages.map((_, page) =>
    (document.Endnotes.Pages[page]?.Sections ?? [])
      .flatMap((index) =>
        document.Endnotes.Sections[index]!.Pages[page]!.Columns.flatMap(({ Elements }, column) =>
          Elements.map((note) => {
            // Endnotes are kept by section. The page lists the indexes of its sections, and within
            // a section the pages are again looked up by the document's page number.
            const part = note.GetElementPageIndex(page, column);
            const { Top, Bottom } = note.Get_PageBounds(part);
            return `${note.GetNumber()}:${lineCount(note, part)}@${Top.toFixed(0)}-${Bottom.toFixed(0)}`;
          }),
        ),
      )
      .join(' '),
  );

test('endnotes follow the text of the document, or of their section', () => {
  const make = (position: number): CDocument => {
    const document = doc([60, 40], p('one', end('a')), p('two', end('*own', five.repeat(2))), p('three', end('c')));
    const first = new SectPr(document);
    first.Copy(document.SectPr);
    // The first section ends with the second paragraph, so it owns `a`, `*own` and the long note,
    // and the last section owns `c`.
    document.GetAllParagraphs()[1]!.Set_SectionPr(first);
    document.SectPr.Set_Type(c_oKweSectionBreakType.Continuous);
    document.Endnotes.SetEndnotePrPos(position);
    return document;
  };
  const atEnd = make(c_oKweEndnotePos.DocEnd);
  expect(layOut(atEnd)).toEqual(['0.0 0:0-0 1:0-0', '0.0 2:0-0', '1.0 ']);
  // The notes begin at 16, behind three lines of text. The long one is parted into 3 and 7 lines,
  // and `c` follows it on the next page.
  expect(endnotesOf(atEnd)).toEqual(['1:1@16-20 1:1@20-24 2:3@24-37', '2:7@4-32 3:1@32-37']);
  const inSections = make(c_oKweEndnotePos.SectEnd);
  expect(layOut(inSections)).toEqual(['0.0 0:0-0 1:0-0', '1.0 ', '1.0 2:0-0', '2.0 ']);
  // Here they begin at 12, as only the two lines of the first section stand above them. The long
  // note is parted into 4 and 6 lines, the text of the second section comes behind it, and `c` is
  // left to a third page.
  expect(endnotesOf(inSections)).toEqual(['1:1@12-16 1:1@16-20 2:4@20-37', '2:6@4-28', '3:1@4-8']);
});

test('endnotes that move to the new end of the document leave nothing behind', () => {
  const document = doc([60, 40], p('one', end('a')), p('two'));
  const linesOn = (page: number): number => {
    let lines = 0;
    class Lines extends CGraphicsBase {
      /**
       * Counts horizontal lines instead of drawing them. The document has no borders or tables, so
       * what is counted is the line above the endnotes.
       */
      override drawHorLine(): void {
        lines++;
      }
    }
    document.DrawPage(page, new Lines(RendererType.PDF, true));
    return lines;
  };
  document.RecalculateAllAtOnce(true);
  expect(linesOn(0)).toBe(1);
  const first = new SectPr(document);
  first.Copy(document.SectPr);
  // Unlike in the tests above, the last section is not made continuous, so it begins on a new page
  // and takes the end of the document there.
  document.GetAllParagraphs()[0]!.Set_SectionPr(first);
  document.RecalculateAllAtOnce(true);
  // The note and its line are now on the second page; a line still drawn on the first would be a
  // remnant of the earlier layout.
  expect([linesOn(0), linesOn(1)]).toEqual([0, 1]);
});

test('a point leads to the note whose reference is nearest in its line', () => {
  const document = doc([60, 60], p('one', foot('a')), p(five, end('b')));
  document.RecalculateAllAtOnce(true);
  const noteAt = (index: number, line: number, x: number): string | undefined => {
    const paragraph = document.GetAllParagraphs()[index]!;
    // Line positions are relative to the paragraph's place on the page, so its `Y` is added; one
    // millimetre less puts the point inside the line.
    const { Y } = paragraph.Pages[0]!;
    return paragraph
      .CheckFootnote(x, Y + paragraph.Lines[line]!.Y - 1, 0)
      ?.GetText()
      .trim();
  };
  const { X, W } = document
    .GetAllParagraphs()[0]!
    .private_GetFootnoteRefsInLine(0)[0]!
    .GetFootnote()!
    .GetPositionInfo();
  // Half of this width is used as an offset below, so the reference must have a real extent for
  // that point to mean anything.
  expect(W).toBeGreaterThan(0.5);
  // A point left of the reference still finds `a`, the nearest in the line. The second paragraph
  // has its reference at the end of its text, so its first line yields nothing.
  expect([noteAt(0, 0, X + W / 2), noteAt(0, 0, X - 1), noteAt(1, 0, X)]).toEqual(['a', 'a', undefined]);
});

/** A section that goes on with the page, in columns. */
const columns = (count: number): string =>
  section('<w:type w:val="continuous"/>').replace('</w:sectPr>', `<w:cols w:num="${count}" w:space="200"/></w:sectPr>`);
const noted = (id: number, text = 'a'): string =>
  written(text).replace('</w:p>', `<w:r><w:footnoteReference w:id="${id}"/></w:r></w:p>`);

test('notes stand below the columns of their text, where another section begins the page', () => {
  // The properties in `columns(1)` close the section of the title; what follows belongs to the
  // last section, with two columns. The twenty paragraphs between the references push the second
  // into the right column.
  const body = written('title') + written('', columns(1)) + noted(1) + written('x').repeat(20) + noted(2);
  const footnotes = [1, 2].map((id) => `<w:footnote w:id="${id}">${written('note')}</w:footnote>`).join('');
  const document = openDocument(body, '', columns(2), { footnotes });
  const places = (): string[] =>
    document.GetFootnotesList(null, null).map((note) => {
      const { X, XLimit } = note.GetFirstParagraph()!.Pages[0]!;
      return `${X.toFixed(0)}-${XLimit.toFixed(0)}`;
    });
  // The notes take the left and right edges of the two columns of text, not of the single column
  // at the top. The gap is 200 twentieths of a point, about 3.5 millimetres.
  expect([document.Pages.length, ...places()]).toEqual([1, '9-51', '55-97']);
});

test('notes of a later column stand on a page that begins and ends with one column', () => {
  const body =
    noted(1) +
    written('', columns(1)) +
    noted(2) +
    written('b').repeat(2) +
    noted(3) +
    written('', columns(2)) +
    noted(4);
  const footnotes = [1, 2, 3, 4].map((id) => `<w:footnote w:id="${id}">${written('note')}</w:footnote>`).join('');
  const document = openDocument(body, '', columns(1), { footnotes });
  // The pattern removes the rest of an entry only if the note has one line, so a note that was
  // parted or wrapped would show up. One string means that there is one page.
  expect(notesOf(document).map((notes) => notes.replace(/:1@\S+/g, ''))).toEqual(['1 2 3 4']);
});

test('columns that share their notes all end above them', () => {
  const ids = Array.from({ length: 11 }, (_, index) => index + 1);
  const footnotes = ids.map((id) => `<w:footnote w:id="${id}">${written('note')}</w:footnote>`).join('');
  const below = ids.slice(1).map((id) => noted(id) + written('text').repeat(3));
  const document = openDocument(noted(1) + written('', columns(1)) + below.join(''), '', columns(2), { footnotes });
  const { Y } = document.Footnotes.Pages[0]!.Columns[0]!;
  // The last section on the first page is the one with two columns; both have to end at or above
  // the top of the notes, not just the column whose references came last.
  const bottoms = document.Pages[0]!.Sections.at(-1)!.Columns.map(({ Bounds }) => Bounds.Bottom);
  expect(bottoms.map((bottom) => bottom <= Y)).toEqual([true, true]);
  expect(document.GetFootnotesList().map((note) => note.GetNumber())).toEqual(ids);
});

test('a column without notes is filled to the foot of the page, whatever stands below the one before', () => {
  // An exact line of 200 and 200 behind it make 400 twentieths of a point, about 7 millimetres for
  // each paragraph. The difference of more than 10 expected below thus takes more than one
  // paragraph.
  const spaced = written('x', '<w:spacing w:before="0" w:after="200" w:line="200" w:lineRule="exact"/>');
  const footnotes = `<w:footnote w:id="1">${written('note').repeat(4)}</w:footnote>`;
  const document = openDocument(noted(1) + spaced.repeat(20), '', columns(2), { footnotes });
  const [first, second] = document.Pages[0]!.Sections[0]!.Columns;
  expect(second!.Bounds.Bottom - first!.Bounds.Bottom).toBeGreaterThan(10);
});

test('notes stand at the foot of a page whose last column is laid out once more', () => {
  const words = 'the quick brown fox jumps over the lazy dog and runs away from here '.repeat(12);
  // Exchanges the page size in the markup for a larger one, about 174 by 143 millimetres. The
  // replacement works on the literal text, so it depends on the size that `section` writes.
  const large = (count: number): string => columns(count).replace('"6000" w:h="4000"', '"9872" w:h="8087"');
  const notes: string[] = [];
  // Makes a paragraph of `length` characters. If `note` is not zero, it also stores a note of that
  // many characters and puts its reference behind `place` characters, by default at the end. The
  // longest call asks for 658 of the 816 characters in `words`.
  const text = (length: number, note = 0, place = length): string => {
    const whole = written(words.slice(0, length), '<w:spacing w:after="0"/>');
    if (note === 0) return whole;
    notes.push(
      `<w:footnote w:id="${notes.length + 1}"><w:p><w:r><w:t>${words.slice(0, note)}</w:t></w:r></w:p></w:footnote>`,
    );
    // The note was pushed just before, so the length of the list is its id; calls in the order of
    // the text give rising ids. The text element is closed around the reference and opened again.
    const reference = `</w:t><w:footnoteReference w:id="${notes.length}"/><w:t>`;
    const at = whole.indexOf('<w:t>') + '<w:t>'.length + place;
    return whole.slice(0, at) + reference + whole.slice(at);
  };
  const above = text(30, 20, 0) + written('', large(1));
  const below = text(396) + text(281, 20) + text(468, 155, 0) + text(658, 20) + text(444, 20, 361);
  const document = openDocument(above + below, '', large(2), { footnotes: notes.join('') });
  const tops = document.Footnotes.Pages.flatMap(({ Columns }) => Columns.map(({ Y }) => Y));
  // The page is about 143 millimetres high, so an area of notes that begins in the upper 50 would
  // have been left where an unfinished layout put it.
  expect(Math.min(...tops)).toBeGreaterThan(50);
});

test('a note that goes on in the next column counts once where that is laid out again', () => {
  const text = 'the quick brown fox '.repeat(3);
  const below = noted(2, text) + written(text).repeat(2) + noted(3, text) + written(text).repeat(3) + noted(4, text);
  // Note 2 gets sixty words and the others two, so that it alone is long enough to go on in
  // another column.
  const footnotes = [1, 2, 3, 4]
    .map((id) => `<w:footnote w:id="${id}">${written('note '.repeat(id === 2 ? 60 : 2))}</w:footnote>`)
    .join('');
  const document = openDocument(noted(1, text) + written('', columns(2)) + below, '', columns(2), { footnotes });
  expect(document.GetFootnotesList().map((note) => note.GetNumber())).toEqual([1, 2, 3, 4]);
});

test('what goes on in a column without text is gone when its reference moves to the next page', () => {
  const words = (count: number): string => written('the quick brown fox '.repeat(count));
  const withNote = (count: number, id: number, more: string): string =>
    words(count).replace('</w:p>', `<w:r><w:footnoteReference w:id="${id}"/><w:t>${more}</w:t></w:r></w:p>`);
  const above = words(7) + words(5) + withNote(2, 1, 'more words of it') + words(2) + withNote(6, 2, '') + words(1);
  const footnotes = [37, 15, 7]
    .map((count, at) => `<w:footnote w:id="${at + 1}">${written('note '.repeat(count))}</w:footnote>`)
    .join('');
  // The properties close a section of three columns; the last paragraph, with note 3, is in a
  // section of two.
  const body = above + written('', columns(3)) + withNote(6, 3, 'more words of it');
  const document = openDocument(body, '', columns(2), { footnotes });
  // Keeps just the numbers. A part of note 2 left behind on the first page would turn its entry
  // into `1,2`.
  expect(notesOf(document).map((line) => line.match(/\d+(?=:)/g)?.join())).toEqual(['1', '2', '3']);
});

test('notes of a row count in the order of the text though its first cell ends on the next page', () => {
  // Both kinds of reference stand in the same place: the second is the first with
  // `footnoteReference` turned into `endnoteReference`.
  const cell = (lines: number, id: number): string =>
    `<w:tc>${written('a').repeat(lines)}${noted(id)}${noted(id).replace('footnoteR', 'endnoteR')}</w:tc>`;
  const row = `<w:tr>${cell(12, 1)}${cell(0, 2)}</w:tr>`;
  const grid = '<w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="2000"/></w:tblGrid>';
  const notes = (kind: string): string =>
    [1, 2].map((id) => `<w:${kind} w:id="${id}">${written(`note ${id}`)}</w:${kind}>`).join('');
  const body = `${written('a').repeat(6)}<w:tbl><w:tblPr/>${grid}${row}</w:tbl>${written('end')}`;
  const document = openDocument(body, '', section(), { footnotes: notes('footnote'), endnotes: notes('endnote') });
  const numbers = (page: number): number[] =>
    document.Footnotes.columnsOf(page).flatMap(({ record }) => record.Elements.map((note) => note.GetNumber()));
  // The second cell is short and ends on the first page, while the twelve lines of the first cell
  // carry its reference over. Note 2 is therefore placed before note 1, but the numbers follow the
  // text.
  expect([numbers(0), numbers(1)]).toEqual([[2], [1]]);
  const { record } = document.Endnotes.columnsOf(1)[0]!;
  expect(record.Elements.map((note) => [note.GetNumber(), note.GetText().trim()])).toEqual([
    [1, 'note 1'],
    [2, 'note 2'],
  ]);
});

test('the note of a row that heads each page of its table has one number, and takes none from the others', () => {
  const row = (id: number, lines: number, format = ''): string =>
    `<w:tr>${format}<w:tc>${noted(id)}${written('a').repeat(lines)}</w:tc></w:tr>`;
  // The first row is repeated above the others on later pages. Nine more lines in each of the
  // other rows spread the table over more than two pages.
  const rows = row(1, 0, '<w:trPr><w:tblHeader/></w:trPr>') + [2, 3, 4].map((id) => row(id, 9)).join('');
  const footnotes = [1, 2, 3, 4].map((id) => `<w:footnote w:id="${id}">${written('note')}</w:footnote>`).join('');
  const grid = '<w:tblGrid><w:gridCol w:w="4000"/></w:tblGrid>';
  const document = openDocument(`<w:tbl><w:tblPr/>${grid}${rows}</w:tbl>${written('end')}`, '', section(), {
    footnotes,
  });
  expect(document.Pages.length).toBeGreaterThan(2);
  expect(document.GetFootnotesList().map((note) => note.GetNumber())).toEqual([1, 2, 3, 4]);
});

test('notes that nobody sees, in the code of a field or below a merged cell, take no number from the others', () => {
  const mark = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  // Takes the runs out of their paragraph, greedily from the first opening to the last closing
  // tag, so the text and the reference both come along.
  const inRuns = (id: number): string => /<w:r>.*<\/w:r>/.exec(noted(id))![0];
  const code = `<w:r><w:instrText> IF 1 = 1 "</w:instrText></w:r>${inRuns(1)}<w:r><w:instrText>" </w:instrText></w:r>`;
  const field = `<w:p>${mark('begin')}${code}</w:p><w:p>${mark('separate')}${inRuns(2)}${mark('end')}</w:p>`;
  const row = (merge: string, content: string): string =>
    `<w:tr><w:tc><w:tcPr><w:vMerge w:val="${merge}"/></w:tcPr>${content}</w:tc></w:tr>`;
  const control = `<w:sdt><w:sdtContent>${noted(3)}</w:sdtContent></w:sdt>${written('')}`;
  const rows = row('restart', control) + row('continue', noted(4));
  const grid = '<w:tblGrid><w:gridCol w:w="4000"/></w:tblGrid>';
  const footnotes = [1, 2, 3, 4, 5, 6].map((id) => `<w:footnote w:id="${id}">${written('note')}</w:footnote>`).join('');
  const document = openDocument(
    `${noted(6)}${field}<w:tbl><w:tblPr/>${grid}${rows}</w:tbl>${noted(5)}`,
    '',
    section(),
    {
      footnotes,
    },
  );
  const numbers = document.GetFootnotesList().map((note) => note.GetNumber());
  // In the text the notes come as 6, 1, 2, 3, 4, 5. Positions 1 and 4 are the hidden ones, in the
  // code of the field and in the continued cell. The remaining positions 0, 2, 3 and 5 must count
  // 1 to 4 without a gap.
  expect([0, 2, 3, 5].map((at) => numbers[at])).toEqual([1, 2, 3, 4]);
});

test('notes take no room from a table in the footer below them', () => {
  const document = doc([100, 100], p('a', foot('note')), p(five), p(five));
  const footer = new CHeaderFooter(document.HdrFtr, document, null, hdrftr_Footer);
  const rows = table([40], [['x'], ['y'], ['z']])(document);
  footer.Content.AddToContent(0, rows);
  const run = rows.GetAllParagraphs({ All: true })[0]!.createRun();
  run.AddToContent(0, new CRunPagesCount());
  rows.GetAllParagraphs({ All: true })[0]!.AddToContent(0, run);
  document.SectPr.Set_Footer_Default(footer);
  document.RecalculateAllAtOnce(true);
  document.RecalculateAllAtOnce(true);
  // The table stays in one piece: had the height of the notes been taken from the footer too, its
  // three rows could have been parted.
  expect([document.Pages.length, rows.GetPagesCount()]).toEqual([1, 1]);
});

test('notes take no room from a table in a box, however far down it stands there', () => {
  const row = `<w:tr><w:tc><w:tcPr/>${written('x')}</w:tc></w:tr>`;
  const rows = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="1000"/></w:tblGrid>${row.repeat(20)}</w:tbl>`;
  // The box is 30 points high, about 11 millimetres, far less than its twenty rows need, so the
  // table reaches well beyond it.
  const box = `<w:r><w:pict><v:rect style="width:100pt;height:30pt"><v:textbox><w:txbxContent>${rows}${written('')}</w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;
  const document = openDocument(`${written('a')}<w:p>${box}</w:p>${section()}`);
  refer(document.Content[0] as Paragraph, ['note']);
  document.RecalculateAllAtOnce(true);
  const [drawing] = (document.Content[1] as Paragraph).GetAllDrawingObjects();
  drawing!.GraphicObj!.recalcText!();
  document.RecalculateAllAtOnce(true);
  const [inBox] = drawing!.GetAllDocContents();
  expect(inBox!.Content[0]!.GetPagesCount()).toBe(1);
});

test('a note stands once where its word moves behind a frame, and the next one has the next number', () => {
  const frame = '<w:framePr w:dropCap="drop" w:lines="2" w:wrap="around" w:vAnchor="text" w:hAnchor="text"/>';
  const references = [1, 2].map((id) => `<w:r><w:footnoteReference w:id="${id}"/></w:r>`).join('');
  // The references go directly behind the paragraph's properties, in front of the word that has to
  // make way for the frame.
  const noted = written('ohann').replace('</w:pPr>', `</w:pPr>${references}`);
  const footnotes = [1, 2].map((id) => `<w:footnote w:id="${id}">${written('note')}</w:footnote>`).join('');
  const document = openDocument(written('J', frame) + noted, '', '', { footnotes });
  // Anchored at both ends, so a note listed twice or a skipped number fails.
  expect(notesOf(document)[0]).toMatch(/^1:1@\d+-\d+ 2:1@\d+-\d+$/);
  const { Bottom } = document.GetFootnotesList()[0]!.Get_PageBounds(0);
  // The second note stands below the first, so the first has to end short of the limit of the
  // page.
  expect(Bottom).toBeLessThan(document.GetPageContentFrame(0).YLimit);
});
