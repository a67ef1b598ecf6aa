/*
 * Checks what the labels of chart points say, how label settings combine and are stored, and how
 * text formatting reaches a chart title. The tests build a chart from generated chart text and
 * change or question the resulting objects directly. A label tested for its text is first tied to
 * its series and to one point by plain assignment, because the text comes from those two.
 */
import { beforeAll, beforeEach, expect, it, test } from 'vitest';
import '../../index.ts';
import '../../../word/index.ts';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import { CreateSolidFillRGBA } from '../../format/fills/createFill.ts';
import { CreateKweFill } from '../../format/interface/fills.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { chartOf } from '../testing/chartFiles.ts';
import { chartText } from '../testing/chartTexts.ts';
import { CheckIncDecFontSize, CheckObjectTextPr } from './textFormatting.ts';
import { CDLbl } from './texts.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * One series whose values add up to 48, so the shares expected below are 12 / 48 = 25% and 36 / 48
 * = 75%.
 */
const chart = (kind: string) =>
  chartOf(
    chartText({ kind, title: 'Sales', series: [{ name: 'North', values: [12, 36], categories: ['Jan', 'Feb'] }] }),
  );

// The separator depends on the kind and on what is shown: a pie puts name and share on two lines,
// but goes back to commas once the value joins them. A separator of the label's own gets a space
// after it.
test.each<[string, Partial<CDLbl> & { format?: string }, string]>([
  ['barChart', { showSerName: true, showCatName: true, showVal: true }, 'North, Jan, 12'],
  ['barChart', { showCatName: true, showVal: true, separator: ';' }, 'Jan; 12'],
  ['barChart', { showVal: true, format: '0.0' }, '12.0'],
  ['barChart', { showCatName: true, showPercent: true }, 'Jan, 25%'],
  ['pieChart', { showCatName: true, showPercent: true }, 'Jan\n25%'],
  ['pieChart', { showCatName: true, showVal: true, showPercent: true }, 'Jan, 12, 25%'],
  ['barChart', {}, ''],
])('a label of a %s with %j', (kind, { format, ...shown }, expected) => {
  const [series] = chart(kind).getAllSeries();
  const label = new CDLbl();
  label.initDefault();
  // The shown settings come after the defaults, so they win over what initDefault has set.
  Object.assign(label, { series, pt: series!.getValLit()!.pts[0] }, shown);
  // A bare object with nothing but a format code: sourceLinked is undefined, so the label's own
  // code applies and 12 reads 12.0.
  if (format) label.numFmt = Object.assign(Object.create(null), { formatCode: format });
  expect(label.getDefaultTextForTxBody()).toBe(expected);
});

test('values that look as their cells do go on to do so, whatever the label remembers', () => {
  const own = '<c:dLbls><c:numFmt formatCode="0.00" sourceLinked="1"/><c:showVal val="1"/></c:dLbls>';
  const [series] = chartOf(chartText({ kind: 'barChart', series: [{ values: [0.5], own }] })).getAllSeries();
  // The label still carries 0.00 from the chart text, but it is linked to its source, so the new
  // code of the values decides: 0.5 reads 50%, not 0.50.
  series!.getValLit()!.setFormatCode('0%');
  const label = new CDLbl();
  label.merge(series!.dLbls);
  Object.assign(label, { series, pt: series!.getValLit()!.pts[0] });
  expect(label.getText()).toBe('50%');
});

test('days are written as days', () => {
  // Turns the categories from texts into numbers with a date format; day number 44927 is then
  // 2023-01-01.
  const text = chartText({ kind: 'pieChart', series: [{ values: [1], categories: ['44927'] }] })
    .replace('<c:strLit>', '<c:numLit><c:formatCode>yyyy-mm-dd</c:formatCode>')
    .replace('</c:strLit>', '</c:numLit>');
  expect(chartOf(text).getAllSeries()[0]!.getCatName(0)).toBe('2023-01-01');
});

/**
 * The text within the field repeats its type in brackets, which tells a field that was filled in
 * from one left as it was, such as slidename.
 */
const field = (type: string): string => `<a:fld id="{1}" type="${type}"><a:rPr/><a:t>[${type}]</a:t></a:fld>`;

