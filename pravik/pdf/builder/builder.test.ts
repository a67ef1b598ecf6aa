/*
 * Runs scripts against opened PDFs through the interpreter and checks what they answer, what they
 * change in the document, and what a saved file holds when it is read again. The tests share one
 * interpreter module, while each opens its own document.
 */
import { beforeAll, expect, test } from 'vitest';
import { History, setEditor } from '../../common/base/globals.ts';
import type { Wrapper } from '../../common/builder/wrapper.ts';
import { interpret, loadInterpreter } from '../../common/scripts/Interpreter.ts';
import type { CPDFDoc } from '../model/CPDFDoc.ts';
import { madeDocument } from '../testing/madePdf.ts';
import { openPdf, readPdf, savePdf } from '../testing/openedPdf.ts';
import { makeApi } from './index.ts';

let module: Awaited<ReturnType<typeof loadInterpreter>>;
beforeAll(async () => {
  module = await loadInterpreter();
});

/**
 * The editor has to be set before the script runs, since the script's objects find the document
 * through it. The script runs inside runAction, which makes its changes one step to undo. Its
 * answer leaves the callback through the outer variable.
 */
function run(pdf: CPDFDoc, script: string): unknown {
  setEditor({ pdf, logicDocument: pdf, addBuilderEndAction() {}, sendEvent() {} } as never);
  let answer: unknown;
  pdf.runAction(0, () => {
    answer = interpret(module, script, makeApi() as Wrapper);
  });
  return answer;
}

const field =
  '<< /Type /Annot /Subtype /Widget /FT /Tx /T (price) /Rect [72 500 272 520] /DA (/Helv 12 Tf 0 g) /F 4 /V (5) >>';
const figure = (kind: string, more: string): string =>
  `<< /Type /Annot /Subtype /${kind} /Rect [100 600 200 700] /C [1 0 0] ${more} >>`;

test('a script gives a field its format, and other programs find that in the file', async () => {
  const bytes = madeDocument([{ annotations: [field] }]);
  const document = await openPdf(bytes);
  const script = `
    const price = Api.GetDocument().GetField('price');
    const early = price.SetValidateRange(true, 0);
    price.SetDateFormat('yyyy');
    price.SetNumberFormat(2, 'comma.dot', 'black-minus', '"€\\\\\\n', true);
    [early, price.SetValidateRange(true, 1)]`;
  // The first range is refused because the field has no number format yet; the second comes after
  // SetNumberFormat and is taken.
  expect(run(document, script)).toEqual([false, true]);
  const [saved] = (await readPdf(await savePdf(document, bytes))).getNotes(0).fields;
  // The currency text is a quote, a euro sign, a backslash and a line break. In the file it stands
  // inside a quoted script string, so the quote and the backslash must be escaped and the line
  // break written as a code. The replacement halves the doubled backslashes of this literal.
  const values = '(2,0,0,0,"\\\\"€\\\\\\\\\\\\u000a",true);'.replaceAll('\\\\', '\\');
  expect(saved!.scripts).toEqual({
    format: `AFNumber_Format${values}`,
    keystroke: `AFNumber_Keystroke${values}`,
    validate: 'AFRange_Validate(true,1,false,undefined);',
  });
  // The format changes what is shown, not what is stored: the value stays 5.
  expect([saved!.value, document.fields[0]!.shown]).toEqual(['5', '"€\\\n5.00']);
  expect(() => run(document, `Api.GetDocument().GetField('price').SetAlignment('top')`)).toThrow(/InvalidSetError/);
});

