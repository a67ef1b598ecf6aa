/*
 * Feeds instruction lines to the parser and checks the typed instruction that comes back: its
 * kind, its arguments and its switches. Each line gets a new parser, so nothing carries over from
 * one to the next. The later cases also go the other way: a table of contents is written out and
 * read again, and cross references are built from plain arguments.
 */
import { describe, expect, it } from 'vitest';
import * as types from '../../common/base/codes/fieldTypes.ts';
import { CFieldInstructionParser } from './CFieldInstructionParser.ts';
import type { CFieldInstructionFORMULA } from './instructions/CFieldInstructionFORMULA.ts';
import type { CFieldInstructionSTYLEREF } from './instructions/CFieldInstructionSTYLEREF.ts';
import { CFieldInstructionTOC } from './instructions/CFieldInstructionTOC.ts';
import type { CFieldInstructionTIME } from './instructions/plainInstructions.ts';
import {
  type CFieldInstructionHYPERLINK,
  type CFieldInstructionPAGEREF,
  type FieldInstructionREF,
  getRefInstruction,
} from './instructions/referenceInstructions.ts';

/**
 * The cast is unchecked: the caller names the class that it expects, and a line of another kind
 * would still compile.
 */
const parse = <T>(line: string): T => new CFieldInstructionParser().GetInstructionClass(line) as T;

describe('a field code', () => {
  // Blank codes and unknown words fall back to REF. The name counts as a whole word in any case,
  // so PAGES is not PAGE.
  it.each([
    ['', types.fieldtype_REF],
    ['   ', types.fieldtype_REF],
    [' page ', types.fieldtype_PAGE],
    ['Page \\* MERGEFORMAT', types.fieldtype_PAGE],
    ['PAGES', types.fieldtype_REF],
    ['=', types.fieldtype_FORMULA],
    ['seq Figure \\* ARABIC', types.fieldtype_SEQ],
    ['TOC \\o "1-3" \\h', types.fieldtype_TOC],
  ])('%j is of its kind', (line, type) => {
    expect(parse<FieldInstructionREF>(line).GetType()).toBe(type);
  });

  it('reads quoted words, and stops at an argument where its switch does', () => {
    const ref = parse<FieldInstructionREF>('REF "my mark" \\h');
    expect([ref.GetBookmarkName(), ref.GetHyperlink()]).toEqual(['my mark', true]);
    const link = parse<CFieldInstructionHYPERLINK>('HYPERLINK "http://a" \\o "say \\"hello\\" now" \\l here');
    expect([link.GetValue(), link.GetToolTip(), link.GetAnchor()]).toEqual(['http://a', 'say "hello" now', 'here']);
    // An unclosed quote runs to the end of the line and takes the switch with it. In the next line
    // a quoted part joins the letters before it, and its closing quote ends the word: the f is
    // dropped.
    expect(parse<FieldInstructionREF>('REF "no end \\h').GetBookmarkName()).toBe('no end \\h');
    expect(parse<FieldInstructionREF>('REF abc"d e"f').GetBookmarkName()).toBe('abcd e');
  });

  it('takes a page reference only from before its switches', () => {
    // A name after the switch is left out, yet the switch itself still counts.
    const names = ['PAGEREF \\p _Ref5', 'PAGEREF _Ref5 \\p'].map((line) => parse<CFieldInstructionPAGEREF>(line));
    expect(names.map((one) => [one.GetBookmarkName(), one.IsPositionRelative()])).toEqual([
      [null, true],
      ['_Ref5', true],
    ]);
  });

  // Only one of the two is set: 3 becomes a level, while 0 and 12 stay names, as strings.
  it.each([
    ['STYLEREF 0', '0', null],
    ['STYLEREF 3', null, 3],
    ['STYLEREF 12', '12', null],
    ['STYLEREF "Heading 1" \\l', 'Heading 1', null],
  ])('%s names a style or a level', (line, name, level) => {
    const { StyleName, OutlineLvl } = parse<CFieldInstructionSTYLEREF>(line);
    expect([StyleName, OutlineLvl]).toEqual([name, level]);
  });

  it('gathers a formula from words, and the last format', () => {
    // Spaces go and letters become capitals; of two number formats, 0.00 wins as the later.
    const formula = parse<CFieldInstructionFORMULA>('= a1 + b1 \\# 0 \\# "0.00" \\* MERGEFORMAT');
    expect([formula.Formula, formula.FormatCode, formula.isMergeFormat()]).toEqual(['A1+B1', '0.00', true]);
    expect(parse<CFieldInstructionFORMULA>('=2*3 \\#"0.0"').FormatCode).toBe('0.0');
  });

  it.each([
    'TIME \\@ "dd MMMM yyyy" \\* MERGEFORMAT',
    'TIME \\@"dd MMMM yyyy" \\*MERGEFORMAT',
    'TIME \\@ “dd MMMM yyyy” \\* MERGEFORMAT',
  ])('keeps the format of a date in %s', (line) => {
    const time = parse<CFieldInstructionTIME>(line);
    expect([time.GetFormat(), time.isMergeFormat()]).toEqual(['dd MMMM yyyy', true]);
  });

  it('takes no quoted word for a switch: paths of a network begin like one', () => {
    // The string holds four backslashes, then srv and two more; all come back as they were, still
    // doubled.
    const path = '\\\\\\\\srv\\\\a b.docx';
    expect(parse<CFieldInstructionHYPERLINK>(`HYPERLINK "${path}" \\o tip`).GetLink()).toBe(path);
  });

  it('writes a table of contents so that it reads the same', () => {
    const toc = parse<CFieldInstructionTOC>('TOC \\o "1-3" \\h \\z \\u \\n "2-3" \\p "." \\t "Title,1,Quote"');
    expect(toc.Styles).toEqual([
      { Name: 'Title', Lvl: 1 },
      { Name: 'Quote', Lvl: 1 },
    ]);
    // Compares what was read, not the text, so the written line may differ in form.
    const again = parse<CFieldInstructionTOC>(toc.ToString());
    expect(again).toEqual(toc);
    const styles = new CFieldInstructionTOC();
    // Quote, last and without a level, gets 1, but Title, followed by another name, gets none.
    styles.SetStylesArrayRaw('Heading 1,1,Title,Quote');
    expect(styles.Styles.map(({ Name, Lvl }) => [Name, Lvl])).toEqual([
      ['Heading 1', 1],
      ['Title', undefined],
      ['Quote', 1],
    ]);
    // With a semicolon as separator the comma belongs to the name. The call replaces the earlier
    // styles.
    styles.SetStylesArrayRaw('Heading 1,h1;2');
    expect(styles.Styles).toEqual([{ Name: 'Heading 1,h1', Lvl: 2 }]);
  });

  it('is made for cross references', () => {
    expect(getRefInstruction('', 0, true, false)).toBe(null);
    // The match is exact, down to the two spaces before \p.
    expect(getRefInstruction('_Ref1', 4, false, true, '-')).toBe(' REF _Ref1 \\w  \\p \\d -');
    expect(getRefInstruction('_Ref1', 1, true, false)).toBe(' PAGEREF _Ref1 \\h');
  });
});
