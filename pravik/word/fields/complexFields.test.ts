/*
 * Checks complex fields from their codes to what they show: updating, typing over them,
 * formatting, numbering, totals in tables, form boxes and mail merge. Documents come either from
 * doc and p, with helpers that insert field characters and bookmarks into paragraphs, or from
 * markup given to openDocument. A test then usually lays the document out, acts on it and compares
 * the stored values that values returns in the order of the text. Stored values and live ones are
 * different things here: a live number or time is shown in place of the stored text, which stays
 * as it was.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { documentOf, edit, paragraphs, runsOf, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument } from '../../../tests/openedDocument.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { c_oVariantTypes } from '../../common/base/codes/binary/variantTypes.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { break_Page } from '../../common/base/codes/paraItems.ts';
import { g_oTextMeasurer, setEditor } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CTextFormattingPasteData } from '../../common/formatting/text/CTextFormattingPasteData.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import type { CDocument } from '../document/CDocument.ts';
import '../math/index.ts';
import { ParaMath } from '../math/ParaMath.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { AutoNumbers } from './AutoNumbers.ts';
import type { CComplexField } from './CComplexField.ts';
import { FFData } from './FFData.ts';
import { placeOfChar } from './fieldUpdate.ts';
import { fldchartype_Begin, fldchartype_End, fldchartype_Separate, ParaFieldChar } from './ParaFieldChar.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/** Puts a field behind the text of a paragraph: its code and, in brackets, its stored value. */
const field =
  (code: string, value?: string) =>
  (paragraph: Paragraph): void => {
    const run = paragraph.createRun();
    run.AddToContent(0, new ParaFieldChar(fldchartype_Begin));
    run.AddInstrText(code);
    // Without a value the field gets no separator at all, while an empty string still gives it
    // one. The tests rely on this difference, since a field without a separator has no place for a
    // result.
    if (value !== undefined) {
      run.AddToContent(run.Content.length, new ParaFieldChar(fldchartype_Separate));
      run.AddText(value);
    }
    run.AddToContent(run.Content.length, new ParaFieldChar(fldchartype_End));
    // The last element of a paragraph closes it, so new content goes in just before that one.
    paragraph.AddToContent(paragraph.Content.length - 1, run);
  };

const textRun = (paragraph: Paragraph, text: string): ParaRun => {
  const run = paragraph.createRun();
  run.AddText(text);
  return run;
};

/**
 * Puts a bookmark around what the paragraph holds so far. The change runs afterwards: what it adds
 * before the last element stands behind the bookmark, and what it adds at a lower index can stand
 * inside it.
 */
const mark =
  (name: string, change?: (paragraph: Paragraph) => void) =>
  (paragraph: Paragraph): void => {
    paragraph.AddToContent(0, new CParagraphBookmark(true, name, name));
    paragraph.AddToContent(paragraph.Content.length - 1, new CParagraphBookmark(false, name));
    change?.(paragraph);
  };

const laidOut = (document: CDocument): CDocument => {
  document.RecalculateAllAtOnce(true);
  return document;
};
/**
 * A field that spans several paragraphs is reported by more than one of them, so the set keeps it
 * from being counted twice.
 */
const fieldsOf = (document: CDocument): CComplexField[] => [
  ...new Set(document.GetAllParagraphs().flatMap((one) => one.GetAllFields())),
];
const values = (document: CDocument): string[] => fieldsOf(document).map((one) => one.GetFieldValueText());

