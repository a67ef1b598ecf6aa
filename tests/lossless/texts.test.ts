/*
 * Makes random WordprocessingML from fixed seeds, sends it through the document model with one
 * small edit, and compares the file before and after. Each case gets its markup from `write` and
 * hands it to `check`, which builds the file, reads its parts, edits and saves it. Two things are
 * then demanded: no losses apart from the `harmless` ones, and no faults against the named type
 * that the input did not have already. Bodies begin with `first`, because the edit needs a
 * paragraph to type into.
 */
import { beforeAll, expect, it } from 'vitest';
import type { DocxParts } from '#converter/docx/testing/makeDocx.ts';
import type { XmlElement } from '#converter/xml/XmlElement.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { useFontPack } from '../fontPack.ts';
import { findLosses } from './compare.ts';
import { faultsIn } from './markup.ts';
import { linked, type Part, readParts } from './parts.ts';
import { throughDocument } from './roads.ts';
import { blocks, content, drawing, partRules, placeRules, textFile, write } from './texts.ts';

// Everything that the standard lets text documents say comes back from an edit and a save, and what is saved is what it
// allows.

beforeAll(useFontPack);

/** Differences that take nothing from anybody. */
const harmless = [
  // Text that goes on in the same look stands in one piece.
  /: w:r\/w:t$|: w:(ins|del)$/,
  // A symbol is a letter of its font.
  /w:r\/w:rPr: other order$/,
  // What nothing else is said of is so.
  /m:(grow|show|supHide|subHide|plcHide|[rc](Sp|Gp)Rule)$/,
  /w:style@w:customStyle$|w:cols@w:sep$|w:(footnote|endnote)Pr\/w:(pos|numFmt|numRestart)$|w:lnNumType$/,
  /w:sdtPr\/w:(temporary|showingPlcHdr)$/,
  // Rows of equations know three places.
  /m:baseJc@m:val$/,
  // A control without any gallery.
  /w:docPartObj$/,
];

/**
 * Takes out children whose prefix is `w1` and a digit, such as `w14:` or `w15:`, at every depth.
 * It changes the tree it is given, so `check` calls it only after the losses have been gathered
 * from the same tree.
 */
const withoutNewer = (element: XmlElement): XmlElement => {
  element.children = element.children.filter(({ name }) => !/^w1\d/.test(name)).map(withoutNewer);
  return element;
};

/**
 * The cast holds only because the first block of every body here is the paragraph `first`; a body
 * that began with a table would break it. The new run goes to position 0, before the text that is
 * there.
 */
const type = (document: CDocument): void => {
  const paragraph = document.Content[0] as Paragraph;
  const run = paragraph.createRun();
  run.AddText('new ');
  paragraph.AddToContent(0, run);
};

function check(parts: DocxParts, root: (file: Part) => XmlElement | null | undefined, typeName: string): void {
  const file = textFile(parts);
  const before = readParts(file);
  const after = readParts(throughDocument(file, type));
  // Two spaces divide the example from the rest, which lets the next statement cut it off again.
  const losses = findLosses(before, after).map(
    ({ part, what, example }) => `${part}: ${what}${example && `  ${example}`}`,
  );
  // The patterns end in `$`, so they are tried on `part: what` alone; with the example still
  // attached they would not match.
  expect(losses.filter((loss) => !harmless.some((one) => one.test(loss.split('  ')[0]!)))).toEqual([]);
  const faults = (file: Part): string[] => [...faultsIn(withoutNewer(root(file)!), typeName)];
  // Faults are compared as strings. What the generated markup already had wrong is no fault of the
  // save, so only new messages count.
  const known = faults(before);
  expect(faults(after).filter((fault) => !known.includes(fault))).toEqual([]);
}

const bodyOf = (file: Part): XmlElement | undefined => linked(file, 'officeDocument')?.root?.child('w:body');
/**
 * Its `w:numId` of 1 is defined by the numbering that `textFile` adds.
 */
const first =
  '<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr><w:r><w:t>x</w:t></w:r></w:p>';