test.each([
  ['VALUE', '36'],
  ['CATEGORYNAME', 'Feb'],
  ['SERIESNAME', 'North'],
  ['PERCENTAGE', '75%'],
  ['CELLRANGE', 'top'],
  ['slidename', '[slidename]'],
])('the field %s in the text of a label', (type, expected) => {
  const own = `<c:dLbls><c:dLbl><c:idx val="1"/><c:tx><c:rich><a:bodyPr/><a:p><a:r><a:rPr/><a:t>is </a:t></a:r>${field(type)}</a:p></c:rich></c:tx><c:showVal val="1"/></c:dLbl></c:dLbls>`;
  // The cached range has room for two points but holds a text only for index 1, the point whose
  // label is tested.
  const range =
    '<c:extLst><c:ext uri="{02D57815-91ED-43cb-92C2-25804820EDAC}"><c15:datalabelsRange><c15:f>A1</c15:f><c15:dlblRangeCache><c:ptCount val="2"/><c:pt idx="1"><c:v>top</c:v></c:pt></c15:dlblRangeCache></c15:datalabelsRange></c:ext></c:extLst>';
  const text = chartText({
    kind: 'barChart',
    series: [{ name: 'North', values: [12, 36], categories: ['Jan', 'Feb'], own }],
  }).replace('</c:ser>', `${range}</c:ser>`);
  const [series] = chartOf(text).getAllSeries();
  // The label found by index 1 must be paired with the point at the same place, or the fields
  // would tell of another point.
  const label = Object.assign(series!.dLbls!.findDLblByIdx(1)!, { series, pt: series!.getValLit()!.pts[1] });
  expect((label.getText() as CTextBody).content.GetText().trim()).toBe(`is ${expected}`);
});

it('the narrowest settings that say something hold', () => {
  // Only the last label gets defaults. In the other two, what isn't assigned stays unset, and
  // merging passes over it: the separator outlives the narrow settings, while an explicit false
  // still replaces true.
  const [wide, narrow, label] = [new CDLbl(), new CDLbl(), new CDLbl()];
  Object.assign(wide, { showVal: true, separator: ';' });
  Object.assign(narrow, { showVal: false });
  label.initDefault();
  label.merge(wide);
  label.merge(narrow);
  expect([label.showVal, label.separator, label.showCatName]).toEqual([false, ';', false]);
});

it('the first change to the label of a point gives it settings of its own', () => {
  const [series] = chart('barChart').getAllSeries();
  const label = new CDLbl();
  label.initDefault();
  Object.assign(label, { series, pt: series!.getValLit()!.pts[1], showVal: true });
  // The settings are stored in the series under the index of the point, and a second call returns
  // the same object instead of making another.
  const stored = label.checkDlbl()!;
  expect(series!.dLbls!.findDLblByIdx(1)).toBe(stored);
  expect([stored.showVal, stored.bDelete, label.checkDlbl()]).toEqual([true, null, stored]);
});

it('a title is formatted as a whole', () => {
  const title = chart('barChart').chart!.title!;
  const textPr = new CTextPr();
  textPr.Bold = true;
  textPr.FontSize = 20;
  CheckObjectTextPr(title, textPr);
  // Starts from the size set just before, so the order matters: one step up from 20 is 22.
  CheckIncDecFontSize(title, true, 10);
  const formatting = title.txPr!.content.GetFirstParagraph()!.Pr.DefaultRunPr!;
  expect([formatting.Bold, formatting.FontSize]).toEqual([true, 22]);
  // The formatting must arrive twice: in the paragraph's default for runs and in the run that
  // already holds the title.
  const [run] = title.tx!.rich!.content.GetFirstParagraph()!.Content;
  expect((run as unknown as { Pr: CTextPr }).Pr).toMatchObject({ Bold: true, FontSize: 22 });
});

it('a fill that the interface chose reaches the letters of a title', () => {
  const space = chart('barChart');
  const title = space.chart!.title!;
  const chosen = CreateSolidFillRGBA(200, 0, 0, 255);
  const textPr = new CTextPr();
  // The fill is handed over in the interface's form, yet must end up as the Unifill of both the
  // default and the run.
  textPr.KweUnifill = CreateKweFill(chosen);
  space.parts.formatText(textPr);
  const [run] = title.tx!.rich!.content.GetFirstParagraph()!.Content;
  for (const { Unifill } of [title.txPr!.content.GetFirstParagraph()!.Pr.DefaultRunPr!, (run as ParaRun).Pr])
    expect(Unifill?.getRGBAColor()).toMatchObject({ R: 200, G: 0, B: 0 });
});

it('a chart names the fonts of its texts', () => {
  const space = chart('barChart');
  const textPr = new CTextPr();
  textPr.FontFamily = { Name: 'Georgia', Index: -1 };
  CheckObjectTextPr(space.chart!.title, textPr);
  const names: Record<string, unknown> = {};
  // Fills the object passed in, with the font names as its keys.
  space.getAllFonts(names);
  expect(Object.keys(names)).toContain('Georgia');
});