describe('the value of a field', () => {
  // A formula outside a table gives an error text, and that text is expected in bold, which runsOf
  // writes as "b:".
  it('keeps its look when it is made again', () => {
    const document = documentOf('^');
    const formula = (): void => void document.AddFieldWithInstruction('=SUM(ABOVE)');
    expect(edit(formula, () => runsOf(paragraphs(document)[0]!))).toBe('b:!The Formula Not In Table');
  });

  it('is brought up to date, and back', () => {
    const document = laidOut(
      doc(
        [100, 100],
        p('Chapter one', mark('here')),
        p('see ', field(' REF here ', 'old')),
        p('', field('PAGEREF here', '9')),
      ),
    );
    const after = edit(
      () => document.UpdateFields(),
      () => values(document),
    );
    expect(after).toEqual(['Chapter one', '1']);
  });

  // The new paragraph is made above "Chapter", which moves down with its bookmark. Had the
  // bookmark stayed on the first line, the reference would repeat "New".
  it('stays that of a paragraph that goes down for a new one', () => {
    const document = laidOut(doc([100, 100], p('Chapter', mark('here')), p('', field('REF here', 'old'))));
    document.MoveCursorToStartOfDocument();
    document.AddNewParagraph();
    document.MoveCursorUp();
    document.EnterText('New');
    document.UpdateFields();
    expect(values(document)).toEqual(['Chapter']);
  });

  it('has the equations of the text that it repeats, each time anew', () => {
    const equation = new ParaMath();
    equation.ConvertFromUnicodeMath('a/b+c');
    // Index 1 is right behind the start of the bookmark, so the equation belongs to what the
    // reference repeats.
    const withEquation = mark('here', (one) => one.AddToContent(1, equation));
    const document = laidOut(doc([100, 100], p(' is x', withEquation), p('', field(' REF here ', 'old'))));
    for (let round = 0; round < 2; round++) {
      edit(
        () => document.UpdateFields(),
        () => values(document),
      );
      document.RecalculateAllAtOnce(true);
      // The fraction a/b reads as "ab" in plain text. The count stays at two, the equation and its
      // one repetition: if an update added to the old result instead of replacing it, the second
      // round would find three.
      expect([values(document), document.GetAllParaMaths().length]).toEqual([['ab+c is x'], 2]);
    }
  });

  it('tells the page of text that begins with a page break', () => {
    const withBreak = (paragraph: Paragraph): void => {
      // The break has to go in before the bookmark does, as Content[0] is no longer a run
      // afterwards. The bookmark thus starts before the break, on the first page, although its
      // text stands on the second, and the expected answer is 2.
      if (paragraph.Content[0]!.IsRun()) paragraph.Content[0].AddToContent(0, new CRunBreak(break_Page));
      mark('here')(paragraph);
    };
    const document = laidOut(doc([100, 100], p('Chapter', withBreak), p('', field('PAGEREF here', '1'))));
    document.UpdateFields();
    expect(values(document)).toEqual(['2']);
  });

  // The bookmark is on the last line, and ten paragraphs inserted near the start push it further
  // down while the layout is still under way. The update must give the page where it ends up, not
  // the one where it was last seen.
  it('tells the page of text to which the layout has not come yet', () => {
    const lines = Array.from({ length: 40 }, () => p('line'));
    const document = laidOut(doc([100, 30], p('', field('PAGEREF here', '1')), ...lines, p('end', mark('here'))));
    const pages = document.Pages.length;
    const now = vi.spyOn(performance, 'now');
    let time = 0;
    // Each look at the clock moves it on by a second, so a layout that works in slices of time
    // stops early.
    now.mockImplementation(() => (time += 1000));
    document.edit(0, () => {
      for (let added = 0; added < 10; added++) document.Internal_Content_Add(1, document.createParagraph());
    });
    // If the layout had already come to its end, the rest of the test would prove nothing.
    expect(document.FullRecalc.Continue).toBe(true);
    document.UpdateFields();
    // The real clock has to be back before the final layout, whose page count is what the value is
    // compared with.
    now.mockRestore();
    document.RecalculateAllAtOnce(true);
    expect(document.Pages.length).toBeGreaterThan(pages);
    expect(values(document)).toEqual([String(document.Pages.length)]);
  });

  // Places the cursor at the separator, where the value of the field begins.
  const press = (document: CDocument): void => {
    const [number] = fieldsOf(document);
    number!.MoveCursorToChar(number!.GetSeparateChar(), true);
  };
  // Takes away one step backwards from the end of the text. For a shown number, a date of one
  // digit or a drawn code, this removes the whole field.
  const erase = (document: CDocument): void => {
    document.MoveCursorToEndPos();
    document.removeAtCursor(-1, false);
  };
  // The first argument of MoveCursorLeft extends the selection instead of just moving the cursor.
  const selectBack = (document: CDocument, count: number): void => {
    document.MoveCursorToEndPos();
    for (let step = 0; step < count; step++) document.MoveCursorLeft(true, false);
  };
  // SelectField sets up the selection, which is then narrowed to run from the place of the begin
  // character to that of the end character, so that the end character itself is not inside.
  const selectFromBegin = (document: CDocument): void => {
    const [paragraph] = paragraphs(document);
    const [date] = fieldsOf(document);
    date!.SelectField();
    paragraph!.selectRange(placeOfChar(date!.BeginChar, false)!.path, placeOfChar(date!.EndChar, false)!.path);
  };
  // The last column holds the text of the paragraph, followed by the value of each field that is
  // left. At a page number "x" lands behind the shown 1, giving "ab1x", while the stored "12"
  // stays. Over the last digit of the date "78" it becomes part of the value, "7x". Where the
  // field is gone, just "abx" remains, and a letter that ended up in a hidden part would be
  // missing from it.
  it.each<[what: string, code: string, value: string | undefined, act: (document: CDocument) => void, left: string[]]>([
    ['letters typed at a page number', 'NUMPAGES', '12', press, ['ab1x', '12']],
    ['letters typed over one', 'NUMPAGES', '12', (document) => fieldsOf(document)[0]!.SelectFieldValue(), ['abx']],
    ['letters typed where one was', 'NUMPAGES', '12', erase, ['abx']],
    ['letters typed where a date was', 'DATE', '7', erase, ['abx']],
    ['letters typed over a date', 'DATE', '7', (document) => selectBack(document, 1), ['abx']],
    ['letters typed over one from before it', 'DATE', '7', selectFromBegin, ['abx']],
    ['letters typed over its end', 'DATE', '78', (document) => selectBack(document, 1), ['ab7x', '7x']],
    ['letters before a code that is drawn', 'EQ \\f(1;2)', undefined, erase, ['abx']],
  ])('hides no %s', (_, code, value, act, left) => {
    const document = laidOut(doc([100, 100], p('ab', field(code, value))));
    act(document);
    document.EnterText('x');
    expect([paragraphs(document)[0]!.GetText({ ParaSeparator: '' }), ...values(document)]).toEqual(left);
  });

  // Replacing found words changes the values but keeps both fields. Typing over a selection from
  // the first separator to the second end removes both, and the " or " behind the second one
  // survives because it lies outside the selection.
  it('goes with all text that is typed over, and stays one where only its words are replaced', () => {
    const two = (paragraph: Paragraph): void => {
      for (const name of ['here', 'there']) {
        field(`REF ${name}`, 'Meyer')(paragraph);
        paragraph.AddToContent(paragraph.Content.length - 1, textRun(paragraph, ' or '));
      }
    };
    const document = laidOut(doc([100, 100], p('see ', two)));
    // Both values are "Meyer", so replacing all results touches both fields; the first is changed
    // once more below, to tell them apart.
    document.Search(Object.assign(new CSearchSettings(), { Text: 'Meyer' }));
    document.ReplaceSearchElement('Huber', true);
    const [first, second] = fieldsOf(document);
    first!.MoveCursorToChar(first!.SeparateChar, true);
    document.ReplaceCurrentWord(0, 'Moser');
    expect(values(document)).toEqual(['Moser', 'Huber']);
    const [line] = paragraphs(document);
    document.selectElements(0, 0);
    line!.selectRange(placeOfChar(first!.SeparateChar, true)!.path, placeOfChar(second!.EndChar, false)!.path);
    document.EnterText('x');
    expect([line!.GetText({ ParaSeparator: '' }), values(document)]).toEqual(['see x or ', []]);
  });

  // The double click selects the word that the reference shows. Copying it must not change what is
  // typed over: if the space went along, the line would read "as Hubersaid".
  it('leaves the space behind it to what is typed over it, after it was copied', () => {
    const said = (paragraph: Paragraph): void => {
      field('REF here', 'Meyer')(paragraph);
      paragraph.AddToContent(paragraph.Content.length - 1, textRun(paragraph, ' said'));
    };
    const document = laidOut(doc([100, 100], p('as ', said)));
    const twice = Object.assign(new CMouseEventHandler(), { ClickCount: 2, IsLocked: true });
    document.OnMouseDown(twice, 10, 2, 0);
    document.OnMouseUp(twice, 10, 2, 0);
    document.GetSelectedContent();
    document.EnterText('Huber');
    expect(document.GetText().trim()).toBe('as Huber said');
  });

  // Values that cannot be worked out are kept: a property that is not there, a formula that is not
  // understood, an IF without a comparison. An old error is no such value and gives way to a new
  // one. Comparisons read numbers where they can: 1,200 > 30 holds although "1" sorts before "3",
  // and Arabic digits for 50 are not above 300. "1 Flat" is no number and so differs from 1. A
  // missing third text counts as empty.
  it.each([
    ['REF nowhere', 'old', 'Error! Reference source not found.'],
    ['PAGEREF nowhere', '3', 'Error! Bookmark not defined.'],
    ['REF here \\p', 'old', 'above'],
    ['DOCPROPERTY Company', 'Acme', 'Acme'],
    ['DOCPROPERTY "Draft" \\* MERGEFORMAT', '3.0', '4.0'],
    ['TITLE \\* Upper', 'Plan', 'NEW PLAN'],
    ['DOCPROPERTY Draft \\# 0.00', '4', '4.00'],
    ['DOCPROPERTY Price \\# "#,##0.00"', '4', '1,234.50'],
    ['DOCPROPERTY Draft \\* CardText', '4', 'four'],
    ['=2*3+1', '0', '7'],
    ['=1/0', '0', '!Zero Divide'],
    ['=min A1:B2+1', '5', '5'],
    ['=SUMME(ÜBER)', '5', '5'],
    ['=min A1:B2+1', '!old', '!Syntax Error, A1'],
    ['TIME', '12:00', '12:00'],
    ['IF here = "x" "yes" "no"', 'yes', 'yes'],
    ['IF here <> "x" "yes" "it is \\"x\\""', 'yes', 'it is "x"'],
    ['IF 1,200 > 30 "more" "less" \\* MERGEFORMAT', '', 'more'],
    ['IF "£0.00" > 0 "owes" "clear"', '', 'clear'],
    ['IF "50 zł" > 30 "owes" "clear"', '', 'owes'],
    ['IF "\u200f٥٠" > 300 "owes" "clear"', '', 'clear'],
    ['IF "1 Flat" = 1 "same" "other"', '', 'other'],
    ['IF "EUR 1,200.50" > 400 "owes" "clear"', '', 'owes'],
    ['IF "(EUR 5.00)" > 0 "owes" "clear"', '', 'clear'],
    ['IF "12.05.2026" = "12.05.2027" "same" "other"', '', 'other'],
    ['IF x = "X*" y', 'y', ''],
    ['IF nothing', 'kept', 'kept'],
  ])('%s becomes %s', (code, old, value) => {
    const document = laidOut(doc([100, 100], p('x', mark('here')), p('', field(code, old))));
    // The properties are stored under small names while the codes ask for "Draft" and "Price", so
    // the case of a name must not matter. One is text and one a number, yet both can be written
    // with a number picture.
    document.information.Core.setProps({ title: 'New plan' });
    document.information.CustomProperties.AddProperty('draft', c_oVariantTypes.vtLpwstr, '4.0');
    document.information.CustomProperties.AddProperty('price', c_oVariantTypes.vtR8, 1234.5);
    document.UpdateFields();
    expect(values(document)).toEqual([value]);
  });

  // Caps raises the first letter of each word and leaves the others, which turns "iOS" into "IOS",
  // while lower changes them all. Amounts are worked out before they are put into words: 9.2+5.35
  // is 14.55, so "fourteen and 55/100", and 9.2+12.3 is 21.5, that is 21 baht and 50 satang.
  it.each([
    ['REF here \\* Upper', 'SOME TEXT OF iOS'.toUpperCase()],
    ['REF here \\* Caps', 'Some Text Of IOS'],
    ['REF here \\* FirstCap \\* MERGEFORMAT', 'Some text of iOS'],
    ['STYLEREF 1 \\* lower', 'some text of ios'],
    ['PAGEREF here \\* roman', 'i'],
    ['PAGE \\* ordinal', '1st'],
    ['SEQ thing \\* CardText', 'one'],
    ['=2+3 \\* CardText \\* FirstCap', 'Five'],
    ['=9.2+5.35 \\* DollarText', 'fourteen and 55/100'],
    ['=9.2+12.3 \\* BAHTTEXT', 'ยี่สิบเอ็ดบาทห้าสิบสตางค์'],
  ])('%s has the letters that it asks for: %s', (code, value) => {
    // Outline level 0 makes the line a heading of the first level, which is what STYLEREF 1 looks
    // for.
    const heading = mark('here', (one) => one.SetParagraphPr(Object.assign(one.Pr.Copy(), { OutlineLvl: 0 })));
    const document = laidOut(doc([100, 100], p('some text of iOS', heading), p('', field(code, 'old'))));
    document.UpdateFields();
    expect(values(document)).toEqual([value]);
  });

  // A number picture takes the number out of a text, so "Figure 3" becomes "3", but a request for
  // Roman numerals leaves such a text whole. The date is read with its month first: 5/4 is 4 May.
  it.each([
    ['1234.5', 'REF here \\# "#,##0.00"', '1,234.50'],
    ['Figure 3', 'REF here \\# 0', '3'],
    ['5/4/2026', 'REF here \\@ "d MMMM yyyy"', '4 May 2026'],
    ['1234.5', 'REF here \\* DollarText', 'one thousand two hundred thirty-four and 50/100'],
    ['Figure 3', 'REF here \\* ROMAN', 'Figure 3'],
    ['x', 'SEQ No \\# 000', '001'],
    ['x', 'PAGEREF here \\# "00"', '01'],
  ])('writes %s as %s asks: %s', (text, code, value) => {
    const document = laidOut(doc([100, 100], p(text, mark('here')), p('', field(code, 'old'))));
    document.UpdateFields();
    expect(values(document)).toEqual([value]);
  });

  // Deleting the whole line takes the bookmark with it, so the reference reports an error instead
  // of keeping its old number.
  it('says that its source is gone once the text that it repeats has been deleted', () => {
    const document = laidOut(doc([100, 100], p('Figure 1', mark('here')), p('', field('REF here', 'Figure 1'))));
    document.selectElements(0, 0);
    document.Remove(1);
    document.UpdateFields();
    expect(values(document)).toEqual(['Error! Reference source not found.']);
  });

  // The first removal erases "b", the second joins the empty line with "a". If the bookmark
  // survived the joining, the reference would quietly lead to "a", which it never meant.
  it('does not pass to the line above when its source is erased letter by letter', () => {
    const document = laidOut(doc([100, 100], p('', field('REF _Ref1 \\n', '2')), p('a'), p('b', mark('_Ref1'))));
    document.MoveCursorToEndPos();
    document.Remove(-1);
    edit(
      () => document.Remove(-1),
      () => document.GetBookmarksManager().GetBookmarkByName('_Ref1') !== null,
    );
    document.UpdateFields();
    expect([document.Content.length, ...values(document)]).toEqual([2, 'Error! Reference source not found.']);
  });

  // Here the bookmark stands on an empty line from the start. Removing that line from in front of
  // "a" leaves the bookmark in the text, so the page can still be told.
  it('goes on leading to a place with a name whose free line is deleted', () => {
    const document = laidOut(doc([100, 100], p('', field('PAGEREF top', '9')), p('', mark('top')), p('a')));
    document.MoveCursorToEndPos();
    document.MoveCursorLeft(false, false);
    document.Remove(-1);
    document.UpdateFields();
    expect([document.Content.length, ...values(document)]).toEqual([2, '1']);
  });

  // The nearest heading above is "two". Joining the third and the fourth line puts the field into
  // the paragraph of "x", and the search must then start from that paragraph.
  it('names the heading above it also after its line has been joined with another', () => {
    const heading = (one: Paragraph): void => one.SetParagraphPr(Object.assign(one.Pr.Copy(), { OutlineLvl: 0 }));
    const body = [p('one', heading), p('two', heading), p('x'), p('', field('STYLEREF 1', 'old'))];
    const document = laidOut(doc([100, 100], ...body));
    document.UpdateFields();
    document.ConcatParagraphs(2);
    document.UpdateFields();
    expect(values(document)).toEqual(['two']);
  });

  // 5+2,5 is 7.5 once the comma is taken as the decimal sign, and rounds to eight. The sign has to
  // be set before the update, because the formula is read with it.
  it('writes the whole of a number in words, whatever sign its fraction has', () => {
    const document = laidOut(doc([100, 100], p('', field('=5+2,5 \\* CardText', 'old'))));
    document.Settings.DecimalSymbol = ',';
    document.UpdateFields();
    expect(values(document)).toEqual(['eight']);
  });

  it('looks like the first letter of the code on demand', () => {
    const code = (paragraph: Paragraph): void => {
      field('REF here \\* CHARFORMAT', 'old')(paragraph);
      const run = paragraph.Content.at(-2) as ParaRun;
      // The last four elements are the three letters of "old" and the end character. Splitting
      // there leaves the code in this run, so that it alone becomes bold and the value stays plain
      // until the update.
      run.Split2(run.Content.length - 4, paragraph);
      run.SetBold(true);
    };
    const document = laidOut(doc([100, 100], p('x', mark('here')), p('', code)));
    const [reference] = fieldsOf(document);
    expect(reference!.GetFieldValueTextPr().Bold).toBeUndefined();
    document.UpdateFields();
    expect([reference!.GetFieldValueText(), reference!.GetFieldValueTextPr().Bold]).toEqual(['x', true]);
  });

  // Adds the field first and the bookmark afterwards, so the field lies inside it. With mark alone
  // it would stand behind the bookmark, and no reference could come to contain itself.
  const marked = (name: string, change: (paragraph: Paragraph) => void) => (paragraph: Paragraph) => {
    change(paragraph);
    mark(name)(paragraph);
  };
  // The first field repeats its own paragraph, the next two repeat each other, and the last one's
  // bookmark is never closed. None of them has an answer, and following the circle would not end,
  // so the stored values stay.
  it('is kept where a reference would repeat itself, or its bookmark has no end', () => {
    const document = laidOut(
      doc(
        [100, 100],
        p('', marked('one', field('REF one', 'first'))),
        p('', marked('two', field('REF three', 'second'))),
        p('', marked('three', field('REF two', 'third'))),
        p('', (paragraph) => paragraph.AddToContent(0, new CParagraphBookmark(true, '77', 'half'))),
        p('', field('REF half', 'fourth')),
      ),
    );
    document.UpdateFields();
    expect(values(document)).toEqual(['first', 'second', 'third', 'fourth']);
  });

  // These two also point at each other, but \p asks for the place and not for the text, so the
  // circle does no harm.
  it('tells two paragraphs of the place of each other', () => {
    const document = laidOut(
      doc([100, 100], p('', marked('one', field('REF two \\p', ''))), p('', marked('two', field('REF one \\p', '')))),
    );
    document.UpdateFields();
    expect(values(document)).toEqual(['below', 'above']);
  });

  // Without a separator there is nowhere to put a result, and Update answers false.
  it('stays away where there is no place for it', () => {
    const document = laidOut(doc([100, 100], p('', field('PAGE'))));
    expect(fieldsOf(document)[0]!.Update(false)).toBe(false);
  });

  // The bookmark closes at the very start of the third paragraph, so "three" is not part of it and
  // the result has two lines.
  it('has a line for each paragraph that it repeats', () => {
    const opened = (paragraph: Paragraph): void => paragraph.AddToContent(0, new CParagraphBookmark(true, '7', 'all'));
    const closed = (paragraph: Paragraph): void =>
      paragraph.AddToContent(0, new CParagraphBookmark(false, '7', undefined));
    const document = laidOut(
      doc([100, 100], p('one', opened), p('two'), p('three', closed), p('see ', field('REF all', 'old'))),
    );
    document.UpdateFields();
    expect(values(document)).toEqual(['one\ntwo']);
  });

  // The field begins behind "a " and ends before " end", two paragraphs further down. Its new
  // value is a single line, so the three paragraphs become one, "a x end".
  it('may span paragraphs', () => {
    const begin = (paragraph: Paragraph): void => {
      const run = paragraph.createRun();
      run.AddToContent(0, new ParaFieldChar(fldchartype_Begin));
      run.AddInstrText('REF here');
      run.AddToContent(run.Content.length, new ParaFieldChar(fldchartype_Separate));
      run.AddText('one');
      paragraph.AddToContent(1, run);
    };
    const end = (paragraph: Paragraph): void => {
      const run = paragraph.createRun();
      run.AddToContent(0, new ParaFieldChar(fldchartype_End));
      run.AddText(' end');
      paragraph.AddToContent(1, run);
    };
    const document = laidOut(doc([100, 100], p('x', mark('here')), p('a ', begin), p('two'), p('three', end)));
    expect(values(document)).toEqual(['one\ntwo\nthree']);
    document.UpdateFields();
    expect(document.Content.map((one) => one.GetText({ ParaSeparator: '' }))).toEqual(['x', 'a x end']);
  });
});

