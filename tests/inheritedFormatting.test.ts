/*
 * Checks which place decides when several places of a Word file format the same text or paragraph.
 * The tests put small pieces of XML into a generated document, open it and read the compiled
 * properties back through reader functions. One table of cases serves several tests: a builder
 * spreads the pieces over defaults, styles, list level and direct formatting, and a comparer
 * collects a line for each property that came out wrong. The later tests build their own documents
 * and look at pasted and cleared formatting, table looks, default styles and strikethrough, some
 * of them through a save and a reopening.
 */
import { beforeAll, expect, test } from 'vitest';
import { highlight_None } from '#pravik/common/base/codes/textFormatting.ts';
import type { CParaPr } from '#pravik/common/formatting/paragraph/CParaPr.ts';
import { CTextFormattingPasteData } from '#pravik/common/formatting/text/CTextFormattingPasteData.ts';
import type { CTextPr } from '#pravik/common/formatting/text/CTextPr.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { letterScaleOf } from '#pravik/word/run/letterScale.ts';
import type { ParaRun } from '#pravik/word/run/ParaRun.ts';
import type { CTable } from '#pravik/word/table/CTable.ts';
import { useFontPack } from './fontPack.ts';
import { openDocument, run, section, table } from './openedDocument.ts';
import { filesOf, open, save, textOf } from './savedDocument.ts';

// Every property through every place that can set it: each place alone, and each over every one before it.

beforeAll(useFontPack);

/**
 * The two strings are rival settings of one property. They must read back as different values,
 * because faults() reports a case whose two sides look the same.
 */
type Case<Pr> = readonly [one: string, other: string, read: (pr: Pr) => unknown];
/**
 * Compares lengths to a hundredth, so that conversion between units can't fail a case: 1.7639 and
 * 1.76 both give 176. A length that is not set counts as 0.
 */
const round = (value = 0): number => Math.round(value * 100);

/**
 * The keys serve as names in the messages of faults(). All first strings are applied together, and
 * so are all second ones, so two cases must not set the same thing. Some readers return just what
 * tells the two sides apart: color asks whether a Unifill is there, and highlight whether the
 * value is highlight_None.
 */
const ofText: Readonly<Record<string, Case<CTextPr>>> = {
  fonts: [
    '<w:rFonts w:ascii="Arial" w:eastAsia="Courier" w:cs="Courier"/>',
    '<w:rFonts w:asciiTheme="majorHAnsi" w:eastAsia="Arial" w:cs="Arial"/>',
    ({ RFonts: { Ascii, EastAsia, CS } }) => [Ascii, EastAsia, CS].map((font) => font?.Name),
  ],
  size: ['<w:sz w:val="30"/>', '<w:sz w:val="40"/>', (pr) => pr.FontSize],
  complexSize: ['<w:szCs w:val="30"/>', '<w:szCs w:val="40"/>', (pr) => pr.FontSizeCS],
  color: ['<w:color w:val="FF0000"/>', '<w:color w:val="FF00" w:themeColor="accent1"/>', (pr) => Boolean(pr.Unifill)],
  underline: ['<w:u w:val="double"/>', '<w:u w:val="single"/>', (pr) => [pr.Underline, pr.UnderlineKind]],
  highlight: ['<w:highlight w:val="red"/>', '<w:highlight w:val="none"/>', (pr) => pr.HighLight === highlight_None],
  shading: ['<w:shd w:val="clear" w:fill="F00000"/>', '<w:shd w:val="clear" w:fill="F0"/>', (pr) => pr.Shd?.Fill?.r],
  spacing: ['<w:spacing w:val="20"/>', '<w:spacing w:val="40"/>', (pr) => round(pr.Spacing)],
  position: ['<w:position w:val="4"/>', '<w:position w:val="8"/>', (pr) => round(pr.Position)],
  raised: ['<w:vertAlign w:val="superscript"/>', '<w:vertAlign w:val="baseline"/>', (pr) => pr.VertAlign],
  language: ['<w:lang w:val="de-DE"/>', '<w:lang w:val="fr-FR"/>', (pr) => pr.Lang.Val],
  dstrike: ['<w:dstrike/>', '<w:dstrike w:val="0"/>', (pr) => pr.DStrikeout],
  rtl: ['<w:rtl/>', '<w:rtl w:val="0"/>', (pr) => pr.RTL],
  border: ['<w:bdr w:val="single" w:sz="4"/>', '<w:bdr w:val="none"/>', (pr) => pr.Bdr?.Value],
  width: ['<w:w w:val="150"/>', '<w:w w:val="80"/>', letterScaleOf],
};