test('fields take from scripts and hosts only what people could fill in', async () => {
  // With the first flag alone the field is a dropDownList, bound to its options; with the second
  // as well it is a comboBox, which also takes text of one's own.
  const choice = (name: string, flags: number): string =>
    `<< /Type /Annot /Subtype /Widget /FT /Ch /Ff ${flags} /T (${name}) /Opt [(Oslo) (Rome)] /V (Oslo) /Rect [72 400 272 420] /DA (/Helv 12 Tf 0 g) /F 4 >>`;
  const document = await openPdf(
    madeDocument([{ annotations: [field, choice('town', 1 << 17), choice('open', (1 << 17) | (1 << 18))] }]),
  );
  const script = `
    const own = Api.GetDocument();
    const price = own.GetField('price');
    price.SetNumberFormat(2, 'comma.dot', 'black-minus', '', true);
    price.SetValidateRange(true, 10);
    const set = (name, value) => own.GetField(name).SetValue(value);
    [set('price', 4), set('price', 'x'), set('price', 12), set('town', 'Mars'), set('town', 'Rome'), set('open', 'Mars')]`;
  // With a minimum of 10, price refuses 4 and the text x but takes 12. Mars is not among the
  // options of town, while Rome is; open takes Mars although it isn't listed.
  expect(run(document, script)).toEqual([false, false, true, false, true, true]);
  const values = [
    { key: 'price', value: '3' },
    { key: 'town', value: 'Oslo' },
  ];
  // The error names the refused field alone. The other entry is still applied, as the next check
  // shows: town goes from Rome back to Oslo, and price keeps its 12.
  expect(() => document.setFormsData(values)).toThrow('These forms do not take their values: price');
  expect(document.getFormsData().map(({ type, value }) => [type, value])).toEqual([
    ['text', '12'],
    ['dropDownList', 'Oslo'],
    ['comboBox', 'Mars'],
  ]);
  // Where people only fill in, a script does no more.
  const isOpen = (script: string): boolean => {
    // Runs one call and then asks about the newest step in the history, so each answer is about
    // that call.
    run(document, `Api.GetDocument().GetField('open').${script}`);
    return document.areChangesOpen(History.GetLastChanges?.(1) ?? []);
  };
  // Giving a value counts as filling in; changing the alignment changes the form itself.
  expect([isOpen("SetValue('Bern')"), isOpen("SetAlignment('right')")]).toEqual([true, false]);
});

test('a script moves figures: the rectangle follows what is drawn, and one step takes it back', async () => {
  const corners = figure('Polygon', '/Vertices [100 600 200 600 150 700]');
  const bytes = madeDocument([{ annotations: [figure('Circle', '/BS << /W 2 >> /Border [0 0 2]'), corners] }]);
  const document = await openPdf(bytes);
  const [circle, polygon] = document.annots;
  // A copy, so that the later comparison doesn't depend on the annotation's own array.
  const before = [...circle!.GetRect()];
  run(
    document,
    `const [circle, polygon] = Api.GetDocument().GetAllAnnots();
    circle.SetRect([100, 100, 200, 200]);
    polygon.SetVertices([{ x: 10, y: 10 }, { x: 50, y: 10 }, { x: 30, y: 40 }]);`,
  );
  const rounded = (values: readonly number[]): number[] => values.map((value) => Math.round(value * 100) / 100);
  // The line is two points wide, half of it outside of the ellipse.
  expect(rounded(circle!.GetRect())).toEqual([97, 97, 203, 203]);
  // The differences lead back to the rectangle the script asked for: 97 + 3 is 100, and 203 - 3 is
  // 200.
  expect(rounded(circle!.GetRectangleDiff())).toEqual([3, 3, 3, 3]);
  const { notes } = (await readPdf(await savePdf(document, bytes))).getNotes(0);
  expect(rounded(notes[0]!.rect)).toEqual([97, 97, 203, 203]);
  expect(rounded(notes[1]!.vertices)).toEqual([10, 10, 50, 10, 30, 40]);
  document.Document_Undo();
  // One step takes back both calls of the script. The polygon's points count from the top, so 600
  // and 700 in the file are 242 and 142 here.
  expect([circle!.GetRect(), polygon!.GetVertices()]).toEqual([before, [100, 242, 200, 242, 150, 142]]);
  expect(() => run(document, 'Api.GetDocument().GetAllAnnots()[1].SetVertices([])')).toThrow(
    'The path parameter must be a non empty array',
  );
});