// With \c the current number is repeated without counting, so the next caption is II. Below the
// heading \s 1 starts again at 1, "Table" has a count of its own, and \r 7 sets the number
// outright.
it('counts captions, from headings of a level on and without those that repeat a number', () => {
  const heading = (paragraph: Paragraph): void =>
    paragraph.SetParagraphPr(Object.assign(paragraph.Pr.Copy(), { OutlineLvl: 0 }));
  const document = laidOut(
    doc(
      [100, 100],
      p('', field('SEQ Figure', '?')),
      p('', field('SEQ Figure \\c', '?')),
      p('', field('SEQ Figure \\* ROMAN', '?')),
      p('Two', heading),
      p('', field('SEQ Figure \\s 1', '?')),
      p('', field('SEQ Table', '?')),
      p('', field('SEQ Figure \\r 7', '?')),
    ),
  );
  document.UpdateFields();
  expect(values(document)).toEqual(['1', '1', 'II', '1', '1', '7']);
});

// The live values follow the layout although each field stores 17. Number formats and pictures
// apply to them as well, which gives "i" and "001".
it('numbers pages by itself, whatever was stored', () => {
  const codes = ['PAGE', 'NUMPAGES \\* roman', 'PAGE \\# "000"'];
  const document = laidOut(doc([100, 100], ...codes.map((code) => p('', field(code, '17')))));
  const shown = fieldsOf(document).map((one) => one.liveValue());
  expect(shown).toEqual(['1', 'i', '001']);
  // The separator stands for the live number in the line, so it has to be visible and have a
  // width.
  const char = fieldsOf(document)[0]!.GetSeparateChar()!;
  expect([char.IsVisual(), char.GetWidth() > 1]).toEqual([true, true]);
});

