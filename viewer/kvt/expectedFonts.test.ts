/*
 * Builds small packages of the three kinds and checks which faces are found, in which order. Each
 * face is written as its name and the number of its style: 0 is regular, 1 bold, 2 italic and 3
 * both.
 */
import { expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { findExpectedFonts } from './expectedFonts.ts';

const theme = `<a:theme><a:fontScheme><a:majorFont><a:latin typeface="Head"/></a:majorFont><a:minorFont><a:latin typeface="Body &amp; Co"/></a:minorFont></a:fontScheme></a:theme>`;
/**
 * Title gets its font and italics from Base and adds bold, which makes "Head 3". Round is based on
 * itself, so following bases has to end by itself. The font of Unused must not turn up, as no
 * paragraph has that style.
 */
const styles = `<w:styles><w:docDefaults><w:rPrDefault><w:rPr><w:rFonts w:asciiTheme="minorHAnsi"/></w:rPr></w:rPrDefault></w:docDefaults>
  <w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/></w:style>
  <w:style w:type="paragraph" w:styleId="Base"><w:rPr><w:rFonts w:asciiTheme="majorHAnsi"/><w:i/></w:rPr></w:style>
  <w:style w:type="paragraph" w:styleId="Title"><w:basedOn w:val="Base"/><w:rPr><w:b/></w:rPr></w:style>
  <w:style w:type="paragraph" w:styleId="Unused"><w:rPr><w:rFonts w:ascii="Nobody"/></w:rPr></w:style>
  <w:style w:type="paragraph" w:styleId="Round"><w:basedOn w:val="Round"/></w:style></w:styles>`;
/**
 * The start of a paragraph counts in the default style before its own style is read, so "Body & Co
 * 0" comes first even where Title follows.
 */
const paragraph = (style: string, formatting: string): string =>
  `<w:p>${style && `<w:pPr><w:pStyle w:val="${style}"/></w:pPr>`}<w:r><w:rPr>${formatting}</w:rPr><w:t>x</w:t></w:r></w:p>`;
const text = (body: string): Record<string, { text: string }> => ({
  'word/document.xml': { text: `<w:document><w:body>${body}</w:body></w:document>` },
  'word/styles.xml': { text: styles },
  'word/theme/theme1.xml': { text: theme },
});
const font = (name: string, more = ''): string => `<font>${more}<name val="${name}"/></font>`;

test.each([
  ['a text in its usual font', text(paragraph('', '')), ['Body & Co 0']],
  ['styles and their bases', text(paragraph('Title', '')), ['Body & Co 0', 'Head 3']],
  [
    'formatting of its own, and a switch that is off',
    text(paragraph('Round', '<w:rFonts w:ascii="Own"/><w:b/><w:i w:val="0"/>')),
    ['Body & Co 0', 'Own 1'],
  ],
  [
    'slides',
    {
      'ppt/presentation.xml': { text: '<p:presentation/>' },
      'ppt/theme/theme1.xml': { text: theme },
      'ppt/slides/slide1.xml': {
        text: '<a:rPr><a:latin typeface="Own"/></a:rPr><a:rPr><a:latin typeface="+mj-lt"/></a:rPr>',
      },
    },
    ['Body & Co 0', 'Head 0', 'Own 0'],
  ],
  [
    'the cells that are there',
    {
      'xl/workbook.xml': { text: '<workbook/>' },
      'xl/styles.xml': {
        text: `<styleSheet><fonts count="3">${font('Usual')}${font('Unused')}${font('Other', '<b/>')}</fonts><cellXfs><xf fontId="2"/></cellXfs></styleSheet>`,
      },
    },
    ['Usual 0', 'Other 1'],
  ],
])('the first fonts of a file are known before it is converted: %s', (_what, parts, expected) => {
  // The order is compared too, since the list is cut after the first few faces.
  const found = findExpectedFonts(makePackage(parts)).map(({ name, style }) => `${name} ${style}`);
  expect(found).toEqual(expected);
});

test('the start of a long text is enough, and a damaged file tells nothing', () => {
  // A fixed seed gives the same noise on every run. It packs badly, so the Title paragraph behind
  // it lies beyond the 16384 packed bytes that are read, and "Head" stays unknown.
  let seed = 1;
  const noise = Array.from({ length: 60_000 }, () => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed.toString(36);
  }).join(' ');
  const long = makePackage(text(`${paragraph('', '')}<w:t>${noise}</w:t>${paragraph('Title', '')}`));
  expect(findExpectedFonts(long).map(({ name }) => name)).toEqual(['Body & Co']);
  // A zip has its directory at the end, which the first 100 bytes lack: the answer is an empty
  // list, not an error.
  expect(findExpectedFonts(long.subarray(0, 100))).toEqual([]);
});
