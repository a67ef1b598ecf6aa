/*
 * Plays random edits on a generated docx and reports where its line layout fails to hold.
 * `anyStep` draws the steps. `run` first turns the `text` steps into paragraph XML and opens the
 * result, then plays the remaining steps in order, `put` by the function here and the others by
 * the shared step table. The lines are recorded once after the edits, then compared after a full
 * recalculation and again after a round trip through the binary form. The string that comes back
 * names the stage that differed.
 */
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import { run as text } from '../openedDocument.ts';
import { binaryOf, fileOf, startEditor } from './textEditor.ts';
import { steps } from './textSteps.ts';
import { differenceOf, isSameLine, linesOf, styles } from './texts.ts';

// Somebody puts drawings beside text, most often just where a line begins or ends. Laid out anew, or saved and opened again,
// the text goes around them as it did.

type Step = readonly [name: string, a: number, b: number, c: number, d: number];

/** A `text` is a paragraph of the beginning, wherever the step stands; `put` brings a drawing to the edge of a line. */
const names: Readonly<Record<string, number>> = {
  text: 3,
  put: 8,
  type: 2,
  cursor: 2,
  enter: 1,
  delete: 1,
  undo: 1,
  redo: 1,
  align: 1,
  size: 1,
};
/**
 * A name stands here as often as its weight says, so an even pick becomes a weighted one: 8 of the
 * 21 entries are `put`.
 */
const chances = Object.entries(names).flatMap(([name, weight]) => Array<string>(weight).fill(name));

export function anyStep(random: (count: number) => number): Step {
  return [chances[random(chances.length)]!, random(1000), random(1000), random(1000), random(1000)];
}

/**
 * 291 characters, more than the longest slice of 269, so a text is as long as its step asks.
 */
const words =
  'one two three four words that fill a line and go on in the next one until nothing is left to say '.repeat(3);
const corners = '<wp:lineTo x="0" y="21600"/><wp:lineTo x="21600" y="21600"/><wp:lineTo x="21600" y="0"/>';
const wraps = [
  '<wp:wrapSquare wrapText="bothSides"/>',
  '<wp:wrapTopAndBottom/>',
  `<wp:wrapTight wrapText="bothSides"><wp:wrapPolygon edited="0"><wp:start x="0" y="0"/>${corners}</wp:wrapPolygon></wp:wrapTight>`,
];
const emu = 12_700;
const lineHeight = 12;

/**
 * The remainders of `id` by 4, 3 and 7 choose anchor, wrapping and vertical offset, so
 * neighbouring drawings differ in all three. Id 1 hangs on the page, with text above and below, 12
 * points down; id 2 hangs on the margin, with tight wrapping, 24 points down.
 */
function shape(id: number, a: number, b: number, c: number, d: number): string {
  const [from, distance] = [['paragraph', 'page', 'margin', 'line'][id % 4], [0, 0, 45_720][b % 3]];
  const extent = `cx="${(40 + (a % 200)) * emu}" cy="${(20 + (c % 90)) * emu}"`;
  const kind = `<a:prstGeom prst="${b % 2 ? 'ellipse' : 'rect'}"><a:avLst/></a:prstGeom>`;
  return `<w:r><w:drawing><wp:anchor distT="${distance}" distB="${distance}" distL="114300" distR="114300" simplePos="0" relativeHeight="${id}" behindDoc="0" locked="0" layoutInCell="1" allowOverlap="1"><wp:simplePos x="0" y="0"/>
    <wp:positionH relativeFrom="column"><wp:posOffset>${(d % 300) * emu}</wp:posOffset></wp:positionH>
    <wp:positionV relativeFrom="${from}"><wp:posOffset>${(id % 7) * lineHeight * emu}</wp:posOffset></wp:positionV>
    <wp:extent ${extent}/>${wraps[id % 3]}<wp:docPr id="${id}" name="s${id}"/><wp:cNvGraphicFramePr/>
    <a:graphic xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:wsp xmlns:wps="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:cNvSpPr/>
    <wps:spPr><a:xfrm><a:off x="0" y="0"/><a:ext ${extent}/></a:xfrm>${kind}</wps:spPr><wps:bodyPr/></wps:wsp></a:graphicData></a:graphic></wp:anchor></w:drawing></w:r>`;
}