// The reference has no stored value and comes before its target, whose page is not known until the
// text behind the page break has been laid out. The number must be shown after opening, and the
// update then stores it.
it('finds out the page that the writer of a file has left open, behind the reference too', () => {
  const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}" w:dirty="1"/></w:r>`;
  const reference = `${sign('begin')}<w:r><w:instrText>PAGEREF x</w:instrText></w:r>${sign('separate')}${sign('end')}`;
  const target = '<w:r><w:br w:type="page"/></w:r><w:bookmarkStart w:id="1" w:name="x"/><w:bookmarkEnd w:id="1"/>';
  const document = openDocument(`<w:p>${reference}</w:p><w:p>${target}</w:p>`);
  expect(fieldsOf(document)[0]!.GetSeparateChar()!.getShownText()).toBe('2');
  document.UpdateFields();
  expect(values(document)).toEqual(['2']);
});

// The first paragraph carries section properties and thereby ends the first section, so the same
// three codes are asked once in each section.
it('counts sections by itself, whatever was stored', () => {
  const codes = ['SECTION', 'SECTION \\* ROMAN', 'SECTIONPAGES'];
  const all = codes.map((code) => `<w:fldSimple w:instr="${code}"><w:r><w:t>9</w:t></w:r></w:fldSimple>`).join('');
  const document = laidOut(openDocument(`<w:p><w:pPr><w:sectPr/></w:pPr>${all}</w:p><w:p>${all}</w:p><w:sectPr/>`));
  expect(fieldsOf(document).map((one) => one.liveValue())).toEqual(['1', 'I', '1', '2', 'II', '1']);
});

