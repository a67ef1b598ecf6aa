/*
 * Builds small DOCX files in memory whose glossary part holds prompt texts, opens them as
 * documents and checks what a content control shows once it is emptied. The string builders nest:
 * parts and styles fill the glossary files, fields fill the body, and one helper packs both into a
 * document. Results are read from the live document as well as from a saved copy, so a prompt has
 * to survive the way through the file.
 */
import { beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { declareNamespaces } from '#converter/xml/namespaces.ts';
import { History } from '#pravik/common/base/globals.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import { useFontPack } from './fontPack.ts';
import { filesOf, open, save, textOf } from './savedDocument.ts';

beforeAll(useFontPack);

const bytes = (text: string): Uint8Array => new TextEncoder().encode(text);
const relations = (list: string): Uint8Array =>
  bytes(`<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${list}</Relationships>`);
const spaces = Object.entries(declareNamespaces('w', 'r'))
  .map(([name, uri]) => `${name}="${uri}"`)
  .join(' ');
/**
 * The glossary calls this style Grey and the document calls it Dim, while both give it the same
 * name. A prompt taken from the glossary therefore has to end up with the id that the document
 * uses.
 */
const style = (id: string): string =>
  `<w:style w:type="character" w:styleId="${id}"><w:name w:val="Placeholder Text"/><w:rPr><w:color w:val="808080"/></w:rPr></w:style>`;
const part = (name: string, text: string): string =>
  `<w:docPart><w:docPartPr><w:name w:val="${name}"/><w:category><w:name w:val="General"/><w:gallery w:val="placeholder"/></w:category><w:types><w:type w:val="bbPlcHdr"/></w:types><w:behaviors><w:behavior w:val="content"/></w:behaviors><w:guid w:val="{1}"/></w:docPartPr><w:docPartBody><w:p><w:r><w:rPr><w:rStyle w:val="Grey"/></w:rPr><w:t>${text}</w:t></w:r></w:p></w:docPartBody></w:docPart>`;
const files = {
  'word/glossary/document.xml': bytes(
    `<w:glossaryDocument ${spaces}><w:docParts>${part('A1', 'Your name, please')}${part('B2', 'And your street')}</w:docParts></w:glossaryDocument>`,
  ),
  'word/glossary/styles.xml': bytes(`<w:styles ${spaces}>${style('Grey')}</w:styles>`),
  'word/glossary/_rels/document.xml.rels': relations(
    '<Relationship Id="rId1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/styles" Target="styles.xml"/>',
  ),
};
/**
 * An empty name makes the && yield an empty string, so the control then has no placeholder element
 * at all.
 */
const field = (name: string): string =>
  `<w:p><w:sdt><w:sdtPr>${name && `<w:placeholder><w:docPart w:val="${name}"/></w:placeholder>`}<w:text/></w:sdtPr><w:sdtContent><w:r><w:t>filled</w:t></w:r></w:sdtContent></w:sdt></w:p>`;

const openForm = (names: readonly string[], hasGlossary = true): CDocument =>
  open(
    makeDocx({
      body: names.map(field).join(''),
      parts: { styles: style('Dim') },
      ...(hasGlossary && { files, links: { blocks: ['glossaryDocument', 'glossary/document.xml'] } }),
    }),
  );
const glossaryOf = (document: CDocument): string => textOf(filesOf(document), 'word/glossary/document.xml');
/**
 * Each control is cleared in an action of its own and read at once, so the result lists the
 * prompts in the order of the controls.
 */
const empty = (document: CDocument): string[] =>
  document.GetAllContentControls().map((control) => {
    document.runAction(0, () => control.ClearContentControlExt());
    return control.GetInnerText();
  });

test('an emptied control asks in the words of the file, in the look that the document gives them', () => {
  // C3 is named by a control but has no entry in the glossary, and the last control names nothing;
  // both fall back to the general prompt.
  const document = openForm(['A1', 'B2', 'C3', '']);
  const before = glossaryOf(document);
  expect(empty(document)).toEqual(['Your name, please', 'And your street', 'Your text here', 'Your text here']);
  expect(textOf(filesOf(document), 'word/document.xml')).toContain('<w:rStyle w:val="Dim"/>');
  expect(glossaryOf(document)).toBe(before);
});

test.each([true, false])('a control gets a prompt of its own, saved with the file (glossary: %s)', (hasGlossary) => {
  // Both controls share the prompt B2. Giving the first one a new text has to add an entry and
  // leave the shared one as it is, or the second control would change with it.
  const document = openForm(['B2', 'B2'], hasGlossary);
  const [first, second] = document.GetAllContentControls();
  // With tracking on, the new prompt could be stored as a tracked insertion; the glossary must
  // hold it as plain text.
  document.SetLocalTrackRevisions(true);
  document.runAction(0, () => first!.SetPlaceholderText('House number'));
  expect(glossaryOf(document)).not.toContain('Change');
  const again = open(save(document));
  expect(again.GetAllContentControls().map((control) => control.GetPlaceholderText())).toEqual(
    hasGlossary ? ['House number', 'And your street'] : ['House number', 'Your text here'],
  );
  // With a glossary, A1 and B2 stay and the new prompt makes three; without one, the new prompt is
  // the sole entry.
  expect(glossaryOf(again).match(/<w:docPart>/g)).toHaveLength(hasGlossary ? 3 : 1);
  expect(second!.GetPlaceholder()).toBe('B2');
  expect(History.Is_On()).toBe(true);
});