/** What a style of another kind takes away when it gives it again. */
const emphases: Readonly<Record<string, Case<CTextPr>>> = {
  bold: ['<w:b/>', '<w:b w:val="0"/>', (pr) => pr.Bold],
  complexBold: ['<w:bCs/>', '<w:bCs w:val="0"/>', (pr) => pr.BoldCS],
  italic: ['<w:i/>', '<w:i w:val="0"/>', (pr) => pr.Italic],
  caps: ['<w:caps/>', '<w:caps w:val="0"/>', (pr) => pr.Caps],
  strike: ['<w:strike/>', '<w:strike w:val="0"/>', (pr) => pr.Strikeout],
  vanish: ['<w:vanish/>', '<w:vanish w:val="0"/>', (pr) => pr.Vanish],
};

/**
 * Both sides of spacing give the same w:line of 480, so there the rule, auto or exact, has to
 * follow the deciding place as well. The readers of indents and spacing return several values at
 * once, and one wrong value among them makes the whole case a fault.
 */
const ofParagraph: Readonly<Record<string, Case<CParaPr>>> = {
  indents: [
    '<w:ind w:left="100" w:right="100" w:hanging="100"/>',
    '<w:ind w:left="900" w:right="900" w:firstLine="900"/>',
    ({ Ind: { Left, Right, FirstLine } }) => [Left, Right, FirstLine].map(round),
  ],
  spacing: [
    '<w:spacing w:before="100" w:after="100" w:line="480" w:lineRule="auto"/>',
    '<w:spacing w:before="900" w:after="900" w:line="480" w:lineRule="exact"/>',
    ({ Spacing: { Before, After, Line, LineRule } }) => [...[Before, After, Line].map(round), LineRule],
  ],
  align: ['<w:jc w:val="center"/>', '<w:jc w:val="both"/>', (pr) => pr.Jc],
  keepNext: ['<w:keepNext/>', '<w:keepNext w:val="0"/>', (pr) => pr.KeepNext],
  keepLines: ['<w:keepLines/>', '<w:keepLines w:val="0"/>', (pr) => pr.KeepLines],
  widows: ['<w:widowControl w:val="0"/>', '<w:widowControl/>', (pr) => pr.WidowControl],
  outline: ['<w:outlineLvl w:val="1"/>', '<w:outlineLvl w:val="2"/>', (pr) => pr.OutlineLvl],
  bidi: ['<w:bidi/>', '<w:bidi w:val="0"/>', (pr) => pr.Bidi],
  numbers: ['<w:suppressLineNumbers/>', '<w:suppressLineNumbers w:val="0"/>', (pr) => pr.SuppressLineNumbers],
  hyphens: ['<w:suppressAutoHyphens/>', '<w:suppressAutoHyphens w:val="0"/>', (pr) => pr.SuppressAutoHyphens],
  shading: ['<w:shd w:val="clear" w:fill="F00000"/>', '<w:shd w:val="clear" w:fill="F0"/>', (pr) => pr.Shd?.Fill?.r],
  border: [
    '<w:pBdr><w:top w:val="single" w:sz="8"/></w:pBdr>',
    '<w:pBdr><w:top w:val="none"/></w:pBdr>',
    (pr) => pr.Brd.Top?.Value,
  ],
};

/**
 * These are the keys under which compile() looks up XML. A name that is missing from the given
 * record leaves that place without formatting.
 */
type Place = 'defaults' | 'table' | 'base' | 'style' | 'level' | 'characterBase' | 'character' | 'direct';
/**
 * The order matters: it runs from the weakest place to the strongest, and faults() sets each place
 * against its neighbour on the left. There is no level here because compile() reads that place for
 * paragraphs alone.
 */
const placesOfText: readonly Place[] = ['defaults', 'table', 'base', 'style', 'characterBase', 'character', 'direct'];
/**
 * Character styles hold no paragraph formatting, so their two places are missing. The level of the
 * list stands between the paragraph style and the paragraph itself, which is the rank the second
 * test checks.
 */
const placesOfParagraph: readonly Place[] = ['defaults', 'table', 'base', 'style', 'level', 'direct'];