// Codes that cannot be worked out here are announced as left alone, a missing bookmark as a lost
// reference. Where there is nothing to tell, no event is expected.
it.each([
  ['INDEX \\c 2', [c_oKweError.ID.FieldsLeft]],
  ['NUMWORDS', [c_oKweError.ID.FieldsLeft]],
  ['REF nowhere', [c_oKweError.ID.ReferencesLost]],
  ['SEQ a', []],
  ['SYMBOL 64', []],
])('tells people when %s stays as another program has left it, or finds nothing', (code, expected) => {
  const told: unknown[] = [];
  setEditor({ sendEvent: (name: string, id: unknown) => name === 'kwe_onError' && told.push(id) } as never);
  const document = laidOut(
    openDocument(`<w:p><w:fldSimple w:instr="${code}"><w:r><w:t>9</w:t></w:r></w:fldSimple></w:p>`),
  );
  document.UpdateFields();
  // The editor is global, so it is taken away again before other tests run.
  setEditor(null);
  expect(told).toEqual(expected);
});

it('shows no number that only the code of another field asks for', () => {
  const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
  const complex = (code: string, value: string): string =>
    `${sign('begin')}<w:r><w:instrText>${code}</w:instrText></w:r>${sign('separate')}${value}${sign('end')}`;
  const a = '<w:r><w:t>a</w:t></w:r>';
  // Sets a whole PAGE field into the code of the condition, right behind "IF ". Its number would
  // widen the line if it were shown there.
  const condition = complex('IF ', a).replace('IF </w:instrText></w:r>', `$&${complex('PAGE', a)}`);
  // A field that gives something a name shows nothing, either.
  const named = `${a}${complex('SET x "a"', a)}`;
  const document = laidOut(openDocument(`<w:p>${condition}</w:p><w:p>${named}</w:p><w:p>${a}</w:p>`));
  // Comparing widths is enough: each paragraph should show a single "a", just like the plain one
  // at the end.
  const [own, set, plain] = document.GetAllParagraphs().map(({ Lines }) => Lines[0]!.Ranges[0]!.W);
  expect([own, set]).toEqual([plain, plain]);
});