function paragraph([, a, b, c, d]: Step, index: number): string {
  const [rule, least] = [
    ['auto', 240],
    ['exact', 240],
    ['atLeast', 240],
    ['auto', 260],
  ][a % 4] as [string, number];
  // With `auto` the line value counts 240ths of a line, otherwise twentieths of a point: `exact`
  // with d = 2 gives 262, which is 13.1 points.
  const spacing = `<w:spacing w:before="${(b % 5) * 37}" w:after="${(c % 4) * 53}" w:line="${least + (d % 3) * 11}" w:lineRule="${rule}"/>`;
  const size = `<w:sz w:val="${20 + (c % 4)}"/>`;
  // An odd `d` brings a drawing, anchored between the two texts. `index` counts the `text` steps
  // alone, so ids start at 1 and none comes twice.
  const drawing = d % 2 ? shape(index + 1, a, b, c, d) : '';
  return `<w:p><w:pPr>${spacing}</w:pPr>${text(words.slice(0, 20 + (b % 250)), size)}${drawing}${text(words.slice(0, c % 250), size)}</w:p>`;
}

const section =
  '<w:sectPr><w:pgSz w:w="9000" w:h="9000"/><w:pgMar w:top="720" w:bottom="720" w:left="720" w:right="720" w:header="0" w:footer="0"/></w:sectPr>';

/** The heights of a page at which lines begin or end, with what is free around their letters and without. */
const edgesOf = (document: CDocument, page: number): number[] =>
  document.GetAllParagraphs({ All: true }).flatMap((one) =>
    one.Pages.flatMap(({ StartLine, EndLine, Y: top }, index) => {
      // `index` counts the pages of the paragraph, so it is translated before it is compared with
      // a page of the document. `EndLine` belongs to the page, hence the `+ 1`.
      const lines = one.GetAbsolutePage(index) === page ? one.Lines.slice(StartLine, EndLine + 1) : [];
      return lines.flatMap(({ Top, Bottom, Y, Metrics: { Ascent, Descent } }) =>
        [Top, Y - Ascent, Y + Descent, Bottom].map((edge) => top + edge),
      );
    }),
  );

/** Brings a drawing to where a line begins or ends, above or below it. */
function put(document: CDocument, a: number, b: number, c: number): void {
  const drawings = document.GetAllDrawingObjects();
  // Without drawings the index is 0 and nothing is found, so the step does nothing.
  const drawing = drawings[a % (drawings.length || 1)];
  if (!drawing) return;
  const edges = edgesOf(document, drawing.PageNum);
  // With no edges the remainder is NaN and finds nothing; the top of the page serves instead.
  const edge = edges[b % edges.length] ?? 0;
  const { T, B } = drawing.Get_Distance();
  // The distance that text keeps is counted in, so the border of the wrapped area, not of the
  // shape, meets the edge. For an edge at 50, height 10 and bottom distance 1, an even `c` gives
  // 39: the area ends at 50.
  const y = c % 2 ? edge + (T ?? 0) : edge - drawing.Extent.H - (B ?? 0);
  document.edit(0, () => drawing.Set_XY(drawing.X + (c % 5) - 2, y, drawing.GetParagraph(), drawing.PageNum, true));
}

export async function run(given: readonly Step[]): Promise<string | undefined> {
  const editor = await startEditor();
  const paragraphs = given.filter(([name]) => name === 'text').map(paragraph);
  const document = editor.openText(
    makeDocx({ body: `${paragraphs.join('') || '<w:p/>'}${section}`, parts: { styles } }),
  );
  for (const [name, a, b, c] of given) {
    if (name === 'put') put(document, a, b, c);
    else if (name !== 'text') steps[name]!(editor, a, b, c);
  }
  // Taken before the full recalculation, so it holds what the single edits led to. Both
  // comparisons use it as their measure.
  const laid = linesOf(document);
  document.RecalculateAllAtOnce(true);
  const anew = differenceOf(laid, linesOf(document), isSameLine);
  if (anew) return `layout: ${anew}`;
  const opened = editor.openText(fileOf(binaryOf(document)));
  const reopened = differenceOf(laid, linesOf(opened), isSameLine);
  return reopened && `saved: ${reopened}`;
}