/** The formatting of one text for which every place says what is given. */
function compile(text: Partial<Record<Place, string>>, paragraph: Partial<Record<Place, string>>) {
  // A place without formatting still gets an empty element, so the structure of the file is the
  // same for each combination.
  const rPr = (place: Place): string => `<w:rPr>${text[place] ?? ''}</w:rPr>`;
  // What comes in as more stands in front, which puts the style and the list of a paragraph before
  // its other properties.
  const pPr = (place: Place, more = ''): string => `<w:pPr>${more}${paragraph[place] ?? ''}</w:pPr>`;
  const style = (type: string, id: string, base: string, more: string): string =>
    `<w:style w:type="${type}" w:styleId="${id}"><w:name w:val="${id}"/><w:basedOn w:val="${base}"/>${more}</w:style>`;
  // Style P builds on B and B on Normal, so 'base' and 'style' are two steps of one chain. D and C
  // do the same for characters. T is the table style.
  const styles = `<w:docDefaults><w:rPrDefault>${rPr('defaults')}</w:rPrDefault><w:pPrDefault>${pPr('defaults')}</w:pPrDefault></w:docDefaults>
    <w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/></w:style>
    ${style('paragraph', 'B', 'Normal', pPr('base') + rPr('base'))}${style('paragraph', 'P', 'B', pPr('style') + rPr('style'))}
    ${style('character', 'D', '', rPr('characterBase'))}${style('character', 'C', 'D', rPr('character'))}
    ${style('table', 'T', '', pPr('table') + rPr('table'))}`;
  const numbering = `<w:abstractNum w:abstractNumId="1"><w:lvl w:ilvl="0">${pPr('level')}</w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="1"/></w:num>`;
  // The paragraph joins the list just when the level has something to say. Otherwise the cases
  // without a level would go through numbering too.
  const list = paragraph.level ? '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>' : '';
  // The run names style C even if that style is empty, so 'character' and 'characterBase' reach
  // the letter without direct formatting.
  const letter = `<w:r><w:rPr><w:rStyle w:val="C"/>${text.direct ?? ''}</w:rPr><w:t>x</w:t></w:r>`;
  const content = `<w:p>${pPr('direct', `<w:pStyle w:val="P"/>${list}`)}${letter}</w:p>`;
  // The paragraph sits in a cell of a table with style T, as the place 'table' could not reach it
  // anywhere else.
  const body = `<w:tbl><w:tblPr><w:tblStyle w:val="T"/></w:tblPr><w:tblGrid><w:gridCol w:w="5000"/></w:tblGrid><w:tr><w:tc><w:tcPr/>${content}</w:tc></w:tr></w:tbl><w:p/>`;
  const document = openDocument(body, '', section(), { styles, numbering });
  // Goes from the table to its first row, then to the first cell and to the content of that cell.
  const cell = (document.Content[0] as CTable).Content[0]!.Content[0]!.Content;
  const written = cell.Content[0] as Paragraph;
  return { paragraph: written.Get_CompiledPr2(false).ParaPr, text: (written.Content[0] as ParaRun).getCompiledPr() };
}

/** Where a place doesn't decide over the one before it. */
function faults<Pr>(
  cases: Readonly<Record<string, Case<Pr>>>,
  places: readonly Place[],
  read: (given: Partial<Record<Place, string>>) => Pr,
): string[] {
  // Joins the XML of all cases into one string for each side, so a single document tests all
  // properties at once: whole[0] holds the first strings and whole[1] the second ones.
  const whole = [0, 1].map((side) =>
    Object.values(cases)
      .map((one) => one[side])
      .join(''),
  ) as [string, string];
  // The values that direct formatting alone produces are the measure for the other places. Nothing
  // has to be written down by hand, but a value that is read wrongly in the same way everywhere
  // goes unnoticed here.
  const wanted = whole.map((direct) => read({ direct }));
  const found: string[] = [];
  for (const [at, place] of places.entries()) {
    // Both sides take their turn on top. For bold this checks that a place can switch it on over
    // an "off" and also off over an "on".
    for (const side of [0, 1] as const) {
      // For the first place this is undefined. The spread below then adds nothing, and that place
      // is tested alone.
      const before = places[at - 1];
      // The weaker neighbour gets the opposite side. With 'style' at index 3 and side 0, 'base'
      // holds whole[1] and 'style' holds whole[0], so each property must read like wanted[0].
      const result = read({ ...(before && { [before]: whole[1 - side] }), [place]: whole[side] });
      for (const [name, [, , value]] of Object.entries(cases)) {
        // Values are compared as JSON because some readers return arrays, which would differ by
        // identity.
        const [one, other, actual] = [wanted[side]!, wanted[1 - side]!, result].map((pr) => JSON.stringify(value(pr)));
        // Equal values on both sides are a fault as well: such a case would pass whichever place
        // had won.
        if (one === other || actual !== one) found.push(`${name}: ${before} < ${place}`);
      }
    }
  }
  return found;
}

