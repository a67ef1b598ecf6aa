/*
 * Checks that equations survive opening and saving: XML is converted to the binary form, read into
 * a model, written out and read again. open returns both models, and dump turns an equation into a
 * short text of letters, properties, colours, argument sizes and tracked changes, so that two
 * models can be compared as strings. The first test goes through the kinds of elements one by one;
 * the others cover an equation that was emptied and the formatting around runs and elements.
 */
import { beforeAll, expect, test } from 'vitest';
import { docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import '../../common/index.ts';
import '../index.ts';
import * as codes from '../../common/base/codes/equations.ts';
import { align_Left, NARY_SubSup } from '../../common/base/codes/textFormatting.ts';
import { CDocument } from '../document/CDocument.ts';
import type { CMathContent } from '../math/content/CMathContent.ts';
import type { CMathBase } from '../math/elements/CMathBase.ts';
import { ParaMath } from '../math/ParaMath.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { BinaryFileReader } from './BinaryFileReader.ts';
import { BinaryFileWriter } from './BinaryFileWriter.ts';

beforeAll(useFontPack);

function openBinary(bytes: Uint8Array): CDocument {
  const document = new CDocument();
  new BinaryFileReader(document).Read(bytes);
  return document;
}

/**
 * Finds equations that stand directly in the body's paragraphs. The cast relies on the test
 * documents holding nothing but paragraphs.
 */
const equationsOf = (document: CDocument): ParaMath[] =>
  document.Content.flatMap((paragraph) =>
    (paragraph as Paragraph).Content.filter((item): item is ParaMath => item instanceof ParaMath),
  );

/** A document as it is opened, and as it is opened again after it was saved. */
function open(body: string): [CDocument, CDocument] {
  // The equations use no pictures, so these calls only have to exist.
  const media = { has: () => true, write() {}, drawMetafile() {} };
  const document = openBinary(docxToBinary(makeDocx({ body }), media as never, () => {}));
  // The second model is made from the bytes of the first, so a difference between them comes from
  // the binary writer or reader and not from the conversion of the XML.
  return [document, openBinary(new BinaryFileWriter(document).GetResult())];
}

/** Letters, elements and what is set on them, with a mark for what was added or removed. */
const dump = ({ Content, ArgSize }: CMathContent): string =>
  Content.map((item) => {
    const isRun = item.IsRun();
    // JSON.stringify leaves out undefined values, so a property that is undefined looks the same
    // as one that is absent.
    const own = isRun ? item.MathPrp : item.Pr.toObject();
    const inner = isRun ? item.GetTextOfElement().GetText() : `(${item.Content.map(dump).join(', ')})`;
    // Only the red part of a colour is shown, so FF0000 appears as 255 and no colour as nothing.
    const color = (isRun ? item.Pr : item.CtrPrp).Color?.r ?? '';
    // The review type is the index: 0 is unchanged, 1 removed, 2 added.
    return `${['', '-', '+'][item.GetReviewType()]}${inner}${color}${JSON.stringify(own)}`;
  }).join(' ') + (ArgSize.value || '');

/**
 * The text goes into the XML unescaped, so an ampersand has to be passed as an entity, as the
 * eqArr case does.
 */
const r = (text: string, properties = ''): string => `<m:r>${properties}<m:t>${text}</m:t></m:r>`;
const e = (text: string, name = 'e'): string => `<m:${name}>${r(text)}</m:${name}>`;
/**
 * Each entry becomes a child with an m:val attribute: degHide: 1 for rad gives an m:radPr that
 * holds m:degHide with the value 1.
 */
const pr = (name: string, properties: Record<string, string | number>): string =>
  `<m:${name}Pr>${Object.entries(properties)
    .map(([key, value]) => `<m:${key} m:val="${value}"/>`)
    .join('')}</m:${name}Pr>`;

// Some expected values are not in the XML: row: 2 of m and eqArr is counted from their arguments,
// endChr: -1 is what an empty sign becomes, and grow: true holds although the delimiter does not
// mention it.
test.each<[name: string, content: string, text: string, properties?: object]>([
  ['f', pr('f', { type: 'skw' }) + e('a', 'num') + e('b', 'den'), 'a⁄b', { type: codes.SKEWED_FRACTION }],
  ['sSup', e('a') + e('n', 'sup'), 'a^n'],
  ['sSub', e('a') + e('n', 'sub'), 'a_n'],
  ['sSubSup', e('a') + e('i', 'sub') + e('n', 'sup'), 'a_i^n'],
  ['sPre', e('i', 'sub') + e('n', 'sup') + e('a'), '(_i^n)a'],
  ['rad', pr('rad', { degHide: 1 }) + e('', 'deg') + e('x'), '√x', { degHide: true }],
  ['rad', e('3', 'deg') + e('x'), '√(3&x)'],
  [
    'nary',
    pr('nary', { chr: '∏', limLoc: 'subSup', supHide: 1 }) + e('i', 'sub') + e('', 'sup') + e('x'),
    '∏_i▒(x)',
    { limLoc: NARY_SubSup, subHide: false, supHide: true },
  ],
  [
    'd',
    pr('d', { begChr: '[', endChr: '', sepChr: ';', shp: 'match' }) + e('a') + e('b'),
    '├[a;b┤',
    { endChr: -1, grow: true, shp: codes.DELIMITER_SHAPE_MATCH },
  ],
  ['func', e('sin', 'fName') + e('x'), 'sin⁡x'],
  ['limLow', e('lim') + e('n', 'lim'), 'lim┬n'],
  ['limUpp', e('lim') + e('n', 'lim'), 'lim┴n'],
  [
    'm',
    pr('m', { baseJc: 'bot', rSpRule: 3, rSp: 40 }) + `<m:mr>${e('a')}${e('b')}</m:mr>`.repeat(2),
    '■(a&b@a&b)',
    { row: 2, baseJc: codes.BASEJC_BOTTOM, rSpRule: 3, rSp: 40 },
  ],
  ['eqArr', e('a&amp;=b') + e('c&amp;=d'), '█(a&=b@c&=d)', { row: 2 }],
  ['acc', pr('acc', { chr: '⃗' }) + e('a'), 'a⃗'],
  ['bar', pr('bar', { pos: 'top' }) + e('a'), '¯a'],
  [
    'groupChr',
    pr('groupChr', { chr: '⏞', pos: 'top', vertJc: 'bot' }) + e('a'),
    '⏞a',
    { pos: codes.LOCATION_TOP, vertJc: codes.VJUST_BOT },
  ],
  ['borderBox', pr('borderBox', { hideTop: 1, strikeBLTR: 1 }) + e('a'), '▭a', { hideTop: true, strikeBLTR: true }],
  ['box', pr('box', { opEmu: 1, noBreak: 0 }) + e('a'), '□a', { opEmu: true, noBreak: false }],
  ['phant', pr('phant', { show: 0, zeroAsc: 1 }) + e('a'), '⟡a', { show: false, zeroAsc: true, zeroDesc: false }],
  ['phant', e('a'), '⟡a', { show: true }],
])('an equation with %s stays as it was', (name, content, text, properties = {}) => {
  const [opened, saved] = open(`<w:p><m:oMath><m:${name}>${content}</m:${name}></m:oMath></w:p>`);
  const [first, second] = [equationsOf(opened)[0]!, equationsOf(saved)[0]!];
  expect(first.Root.GetTextContent().str).toBe(text);
  // The element is at index 1, behind an item that adds no text. Only the properties named in the
  // case are compared.
  expect((first.Root.Content[1] as CMathBase).Pr).toMatchObject(properties);
  expect(dump(second.Root)).toBe(dump(first.Root));
});

test('what will be typed into an empty equation has its size when that is opened again', () => {
  const [opened, saved] = open(
    '<w:p><m:oMath><m:r><w:rPr><w:sz w:val="60"/></w:rPr><m:t>x</m:t></m:r></m:oMath></w:p>',
  );
  const sizeOf = (document: CDocument): unknown => {
    const [run] = equationsOf(document)[0]!.Root.Content;
    return run!.IsRun() && run.Pr.FontSize;
  };
  // w:sz counts half points, so 60 is a size of 30.
  expect(sizeOf(saved)).toBe(30);
  const { Root } = equationsOf(opened)[0]!;
  const [run] = Root.Content;
  // Taking out the only letter leaves a run that is worth writing for its formatting alone, the
  // case that writeArgumentItems handles with formatted.
  if (run!.IsRun()) run.Remove_FromContent(0, 1);
  Root.Correct_Content(true);
  expect(sizeOf(openBinary(new BinaryFileWriter(opened).GetResult()))).toBe(30);
});

test('runs, tracked changes, sizes and the alignment of an equation are kept', () => {
  const red = '<w:rPr><w:color w:val="FF0000"/></w:rPr>';
  const change = 'w:id="1" w:author="Ann" w:date="2024-01-02T03:04:05Z"';
  const styled = r('x', `<m:rPr><m:scr m:val="fraktur"/><m:sty m:val="b"/><m:brk m:alnAt="2"/></m:rPr>${red}`);
  // The change stands in the ctrlPr of the fraction and so concerns the fraction as a whole, while
  // y is deleted as a run.
  const fraction = `<m:f><m:fPr><m:ctrlPr><w:ins ${change}>${red}</w:ins></m:ctrlPr></m:fPr><m:num><m:argPr><m:argSz m:val="-1"/></m:argPr>${r('1')}</m:num><m:den>${r('2')}<m:ctrlPr>${red}</m:ctrlPr></m:den></m:f>`;
  const [opened, saved] = open(
    `<w:p><m:oMathPara><m:oMathParaPr><m:jc m:val="left"/></m:oMathParaPr><m:oMath>${styled}${fraction}<w:del ${change}>${r('y')}</w:del></m:oMath></m:oMathPara></w:p>`,
  );
  for (const document of [opened, saved]) {
    const [equation] = equationsOf(document);
    const [, fraction] = equation!.Root.Content as [unknown, CMathBase];
    // Content[1] is the denominator, which has a red ctrlPr of its own; dump shows only the colour
    // of the fraction's signs.
    expect([equation!.Jc, fraction.Content[1]!.CtrPrp.Color?.r]).toEqual([align_Left, 255]);
    // The -1 after 1{} is the argument size of the numerator, and the 255 after the bracket is the
    // colour of the fraction's signs.
    expect(dump(equation!.Root)).toBe('x255{"brk":{"alnAt":2},"scr":2,"sty":0} +(1{}-1, 2{})255{"type":0} -y{}');
  }
});
