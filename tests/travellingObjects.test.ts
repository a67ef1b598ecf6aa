/*
 * Checks that copied or newly created content reaches the other person in a shared session whole,
 * and that undo and redo do as well. Each person gets freshly imported modules and opens the same
 * file; the first one edits, Session.settle exchanges the changes, and the results are compared.
 * Copies are compared by the binaries of both people, a new diagram by the texts of its shapes.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import type { SmartArt } from '#pravik/common/smartart/SmartArt.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { ParaRun } from '#pravik/word/run/ParaRun.ts';
import type { Person } from './coediting/coEditingPerson.ts';
import { Session } from './coediting/coEditingSession.ts';
import { documentFile, presentationFile } from './lossless/fixtures.ts';

// Whatever somebody puts into a document, others get all of it: also what nothing here can tell.

// Files say when they were written.
vi.useFakeTimers({ now: 1e12, toFake: ['Date'] });
vi.setConfig({ testTimeout: 120_000 });
beforeAll(() => void vi.spyOn(console, 'error'));

/**
 * Resets the modules first, so the imports below belong to this person alone. What copyAll does
 * depends on the kind of file, but both ways go through the person's own document.
 */
async function join(name: string, file: Uint8Array, isSlides: boolean): Promise<{ person: Person; copyAll(): void }> {
  vi.resetModules();
  if (isSlides) {
    const { SlideMember, useFontPack } = await import('./coediting/coEditingSlides.ts');
    await useFontPack();
    const person = new SlideMember(name, file);
    const copyAll = (): void => {
      // Goes down from the last slide, so that copies put behind a slide are not copied in turn.
      for (let index = person.document.Slides.length - 1; index >= 0; index--) person.document.duplicateSlide(index);
    };
    return { person, copyAll };
  }
  await import('#pravik/common/index.ts');
  const { Member, useFontPack } = await import('./coediting/coEditingMember.ts');
  await useFontPack();
  const person = new Member(name, file);
  const { document } = person;
  const copyAll = (): void =>
    document.runAction(0, () => {
      // Runs over a snapshot of the blocks, because the document grows with every copy. Each copy
      // goes in before the last block, so that one stays last.
      for (const block of [...document.Content])
        document.AddToContent(document.Content.length - 1, block.Copy(document));
      document.Recalculate();
    });
  return { person, copyAll };
}

const m = (name: string, ...parts: string[]): string => `<m:${name}>${parts.join('')}</m:${name}>`;
const letter = (text: string): string => m('r', m('t', text));
const e = m('e', letter('x'));
/**
 * A shape of one by half an inch, at 914400 units to the inch, with text inside. Its extension has
 * nothing but a uri, and has to travel with the rest.
 */
const drawing = (content: string): string =>
  `<w:r><w:drawing><wp:inline><wp:extent cx="914400" cy="457200"/><wp:docPr id="3" name="Box" descr="A box"/><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:wsp><wps:cNvSpPr/><wps:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="914400" cy="457200"/></a:xfrm><a:prstGeom prst="rect"/><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill><a:extLst><a:ext uri="{91240B29-F687-4F45-9708-019B960494DF}"/></a:extLst></wps:spPr><wps:txbx><w:txbxContent>${content}</w:txbxContent></wps:txbx><wps:bodyPr/></wps:wsp></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;
const equation = m(
  'oMath',
  letter('a+b'),
  m('f', m('num', letter('1')), m('den', letter('2'))),
  m('rad', m('deg'), e),
  m('nary', m('sub', letter('0')), m('sup', letter('n')), e),
  m('d', e, e),
  m('m', m('mr', e, e), m('mr', e, e)),
  m('sSubSup', e, m('sub', letter('i')), m('sup', letter('j'))),
);
const drawn = `<w:p>${equation}</w:p><w:p>${drawing('<w:p><w:pPr><w:jc w:val="center"/></w:pPr><w:r><w:rPr><w:b/></w:rPr><w:t>In the box</w:t></w:r></w:p>')}</w:p>`;

test.each<[name: string, file: Uint8Array, isSlides: boolean]>([
  ['a text with controls, notes and tracked changes', documentFile(), false],
  ['equations and drawings', makeDocx({ body: drawn }), false],
  ['slides with notes', presentationFile(), true],
])('others get all of %s, and can see it taken back', async (_name, file, isSlides) => {
  const [{ person: a, copyAll }, { person: b }] = [await join('a', file, isSlides), await join('b', file, isSlides)];
  const before = a.binary;
  const session = new Session();
  // Exchanges what is pending before it compares, so each call also moves the session on.
  const isSame = (): boolean => {
    session.settle([a, b]);
    return a.binary === b.binary;
  };
  copyAll();
  expect(a.binary.length).toBeGreaterThan(before.length);
  expect(isSame()).toBe(true);
  // Undoing everything has to reach the other person too: both end up equal and as long as at the
  // start. Redo then brings the copies back for both.
  while (a.shared.Can_Undo()) a.document.Document_Undo();
  expect([isSame(), a.binary.length === before.length]).toEqual([true, true]);
  while (a.shared.Can_Redo()) a.document.Document_Redo();
  expect(isSame()).toBe(true);
  expect(console.error).not.toHaveBeenCalled();
});

test('a new diagram has the same shapes with everybody, also for what is written into them at once', async () => {
  const file = makeDocx({ body: '<w:p/>' });
  const { person: a } = await join('a', file, false);
  // Imported between the two joins on purpose: the second join resets the modules, and
  // createDiagram has to come from the same ones as the document of a.
  const { createDiagram } = await import('#pravik/common/smartart/presets/createDiagram.ts');
  const { person: b } = await join('b', file, false);
  const session = new Session();
  const diagramOf = ({ document }: Person): SmartArt =>
    (document as CDocument).GetAllDrawingObjects()[0]!.GraphicObj as SmartArt;
  const textsOf = (person: Person): string[] =>
    diagramOf(person).spTree.map((shape) => (shape as CShape).txBody?.content.GetText().trim() ?? '');
  const place = { x: 0, y: 0, width: 100, height: 60 };
  const document = a.document as CDocument;
  document.edit(0, () => void document.onTarget('AddNewDrawing', () => createDiagram('Basic_Process', place), 100, 60));
  // Looks the diagram up anew and recalculates it first, then writes into the first run of its
  // first shape.
  const write = (text: string): void => {
    const diagram = diagramOf(a);
    diagram.recalculate();
    const paragraph = (diagram.spTree[0] as CShape).txBody!.content.GetFirstParagraph()!;
    document.edit(0, () => void (paragraph.Content[0] as ParaRun).AddText(text));
  };
  // Nothing has been settled yet, so the other person receives the diagram and the text in one go.
  // The text can only land in the right shape if both have the same ones.
  write('one');
  session.settle([a, b]);
  expect(textsOf(a)).toContain('one');
  expect(textsOf(b)).toEqual(textsOf(a));
  const diagram = diagramOf(a);
  document.edit(0, () => void diagram.changeItems('addAfter', diagram.lastItem!));
  write('two ');
  session.settle([a, b]);
  expect(textsOf(b)).toEqual(textsOf(a));
  while (a.shared.Can_Undo()) {
    document.Document_Undo();
    session.settle([a, b]);
    // Once undo has taken the diagram away, diagramOf would have nothing to read. The length is
    // then 0, and the texts are not asked for.
    expect(document.GetAllDrawingObjects().length && textsOf(b)).toEqual(
      document.GetAllDrawingObjects().length && textsOf(a),
    );
  }
});