test('text takes each property from the nearest place that sets it', () => {
  // An empty list is expected instead of a plain yes or no, so a failure names each property with
  // the two places concerned.
  expect(faults({ ...ofText, ...emphases }, placesOfText, (given) => compile(given, {}).text)).toEqual([]);
});

test('paragraphs do so too, and a list comes between their styles and their own formatting', () => {
  expect(faults(ofParagraph, placesOfParagraph, (given) => compile({}, given).paragraph)).toEqual([]);
});

test('an emphasis in a style takes away that of a style of another kind', () => {
  const all = Object.values(emphases);
  const on = all.map(([one]) => one).join('');
  // Switches on all six emphases in the given places. The set folds their values together, so a
  // single entry in the result means that all six agree.
  const shown = (...places: Place[]): unknown[] => {
    const { text } = compile(Object.fromEntries(places.map((place) => [place, on])), {});
    return [...new Set(all.map(([, , read]) => read(text)))];
  };
  // Paragraph and character style are different kinds, and "on" in both cancels out. The table
  // style does the same with a paragraph style in the next line.
  expect(shown('style', 'character')).toEqual([false]);
  expect(shown('table', 'style')).toEqual([false]);
  // The third kind turns the emphasis on again: on, off, on.
  expect(shown('table', 'style', 'character')).toEqual([true]);
  // B and P are both paragraph styles. Within one kind the nearer style replaces the other, so
  // nothing cancels.
  expect(shown('base', 'style')).toEqual([true]);
  // The document defaults are no style and take no part in the switching. Neither does direct
  // formatting in the next line, which sets its value whatever the styles add up to.
  expect(shown('defaults', 'character')).toEqual([true]);
  expect(shown('style', 'character', 'direct')).toEqual([true]);
});

test('clearing takes all formatting of text away but its highlight, and a copy of formatting brings all along', () => {
  // How a script is written is no formatting.
  const looks = Object.entries({ ...ofText, ...emphases }).filter(([name]) => name !== 'language' && name !== 'rtl');
  // The source carries the first side of each case and the target the second, so a property that
  // the paste forgets keeps a visibly different value.
  const places = [0, 1].map((side) => {
    const document = openDocument(`<w:p>${run('a', looks.map(([, one]) => one[side as 0 | 1]).join(''))}</w:p>`);
    return document.Content[0] as Paragraph;
  });
  const [source, target] = places as [Paragraph, Paragraph];
  const plain = openDocument(`<w:p>${run('a')}</w:p>`).Content[0] as Paragraph;
  // Returns the values under their names, so that a failed comparison shows which property
  // differs.
  const shown = (paragraph: Paragraph): object => {
    const textPr = (paragraph.Content[0] as ParaRun).getCompiledPr();
    return Object.fromEntries(looks.map(([name, [, , read]]) => [name, read(textPr)]));
  };
  target.SelectAll();
  target.PasteFormatting(new CTextFormattingPasteData(source.GetDirectTextPr()));
  expect(shown(target)).toEqual(shown(source));
  target.ClearParagraphFormatting(false, true);
  // The red highlight that was pasted survives the clearing. Its reader asks for highlight_None
  // and so gives false, whatever it gives for plain text.
  expect(shown(target)).toEqual({ ...shown(plain), highlight: false });
});

test('only the last row of a table that is opened looks like one', () => {
  const styles =
    '<w:style w:type="table" w:styleId="T"><w:name w:val="T"/><w:tblStylePr w:type="lastRow"><w:rPr><w:b/></w:rPr></w:tblStylePr></w:style>';
  const row = `<w:tr>${`<w:tc><w:tcPr/><w:p>${run('a')}</w:p></w:tc>`.repeat(2)}</w:tr>`;
  // The style defines bold for the last row, and w:lastRow in the table's look asks for it. Three
  // rows of two cells leave a first and a middle row that must stay plain.
  const body = `<w:tbl><w:tblPr><w:tblStyle w:val="T"/><w:tblLook w:lastRow="1"/></w:tblPr><w:tblGrid/>${row.repeat(3)}</w:tbl><w:p/>`;
  const [opened] = openDocument(body, '', section(), { styles }).Content as [CTable];
  const isBold = ({ Content }: Paragraph): boolean => (Content[0] as ParaRun).getCompiledPr().Bold === true;
  const looks = opened.Content.map((one) => one.Content.map((cell) => isBold(cell.Content.Content[0] as Paragraph)));
  expect(looks).toEqual([
    [false, false],
    [false, false],
    [true, true],
  ]);
});