it.each([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12])('text, %i', (seed) => {
  const { text, links } = write(seed, blocks);
  check({ body: first + text, links }, bodyOf, 'w:Body');
});

it('places of drawings', () => {
  for (let seed = 1; seed <= 8; seed++) {
    const { text } = write(seed, drawing, placeRules);
    check({ body: `${first}<w:p>${text.replace(/simplePos="1"/, 'simplePos="0"')}</w:p>` }, bodyOf, 'w:Body');
  }
});

const section = 'w:sectPr';
it.each([1, 2, 3, 4])('sections, %i', (seed) => {
  // `partRules` is needed here, for the usual rules give nothing for `w:sectPr`. The same
  // properties then stand twice, in a paragraph that ends a section and at the end of the body.
  const { text } = write(seed, (author) => author.element(section, 'w:SectPr'), partRules);
  check({ body: `${first}<w:p><w:pPr>${text}</w:pPr></w:p>${text}` }, bodyOf, 'w:Body');
});

/** Flows of text outside of the body, and what refers to them there. */
const others: Readonly<Record<string, readonly [root: string, reference: string, attributes?: string]>> = {
  footnotes: ['w:footnote', '<w:p><w:r><w:footnoteReference w:id="2"/></w:r></w:p>', ' w:id="2"'],
  endnotes: ['w:endnote', '<w:p><w:r><w:endnoteReference w:id="2"/></w:r></w:p>', ' w:id="2"'],
  header1: ['', '<w:sectPr><w:headerReference w:type="default" r:id="header1"/></w:sectPr>'],
  footer1: ['', '<w:sectPr><w:footerReference w:type="default" r:id="footer1"/></w:sectPr>'],
  comments: [
    'w:comment',
    '<w:p><w:commentRangeStart w:id="2"/><w:r><w:t>x</w:t></w:r><w:commentRangeEnd w:id="2"/><w:r><w:commentReference w:id="2"/></w:r></w:p>',
    ' w:id="2" w:author="Ann" w:initials="A" w:date="2024-05-06T07:08:09Z"',
  ],
};
it.each(Object.keys(others))('text in %s', (name) => {
  const [root, reference, attributes = ''] = others[name]!;
  for (const seed of [1, 2, 3]) {
    // Only `text` is taken from `write`, so a hyperlink would name a relationship that nobody
    // makes. The extra rule leaves hyperlinks out.
    const { text } = write(seed, blocks, { 'w:hyperlink': () => '' });
    // A footnote is wrapped as `<w:footnote w:id="2">`, the number its reference asks for. Headers
    // and footers have an empty root here, and their blocks go into the part as they are.
    const held = root ? `<${root}${attributes}>${text}</${root}>` : text;
    check({ body: first + reference, parts: { [name]: held } }, bodyOf, 'w:Body');
  }
});

it('building blocks', () => {
  for (const seed of [1, 2, 3, 4]) {
    const { text } = write(
      seed,
      (author) =>
        `<w:docPart>${author.element('w:docPartPr', 'w:DocPartPr')}<w:docPartBody>${blocks(author)}</w:docPartBody></w:docPart>`,
      { 'w:hyperlink': () => '', 'w:name': () => '<w:name w:val="Mine"/>' },
    );
    const glossaryDocument = `<w:docParts>${text}</w:docParts>`;
    check(
      { body: first, parts: { glossaryDocument } },
      (file) => linked(file, 'officeDocument', 'glossaryDocument')?.root,
      'w:GlossaryDocument',
    );
  }
});

it.each([
  ['styles', 'w:Styles'],
  ['numbering', 'w:Numbering'],
  ['settings', 'w:Settings'],
])('%s', (name, typeName) => {
  for (const seed of [1, 2, 3, 4]) {
    // For styles and numbering this text takes the place of the definitions that `textFile` would
    // add.
    const { text } = write(seed, (author) => content(author, `w:${name}`, typeName), partRules);
    check({ body: first, parts: { [name]: text } }, (file) => linked(file, 'officeDocument', name)?.root, typeName);
  }
});