// Fields here depend on other fields whose stored values are out of date. A single update has to
// work out the sources first, wherever they stand in the text, or old numbers would end up in the
// results.
describe('one update is enough', () => {
  const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
  const code = (text: string): string => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
  const text = (value: string): string => `<w:r><w:t>${value}</w:t></w:r>`;
  // The first part is markup and not just a code, so that another field can stand inside it.
  const complex = (before: string, value: string): string =>
    `${sign('begin')}${before}${sign('separate')}${value}${sign('end')}`;
  // The length of the name serves as the id. Names of equal length, such as "price" and "other",
  // share one, so their bookmarks must not overlap.
  const marked = (name: string, inner: string): string =>
    `<w:p><w:bookmarkStart w:id="${name.length}" w:name="${name}"/>${inner}<w:bookmarkEnd w:id="${name.length}"/></w:p>`;
  // Makes a table of one column with a row for each content, which is what totals above or below
  // add up.
  const cells = (...all: string[]): string =>
    `<w:tbl><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid>${all.map((one) => `<w:tr><w:tc><w:p>${one}</w:p></w:tc></w:tr>`).join('')}</w:tbl><w:p/>`;
  const price = marked('price', text('12'));

  // The stored values are wrong on purpose: SEQ a is really 1, not 9, so the first result is 1 * 2
  // = 2. The caption further down is 1 and not 7, which gives 1 + 5 = 6. The repeated price is 12
  // and not 5, so the total is 12 + 3 = 15. Rates keep their four decimals, and a year in a header
  // row is not added.
  it.each([
    // Other programs write what a field says within a code like that code.
    [
      'a calculation with a result in a code',
      `<w:p>${complex(code('= ') + complex(code('SEQ a'), code('9')) + code(' * 2'), text('0'))}</w:p>`,
      '2',
    ],
    [
      'one with a caption further down',
      `<w:p>${complex(code('= ') + complex(code('REF fig'), code('9')) + code(' + 5'), text('0'))}</w:p>${marked('fig', complex(code('SEQ a'), text('7')))}`,
      '6',
    ],
    [
      'a total of repeated prices',
      price + cells(complex(code('=SUM(BELOW)'), text('0')), complex(code('REF price'), text('5')), text('3')),
      '15',
    ],
    ['a total of rates', cells(text('1.2345'), text('1.2345'), complex(code('=SUM(ABOVE)'), text('0'))), '2.4690'],
    [
      'a total below a year',
      cells(text('2026'), text('5'), text('7'), complex(code('=SUM(ABOVE)'), text('0'))).replace(
        '<w:tr>',
        '<w:tr><w:trPr><w:tblHeader/></w:trPr>',
      ),
      '12',
    ],
    [
      'a reference to a reference',
      `<w:p>${complex(code('REF other'), text('0'))}</w:p>${marked('other', complex(code('REF price'), text('5')))}${price}`,
      '12',
    ],
    [
      'a calculation with a name',
      `<w:p>${complex(code('= sum * 2'), text('0'))}</w:p>${marked('sum', complex(code('= 3 + 4'), text('5')))}`,
      '14',
    ],
  ])('for %s', (_, body, value) => {
    // The outer field begins first in the text, so it is the first one in the list even where its
    // sources are fields, too.
    const document = openDocument(body);
    document.UpdateFields();
    expect(fieldsOf(document)[0]!.GetFieldValueText()).toBe(value);
  });

  // Builds a table from rows of markup and gives the result of its first field, so a table should
  // hold no other field before the total.
  const totalIn = (rows: readonly (readonly string[])[]): string => {
    const cell = (one: string): string => `<w:tc><w:p>${one}</w:p></w:tc>`;
    const body = rows.map((row) => `<w:tr>${row.map(cell).join('')}</w:tr>`).join('');
    const document = openDocument(`<w:tbl>${body}</w:tbl><w:p/>`);
    document.UpdateFields();
    return fieldsOf(document)[0]!.GetFieldValueText();
  };

  // A third row with 7 is added to each pair, so 107 means that 100 was counted and the first row
  // was taken for a name, 127 that 20 was counted as well. Whether a number is a name depends on
  // the cells around it: 2025 above 1 and beside another year is a name, while 2000 in a row
  // called "Rent" is an amount, giving 2107. Words between amounts end the count, which leaves 7
  // below "net". The result takes its form from the amounts: "900,00 €" leads to "1.007,00".
  it.each([
    [['Item', 'Q1'], ['Rent', '100'], '107'],
    [['2025', '2026'], ['1', '100'], '107'],
    [['Week 1', 'Week 2'], ['1', '100'], '107'],
    [['2026', '2025'], ['1', '100'], '107'],
    [['2025', 'Plan 2026'], ['1', '100'], '107'],
    [['Plan 2026', '2025'], ['1', '100'], '107'],
    [['Item', 'Q1 2026'], ['Rent', '100 EUR'], '107'],
    [['Item', 'Plan 2025'], ['Rent', 'CHF 100'], '107'],
    [['Item', 'VAT 20%'], ['Rent', '12,34,560.00'], '12,34,567.00'],
    [['Item', '1. Quartal'], ['Rent', '100'], '107'],
    [['', '2025'], ['Rent', '100'], '107'],
    [['', '2000'], ['', '100'], '2107'],
    [['Item', '2025/26'], ['Rent', '100'], '107'],
    [['Item', '2024–2025'], ['Rent', '100'], '107'],
    [['Item', '31.12.2025'], ['Rent', '100'], '107'],
    [['Item', 'As at 31 December 2025'], ['Rent', '100'], '107'],
    [['1.5.', '5/2'], ['8', '100'], '107'],
    [['Mon, 5 May', 'Tue 5/6'], ['8', '100'], '107'],
    [['Time in s', '0.5 mol/l'], ['30', '100'], '107'],
    [['None', '20'], ['1', '100'], '127'],
    [['Before', '20 €'], ['2025', '100'], '127'],
    [['Rent', '12.50'], ['Food', '100'], '119.50'],
    [['Item', '2025 (EUR)'], ['Rent', '100'], '107'],
    [['Item', 'Area (m2)'], ['Rent', '100'], '107'],
    [['2025*', '2026'], ['1', '100'], '107'],
    [['Paper', '½ page'], ['Daily', '100 €'], '107'],
    [['Work', '½ h'], ['Talks', '2 h'], '9.5'],
    [['Rent', '2000*'], ['Food', '100'], '2107'],
    [['Item', '31 décembre 2025'], ['Rent', '100'], '107'],
    [['Item', 'JAN 2025'], ['Rent', ''], '7'],
    [['', ''], ['Rent', '–'], '7'],
    [['Rent', '100'], ['Group', 'net'], '7'],
    [['Rent', 'ca 20'], ['Food', '100'], '127'],
    [['Flour', '5 kg'], ['Salt', '100 g'], '112'],
    [['Rent', '2000'], ['Food', '100'], '2107'],
    [['Rent', '900'], ['Food', '100'], '1007'],
    [['Rent', '$900.00'], ['Food', '100'], '1,007.00'],
    [['Rent', '900,00 €'], ['Food', '100'], '1.007,00'],
    [['Rent', '$2000'], ['Food', '$100'], '2107'],
    [['Rent', 'EUR 20'], ['Food', '100'], '127'],
    [['Rent', 'US$ 20'], ['Food', '100'], '127'],
    [['Rent', 'RMB 20'], ['Food', '100'], '127'],
    [['Rent', 'Rs.1,200.50'], ['Food', '(Rs. 100)'], '1,107.50'],
    [['Pears 5', 'Plums 20'], ['Figs 5', 'Nuts 100'], '127'],
    [['Rent 5', 'Part 20'], ['5', '100'], '107'],
  ])('of a total below %j and %j counts no names', (first, second, total) => {
    const rows = [first, second, ['More', '7']];
    const sum = complex(code('=SUM(ABOVE)'), text('0'));
    expect(totalIn([...rows.map((row) => row.map((one) => text(one))), [text('Sum'), sum]])).toBe(total);
    // The same goes for rows.
    const turned = [0, 1].map((column) => rows.map((row) => text(row[column]!)));
    // The same cells with rows and columns exchanged, the total now at the right end of the second
    // row, have to give the same answer.
    const left = complex(code('=SUM(LEFT)'), text('0'));
    expect(
      totalIn([
        [...turned[0]!, text('Sum')],
        [...turned[1]!, left],
      ]),
    ).toBe(total);
  });

  // An empty cell between 10 and 20 does not end the group, so the first total is 30. The empty
  // row behind that total does: the second one counts 40 alone, and neither the earlier total nor
  // its amounts.
  it('of a total that counts its own group, below the empty row behind another one', () => {
    const sum = complex(code('=SUM(ABOVE)'), text('0'));
    const document = openDocument(cells(text('10'), text(''), text('20'), sum, text(''), text('40'), text(''), sum));
    document.UpdateFields();
    expect(fieldsOf(document).map((field) => field.GetFieldValueText())).toEqual(['30', '40']);
  });

  // The three amounts are 1234.50, 12.50 and 1000, together 2247, written "2.247,00". The
  // semicolon parts arguments because the comma is the decimal sign: A1 and 2 make 1236.50. A
  // picture may be written with either set of signs, but the result uses those of the document.
  it.each([
    ['=SUM(ABOVE)', '2.247,00'],
    ['=COUNT(ABOVE)', '3'],
    ['=SUM(ABOVE)*1,5', '3.370,50'],
    ['=SUM(A1;2) \\# "#.##0,00 €"', '1.236,50 €'],
    ['=SUM(A1;2) \\# "#,##0.00"', '1.236,50'],
    ['=SUM(A1;2) \\# "0,00"', '1236,50'],
  ])('of %s as the document writes numbers, whoever asks for it', (formula, value) => {
    const settings = '<w:decimalSymbol w:val=","/><w:listSeparator w:val=";"/>';
    const body = cells(text('1.234,50 €'), text('12,50'), text('1.000'), complex(code(formula), text('0')));
    const document = openDocument(body, '', undefined, { settings });
    document.UpdateFields();
    expect(fieldsOf(document)[0]!.GetFieldValueText()).toBe(value);
  });

  it('of a total beside which somebody clicks: it is the one that changes, in the signs of the document', () => {
    const settings = '<w:decimalSymbol w:val=","/><w:listSeparator w:val=";"/>';
    const own = '=SUM(ABOVE) \\# "# ##0,00 €"';
    const styles = '<w:docDefaults><w:rPrDefault><w:rPr><w:lang w:val="fr-FR"/></w:rPr></w:rPrDefault></w:docDefaults>';
    const body = cells(text('1 234,50'), complex(code(own), text('0')));
    const document = openDocument(body, '', undefined, { settings, styles });
    const paragraph = fieldsOf(document)[0]!.GetBeginChar()!.GetRun()!.Paragraph!;
    // Puts the cursor into the cell with the total, but behind the field and not in it, as a click
    // beside it would.
    paragraph.SetThisElementCurrent(false);
    paragraph.MoveCursorToEndPos();
    expect(document.getSuggestedFormula()).toBe(own);
    // The two calls go in opposite directions: getPictureCode turns the signs of the document into
    // a neutral picture, getNumberPicture turns such a picture into the signs of the document.
    expect(document.getPictureCode('# ##0,00 €')).toBe('#,##0.00 €');
    const picture = document.getNumberPicture('#,##0.00');
    expect(picture).toBe('# ##0,00');
    document.AddTableCellFormula(`=SUM(ABOVE)*1000 \\# "${picture}"`);
    // The groups may be parted by a special blank, so each kind of blank is made a plain one
    // first. A single value in the list shows that the old total was changed and that no second
    // field was put beside it: 1234.5 * 1000 is 1 234 500,00.
    const shown = fieldsOf(document).map((field) => field.GetFieldValueText().replace(/\s/g, ' '));
    expect(shown).toEqual(['1 234 500,00']);
  });

  // The defaults of the document say Austrian German, while the run in the cell is marked as
  // German of Germany.
  it('of a picture that reads the same in the language at the cursor, where the document has another one', () => {
    const styles = '<w:docDefaults><w:rPrDefault><w:rPr><w:lang w:val="de-AT"/></w:rPr></w:rPrDefault></w:docDefaults>';
    const german = text('1').replace('<w:t>', '<w:rPr><w:lang w:val="de-DE"/></w:rPr><w:t>');
    expect(openDocument(cells(german), '', undefined, { styles }).getNumberPicture('#,##0.00')).toBe('#.##0,00');
  });
});