test('the default styles of a file count by whatever name, and are the default ones after it was saved', () => {
  // Anything passed as more lands among the attributes, so it has to end with a space.
  const style = (type: string, name: string, look: string, more = ''): string =>
    `<w:style w:type="${type}" ${more}w:styleId="${name}"><w:name w:val="${name}"/>${look}</w:style>`;
  const red = '<w:shd w:val="clear" w:fill="FF0000"/>';
  // Normal is a decoy: it has the familiar name and a size of 99, but no default mark. Standard
  // has the mark, and its 28 half-points are the 14 points expected below.
  const styles = [
    style('paragraph', 'Normal', '<w:rPr><w:sz w:val="99"/></w:rPr>'),
    style('paragraph', 'Standard', '<w:rPr><w:rFonts w:ascii="Arial"/><w:sz w:val="28"/></w:rPr>', 'w:default="1" '),
    style('character', 'Zeichen', '', 'w:default="1" '),
    style('table', 'Tabelle', `<w:tblPr>${red}</w:tblPr>`, 'w:default="1" '),
    style('numbering', 'Keine', '', 'w:default="1" '),
  ].join('');
  let document = openDocument(`<w:p>${run('text')}</w:p>${table(`<w:p>${run('cell')}</w:p>`)}`, '', section(), {
    styles,
  });
  // The same checks run on the opened file and on its saved copy. The name of the round is part of
  // the compared value, so a failure tells which one it was.
  for (const round of ['opened', 'saved']) {
    const [first, cell] = document.GetAllParagraphs({ All: true }) as [Paragraph, Paragraph];
    const { RFonts, FontSize } = first.Get_CompiledPr2(false).TextPr;
    const styleOf = (id: string | null): string | null => (id && document.Styles!.GetName(id)) ?? null;
    const { Paragraph, Character, Table, Numbering } = document.Styles!.Default;
    expect([round, RFonts.Ascii?.Name, FontSize, [Paragraph, Character, Table, Numbering].map(styleOf)]).toEqual([
      round,
      'Arial',
      14,
      ['Standard', 'Zeichen', 'Tabelle', 'Keine'],
    ]);
    // The paragraph in the table names no style either and has to get its size from the same
    // default.
    expect(cell.Get_CompiledPr2(false).TextPr.FontSize).toBe(14);
    const { Styles } = document;
    expect(Styles!.Get(Styles!.GetDefaultHeading(0))!.BasedOn).toBe(Paragraph);
    // One mark for each of the four kinds. A fifth would mean that a second default style had been
    // written beside those of the file.
    expect(textOf(filesOf(document), 'word/styles.xml').match(/w:default="1"/g)).toHaveLength(4);
    document = open(save(document));
  }
});

test('a single line through text says nothing of double ones, unless a style has one', () => {
  const styles = '<w:style w:type="character" w:styleId="D"><w:name w:val="D"/><w:rPr><w:dstrike/></w:rPr></w:style>';
  const body = `<w:p>${run('a')}${run('b', '<w:dstrike/>')}${run('c', '<w:rStyle w:val="D"/>')}</w:p>`;
  // The round trip comes first, so the edit works on a document that has been written and read
  // once.
  const document = open(save(openDocument(body, '', section(), { styles })));
  document.SelectAll();
  // Gives one string for each run, holding its strike and dstrike elements. The piece in front of
  // the first run is dropped.
  const lines = (): string[] =>
    textOf(filesOf(document), 'word/document.xml')
      .split('<w:r>')
      .slice(1)
      .map((text) => (text.match(/<w:d?strike[^>]*>/g) ?? []).join(''));
  const before = lines();
  document.FormatText({ Strikeout: true, DStrikeout: false });
  // The second run had its own double line, and removing that is enough. The third gets it from
  // style D, so it needs an explicit 0, or the style would show through again.
  expect(lines()).toEqual(['<w:strike/>', '<w:strike/>', '<w:strike/><w:dstrike w:val="0"/>']);
  document.Document_Undo();
  expect(lines()).toEqual(before);
});