it('a recipient of a letter decides on the texts that hang on conditions', () => {
  const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
  const code = (text: string): string => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
  const field = (before: string, value: string): string =>
    `${sign('begin')}${before}${sign('separate')}${value}${sign('end')}`;
  // What the merge field says is itself written as code, because it stands inside the code of the
  // condition.
  const own = field(code(' MERGEFIELD sex '), code('m'));
  const condition = field(`${code(' IF ')}${own}${code(' = "m" "Mr" "Ms"')}`, '<w:r><w:t>Mr</w:t></w:r>');
  const document = openDocument(`<w:p>${condition}</w:p>`);
  // The recipients follow each other in the same document. The second answer can be right only if
  // the first merge has left the condition and its inner field in place.
  const shown = ['f', 'm'].map((sex) => {
    document.Update_MailMergeFields([{ sex }]);
    return fieldsOf(document)[0]!.GetFieldValueText();
  });
  expect(shown).toEqual(['Ms', 'Mr']);
});

// The box stands behind a page break and its fields store 17, a number that does not fit this
// short document. After opening, neither field may still need its number changed.
it('numbers the pages of text in shapes, too', () => {
  const code = (name: string): string => `<w:fldSimple w:instr="${name}"><w:r><w:t>17</w:t></w:r></w:fldSimple>`;
  const box = `<w:r><w:pict><v:rect style="position:absolute;width:90pt;height:20pt"><v:textbox><w:txbxContent><w:p>${code('PAGE')}${code('NUMPAGES')}</w:p></w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;
  const broken = '<w:p><w:r><w:t>a</w:t><w:br w:type="page"/></w:r></w:p>';
  const document = openDocument(`${broken}<w:p>${box}</w:p>${broken}<w:p/>`);
  const text = document.GetAllDrawingObjects()[0]!.GetAllParagraphs({ All: true })[0]!;
  const isStale = ({ SeparateChar }: CComplexField): boolean =>
    SeparateChar!.UpdatePageCount(0, g_oTextMeasurer, text.Get_CompiledPr2(false).TextPr);
  expect(text.GetAllFields().map(isStale)).toEqual([false, false]);
});

// The first box has no size of its own and follows the text, the second one brings its size with
// its form data.
it('draws the boxes of older forms as large as their text, or as they say', () => {
  const document = doc([100, 100], p('', field('FORMCHECKBOX', '')), p('', field('FORMCHECKBOX')));
  const [auto, fixed] = fieldsOf(laidOut(document));
  const data = new FFData();
  data.initCheckBox();
  Object.assign(data.checkBox!, { size: 80, default: true });
  fixed!.GetBeginChar()!.ffData = data;
  // The form data were put straight into the character, past the means by which the paragraph
  // learns of changes. Without this call the next layout could go on using the old width.
  (document.Content[1] as Paragraph).OnContentChange();
  laidOut(document);
  // A box is drawn at the separator where there is one and at the end character otherwise, and the
  // second field was made without a value.
  const sizes = [auto!.GetSeparateChar()!, fixed!.GetEndChar()!].map((char) => char.GetWidth());
  expect(sizes[0]).toBeCloseTo(Math.min(...sizes), 5);
  expect(sizes[1]! / sizes[0]!).toBeGreaterThan(2);
  const { Ascent, Descent } = (document.Content[1] as Paragraph).Lines[0]!.Metrics;
  // The line has to grow with the box, or the box would reach into the lines around it.
  expect(Ascent + Descent).toBeGreaterThan(0.9 * sizes[1]!);
  const lines: number[] = [];
  const canvas = new CGraphicsBase();
  // Counts the strokes that are drawn inside the box: the form is checked by default, and the mark
  // takes two lines.
  canvas._l = (x) => lines.push(x);
  fixed!.GetEndChar()!.Draw(0, 0, canvas);
  expect(lines).toHaveLength(2);
  // The copy needs form data of its own, otherwise unchecking it would change the original. It
  // also shows that a set state goes before the default, which alone makes the original checked.
  const copy = fixed!.GetBeginChar()!.Copy().ffData!;
  copy.checkBox!.checked = false;
  expect([copy.isCheckBoxChecked(), data.isCheckBoxChecked()]).toEqual([false, true]);
});

// The flags stand at the front and tell which parts follow, so data without any parts write 0.
it.each<[object, number]>([
  [{ name: 'a' }, 256],
  [{}, 0],
  [{ helpText: { type: 0, val: 'x' }, tabIndex: 2, textInput: { maxLength: 3 } }, 64 + 1024 + 2048],
])('form data %j travel under the flags %i', (plain, flags) => {
  const data = new FFData();
  data.Set_FromObject(plain);
  const memory = new CMemory();
  data.Write_ToBinary(memory);
  // The buffer may be longer than what was written, so it is cut at the current position.
  const stream = new FT_Stream2(memory.GetData().slice(0, memory.GetCurPosition()));
  expect(stream.GetLong()).toBe(flags);
  // Reading the flags has moved the stream on, and the form data have to be read from their
  // beginning.
  stream.Seek2(0);
  const read = new FFData();
  read.Read_FromBinary(stream);
  expect(read.Is_Equal(data)).toBe(true);
});

it('is shaded while the cursor is in it', () => {
  const document = laidOut(doc([100, 100], p('a', field('REF here', 'old')), p('b')));
  const shaded = (): number => {
    const widths: number[] = [];
    const canvas = new CGraphicsBase();
    // Shading is drawn as rectangles, whose widths are noted here; those without a width show
    // nothing and are left out of the count.
    canvas.rect = (_x, _y, width) => widths.push(width);
    document.shadeCurrentField();
    document.DrawPage(0, canvas);
    return widths.filter((width) => width > 0).length;
  };
  document.MoveCursorToStartPos();
  const before = shaded();
  // The first step passes "a", the second one enters the field. At the end the cursor is in the
  // other paragraph, where the shading has to be gone again.
  document.MoveCursorRight(false, false);
  document.MoveCursorRight(false, false);
  const inside = shaded();
  document.MoveCursorToEndPos();
  expect([before, inside, shaded()]).toEqual([0, 1, 0]);
});

// Until the update the field is live and shows 09:05, the time set as that of the opening, in
// place of "old". The update writes the current time into the stored value, and from then on the
// field shows that.
it('a time is that of the opening until it is brought up to date, and the stored one stays', () => {
  const document = doc([100, 100], p('', field('TIME \\@ "HH:mm"', 'old')));
  document.openedAt = Date.UTC(2020, 0, 2, 9, 5);
  laidOut(document);
  const [time] = fieldsOf(document);
  expect([time!.liveValue(), values(document)]).toEqual(['09:05', ['old']]);
  document.UpdateFields();
  expect([time!.isLive(), values(document)[0]]).toEqual([false, expect.stringMatching(/^\d\d:\d\d$/)]);
});

it('a locked time keeps what it says, and so does its copy', () => {
  const document = openDocument(
    ['0', '1']
      .map(
        (lock) =>
          `<w:p><w:fldSimple w:instr="TIME \\@ HH:mm" w:fldLock="${lock}"><w:r><w:t>old</w:t></w:r></w:fldSimple></w:p>`,
      )
      .join(''),
  );
  // The locked paragraph is the second one, and its copy goes behind it. The lock has to be copied
  // as well, or the third field would show the time.
  document.AddToContent(2, document.Content[1]!.Copy(document));
  document.openedAt = Date.UTC(2020, 0, 2, 9, 5);
  laidOut(document);
  expect(fieldsOf(document).map((field) => field.shownText())).toEqual(['09:05', 'old', 'old']);
});

// Formatting the value adds \* MERGEFORMAT to the code, which makes later updates keep the look.
// Formatting it twice must still add the switch once.
it.each<[string, (document: CDocument) => void]>([
  [
    'twice by hand',
    (document) => {
      document.SwitchText('Bold');
      document.SwitchText('Italic');
    },
  ],
  ['by a larger size', (document) => document.StepFontSize(true)],
  [
    'like other text',
    (document) => document.ApplyFormatting(new CTextFormattingPasteData(Object.assign(new CTextPr(), { Bold: true }))),
  ],
])('a reference that is formatted keeps that look from then on: %s', (_name, format) => {
  const document = laidOut(doc([100, 100], p('a', field('REF here', 'old'))));
  const [reference] = fieldsOf(document);
  reference!.SelectFieldValue();
  format(document);
  laidOut(document);
  expect(reference!.GetInstructionLine()).toBe('REF here \\* MERGEFORMAT ');
});

it('references in a line that is made bold stay so when they are brought up to date', () => {
  const document = laidOut(
    doc(
      [100, 100],
      p('some text', mark('here')),
      p('see ', field('REF here', 'old')),
      p('x', field('REF here', 'old')),
    ),
  );
  // Takes in the second paragraph alone, so the same reference in the third one shows what happens
  // without formatting.
  document.SelectRange(1, 1);
  document.SwitchText('Bold');
  expect(document.GetSelectedText(false)?.trim()).toBe('see old');
  document.RemoveSelection();
  document.UpdateFields();
  // The source is plain, so after the update the bold of the second line can come only from the
  // look that the reference has kept.
  expect(document.Content.map((one) => runsOf(one as Paragraph))).toEqual([
    'some text',
    'b:see |b:some text',
    'x|some text',
  ]);
});

it('references that are formatted together with their source, or have several looks, go on taking those of it', () => {
  const addItalic = (paragraph: Paragraph): void => {
    const run = paragraph.createRun();
    run.SetItalic(true);
    run.AddText('2');
    // Index 2 is still before the end of the bookmark, so the source has two looks: "CO" and an
    // italic "2".
    paragraph.AddToContent(2, run);
  };
  const document = laidOut(doc([100, 100], p('CO', mark('here', addItalic)), p('see ', field('REF here', 'old'))));
  // The first round makes both lines bold, source and reference alike. The second underlines the
  // line of the reference alone; its value has several looks, so the update takes those of the
  // source again and the underline stays just on "see ".
  for (const from of [0, 1]) {
    document.SelectRange(from, 1);
    document.SwitchText(from === 0 ? 'Bold' : 'Underline');
    document.RemoveSelection();
    document.UpdateFields();
  }
  expect(document.Content.map((one) => runsOf(one as Paragraph))).toEqual(['b:CO|bi:2', 'bu:see |b:CO|bi:2']);
});

// The second entry of each pair is the outline level of the paragraph, 0 for plain text. Plain
// paragraphs count apart from headings, so the first of them is 1 again, and different kinds of
// fields share the counts: after one heading AUTONUMLGL goes on with 2, then 2.1 a level below,
// where AUTONUMOUT follows with B.
it('counts the paragraphs that fields number, anew below each heading', () => {
  const numbers = new AutoNumbers();
  const shown = [
    ['AUTONUM', 1],
    ['AUTONUM', 0],
    ['AUTONUM \\s )', 0],
    ['AUTONUMLGL', 1],
    ['AUTONUMLGL', 2],
    ['AUTONUMOUT', 2],
    ['PAGE', 2],
    ['LISTNUM', 0],
    ['LISTNUM NumberDefault \\l 2', 0],
    ['LISTNUM \\l 2 \\s 5', 0],
    ['LISTNUM', 0],
    ['LISTNUM "LegalDefault" \\l 2', 0],
    ['LISTNUM Own', 0],
  ] as const;
  // In lists a deeper level starts with a), \s 5 jumps to e), and the next number of the first
  // level is 2). The legal list counts for itself, beginning with 1.1. Fields that number nothing,
  // and lists with unknown names, give undefined.
  expect(shown.map(([code, level]) => numbers.next(` ${code} `, level))).toEqual([
    ...['1.', '1.', '2)', '2.', '2.1.', 'B.', undefined],
    ...['1)', 'a)', 'e)', '2)', '1.1.', undefined],
  ]);
});
