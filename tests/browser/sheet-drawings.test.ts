/*
 * Builds workbooks in memory as XLSX parts, opens them in a browser, and checks how drawings and
 * form controls over the cells respond to mouse, keys, fingers and editor calls. A test turns a
 * cell name into a window point with `inCell`, acts there, and reads the outcome from the `editor`
 * object inside the frame, mostly through `boxes` and `valueIn`. Mouse tests open their page with
 * `openWithMouse`, the two touch tests with `openOnPhone`. Steps within a test build on one
 * another: selection, scroll position and undo history carry over from each to the next. Where an
 * effect can come late the tests poll, elsewhere they read at once.
 */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { c_oKweCellAnchorType } from '#pravik/common/base/codes/binary/spreadsheetDrawings.ts';
import { ControlKind } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { useBrowser } from './browser.ts';
import { untilStill } from './editors.ts';
import { openOnPhone, type Point, wait } from './phone.ts';
import { pickFile } from './pickedFile.ts';
import { useHost } from './viewer-host.ts';

// Drawings over the cells of a sheet, as people select, move, write and copy them.

const browser = useBrowser();
const host = useHost();

/**
 * Functions given to `frame.evaluate` run inside the page and can't close over anything here, so
 * each reaches the editor through `window` with this cast and gets other values as arguments.
 */
type Editor = { editor: kwe_spreadsheet_api };

/**
 * One corner of an anchor. Columns and rows count from 0, and the zero offsets put the corner
 * exactly on the upper left of that cell, so a `to` corner names the first column and row that are
 * no longer covered.
 */
const end = (name: string, col: number, row: number): string =>
  `<xdr:${name}><xdr:col>${col}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
/**
 * A filled rectangle two columns wide and four rows high, starting in the fourth row: `box(2, 1,
 * 'one')` runs from column 1 to 3 and row 3 to 7, which covers B4:C7. The text goes into the XML
 * unescaped, and the test of larger letters relies on that to put in a second run.
 */
const box = (id: number, col: number, text: string): string =>
  `<xdr:twoCellAnchor>${end('from', col, 3)}${end('to', col + 2, 7)}<xdr:sp macro="" textlink=""><xdr:nvSpPr><xdr:cNvPr id="${id}" name="Box ${id}"/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="9BC2E6"/></a:solidFill></xdr:spPr><xdr:txBody><a:bodyPr/><a:lstStyle/><a:p><a:r><a:t>${text}</a:t></a:r></a:p></xdr:txBody></xdr:sp><xdr:clientData/></xdr:twoCellAnchor>`;
/**
 * Called without boxes, this still writes a drawing part, just an empty one. A1 holds 3, which the
 * test of lines uses to show that no key reached the cell.
 */
const withBoxes = (...boxes: string[]): Uint8Array =>
  makeXlsx({
    sheet: '<sheetData><row r="1"><c r="A1"><v>3</v></c></row></sheetData><drawing r:id="d"/>',
    sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
    parts: { 'xl/drawings/drawing1.xml': `<xdr:wsDr>${boxes.join('')}</xdr:wsDr>` },
  });
/**
 * Box one covers B4:C7 and box two E4:F7, with column D free between them. So C6 is a point inside
 * the first, F6 one inside the second, and a move by one column to the right doesn't make them
 * overlap.
 */
const file = withBoxes(box(2, 1, 'one'), box(3, 4, 'two'));

/** A point in a cell, in the window. */
const inCell = async (frame: Frame, name: string): Promise<Point> => {
  // The mouse takes points of the whole page, while the grid measures itself within its frame, so
  // the place of the frame element is added at the end.
  const { x, y } = (await (await frame.frameElement()).boundingBox())!;
  const place = await frame.evaluate((cell) => {
    const { view } = (window as unknown as Editor).editor;
    const { left, top } = view.grid.getBoundingClientRect();
    // The cell has to be in view: `boxInView` can give null for one that is not, and the
    // destructuring then throws.
    const { bbox } = view.sheet!.getRange2(cell)!;
    const { x: across, y: down, w, h } = view.boxInView(bbox)!;
    return [left + across + w / 2, top + down + h / 2] as const;
  }, name);
  return [x + place[0], y + place[1]];
};
/** The boxes with their first cells and their texts; those that are selected are marked. */
const boxes = (frame: Frame): Promise<string[]> =>
  frame.evaluate(() => {
    // The order is that of the sheet's `Drawings`, and the cell is written as column and row from
    // 0: '*2,3 one' is a selected box that begins at C4. A drawing without text keeps the space
    // after its cell, as in '2,3 ', while spaces around a text are trimmed, so a trailing one goes
    // unseen.
    const { sheet } = (window as unknown as Editor).editor.view;
    return sheet!.Drawings.map(({ graphicObject: object, from }) => {
      const text = object!.getDocContent()?.GetFirstParagraph()?.GetText() ?? '';
      return `${object!.selected ? '*' : ''}${from.col},${from.row} ${text.trim()}`;
    });
  });
/**
 * Pixels from one column to the next in these sheets, which set no widths of their own. A drag
 * this far to the right takes a box from column 1 to column 2.
 */
const columnWidth = 64;

const valueIn = (frame: Frame, cell: string): Promise<string> =>
  frame.evaluate((name) => (window as unknown as Editor).editor.view.sheet!.getRange2(name)!.getValue(), cell);

/**
 * The window is large enough for the cells that the tests press without scrolling. A test that
 * takes `errors` compares it with an empty list as its last step, so an error raised anywhere on
 * the way makes it fail.
 */
async function openWithMouse(bytes: Uint8Array): Promise<{ page: Page; frame: Frame; errors: string[] }> {
  const { page, errors } = await browser.reopen('about:blank', { viewport: { width: 1280, height: 800 } });
  const frame = await pickFile(page, 'Boxes.xlsx', bytes);
  return { page, frame, errors };
}

// The order within the drawing part decides what lies above what: 1027 at the bottom, then 1026,
// the box over B4:C7, and 1025 on top. Controls 1025 at C5 and 1026 at C6 both lie within the box,
// 1027 at C11 outside it. The hidden shapes tie each control to its place in that order by the
// number in `spid`.
test('a control takes a press where it lies above a box, and not where a box covers it', async () => {
  const standIn = (id: number, row: number): string =>
    `<xdr:twoCellAnchor>${end('from', 2, row)}${end('to', 3, row + 1)}<xdr:sp macro="" textlink=""><xdr:nvSpPr><xdr:cNvPr id="${id}" name="" hidden="1"><a:extLst><a:ext><a14:compatExt spid="_x0000_s${id}"/></a:ext></a:extLst></xdr:cNvPr><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr/></xdr:sp><xdr:clientData/></xdr:twoCellAnchor>`;
  const control = (id: number, row: number): string =>
    `<control shapeId="${id}" r:id="c${row}" name="${id}"><controlPr><anchor>${end('from', 2, row)}${end('to', 3, row + 1)}</anchor></controlPr></control>`;
  const { page, frame, errors } = await openWithMouse(
    makeXlsx({
      sheet: `<sheetData/><drawing r:id="d"/><controls>${control(1025, 4)}${control(1026, 5)}${control(1027, 10)}</controls>`,
      sheetLinks: [
        ['d', 'drawing', '../drawings/drawing1.xml'],
        ['c4', 'ctrlProp', '../ctrlProps/c4.xml'],
        ['c5', 'ctrlProp', '../ctrlProps/c5.xml'],
        ['c10', 'ctrlProp', '../ctrlProps/c10.xml'],
      ],
      parts: {
        'xl/drawings/drawing1.xml': `<xdr:wsDr>${standIn(1027, 10)}${standIn(1026, 5)}${box(2, 1, '')}${standIn(1025, 4)}</xdr:wsDr>`,
        'xl/ctrlProps/c4.xml': '<x14:formControlPr objectType="CheckBox" fmlaLink="$A$1"/>',
        'xl/ctrlProps/c5.xml': '<x14:formControlPr objectType="CheckBox" fmlaLink="$A$2"/>',
        'xl/ctrlProps/c10.xml': '<x14:formControlPr objectType="CheckBox"/>',
      },
    }),
  );
  // Without one that lay at the bottom, the others lie as before.
  await page.mouse.click(...(await inCell(frame, 'C11')), { button: 'right' });
  // Escape ends the menu of the right press but leaves the control selected, so Delete then
  // removes it.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Delete');
  const countControls = (): Promise<number> =>
    frame.evaluate(() => (window as unknown as Editor).editor.view.objectRender.getLayers().length - 1);
  // One of the layers is no control, so it is taken off the count. Of three controls two must be
  // left before the next presses, since these check the order after the removal.
  await expect.poll(countControls).toBe(2);
  await page.mouse.click(...(await inCell(frame, 'C5')));
  await page.mouse.click(...(await inCell(frame, 'C6')));
  // The press at C5 reached the control on top and set A1. The one at C6 reached the box, which is
  // now selected, and A2 stayed empty.
  expect([await valueIn(frame, 'A1'), await valueIn(frame, 'A2'), await boxes(frame)]).toEqual(['TRUE', '', ['*1,3 ']]);
  expect(errors).toEqual([]);
});

test('people scroll to a box far behind the last cells', async () => {
  // The digits are put in front of the row numbers that are there: 3 becomes 403 and 7 becomes
  // 407, so the box ends at row index 407 while the last filled cell is in the first row.
  const far = box(2, 1, 'one').replaceAll('<xdr:row>', '<xdr:row>40');
  const bytes = makeXlsx({
    sheet: '<sheetData><row r="1"><c r="A1"><v>3</v></c></row></sheetData><drawing r:id="d"/>',
    sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
    parts: { 'xl/drawings/drawing1.xml': `<xdr:wsDr>${far}</xdr:wsDr>` },
  });
  const { page, frame } = await openWithMouse(bytes);
  // A wheel turns what is under the pointer, so the pointer has to be over the cells first.
  await page.mouse.move(...(await inCell(frame, 'C6')));
  await page.mouse.wheel(0, 100_000);
  const isSeen = () => frame.evaluate(() => (window as unknown as Editor).editor.view.edgeOnAxis(true, 407) !== null);
  await expect.poll(isSeen).toBe(true);
});

// The order matters for the undo steps at the end: move, three typed words, paste. Each check
// before them fixes the state to which a later undo has to return.
test('a box is moved, written and copied, each as one step, and each word; then keys are for the cells again', async () => {
  const { page, frame, errors } = await openWithMouse(file);
  const [x, y] = await inCell(frame, 'C6');
  await page.mouse.move(x, y);
  await page.mouse.down();
  // Steps in between make this a drag with several moves, as a hand makes it, instead of one jump.
  await page.mouse.move(x + columnWidth, y, { steps: 4 });
  await page.mouse.up();
  expect(await boxes(frame)).toEqual(['*2,3 one', '4,3 two']);
  await page.keyboard.type('s or more');
  expect(await boxes(frame)).toEqual(['*2,3 ones or more', '4,3 two']);
  // Escape leaves the text but keeps the box selected, so the copy is one of the box and not of
  // letters.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+C');
  await page.mouse.click(...(await inCell(frame, 'B15')));
  await page.keyboard.press('Control+V');
  await expect.poll(() => boxes(frame)).toEqual(['2,3 ones or more', '4,3 two', '*1,14 ones or more']);
  // Five undos for five steps: the paste goes first, then ' more', ' or' and 's', each word by
  // itself, and last the move from column 2 back to 1. The mark of selection is removed before
  // comparing, as this is about places and texts only.
  for (const now of [
    ['2,3 ones or more', '4,3 two'],
    ['2,3 ones or', '4,3 two'],
    ['2,3 ones', '4,3 two'],
    ['2,3 one', '4,3 two'],
    ['1,3 one', '4,3 two'],
  ]) {
    await page.keyboard.press('Control+Z');
    expect((await boxes(frame)).map((one) => one.replace('*', ''))).toEqual(now);
  }
  await page.mouse.click(...(await inCell(frame, 'A9')));
  await page.keyboard.type('12');
  await page.keyboard.press('Enter');
  expect(await valueIn(frame, 'A9')).toBe('12');
  // Of a web page, a box takes what is stressed, and no other look.
  await page.mouse.dblclick(...(await inCell(frame, 'F6')));
  // The event is made within the page with its own data, so the test decides exactly which HTML
  // arrives, whatever the clipboard holds. It goes to the focused element, which the double click
  // before has made the one that writes into box two.
  const runs = await frame.evaluate(() => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/html', '<p style="font: 30px Georgia; color: red">a <b>b</b></p>');
    const area = document.activeElement!;
    area.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    const looks: unknown[] = [];
    const content = (window as unknown as Editor).editor.view.sheet!.Drawings[1]!.graphicObject!.getDocContent()!;
    // `push` gives the new length, which is at least 1, so the comparison is false for each run
    // and the walk goes on to the next.
    content.GetFirstParagraph()!.CheckRunContent(({ Pr }) => looks.push([Pr.Bold, Pr.FontSize]) === 0);
    return looks;
  });
  // The bold run has no size of its own, though the page asked for 30px: undefined means that
  // nothing was set on the run.
  expect(runs).toContainEqual([true, undefined]);
  expect(errors).toEqual([]);
});

test('while a line is drawn point by point, keys change no cell; Enter ends it, and undo takes it back', async () => {
  const { page, frame, errors } = await openWithMouse(withBoxes());
  // A1 becomes the active cell, the one that Delete or 7 would change if a key went past the
  // drawing. The last check finds its 3 still there.
  await page.mouse.click(...(await inCell(frame, 'A1')));
  // While the second one is drawn, the first has had the keys.
  for (const seen of [['*2,3 '], ['2,3 ', '*2,3 ']]) {
    await frame.evaluate(() => (window as unknown as Editor).editor.StartAddShape('polyline2'));
    for (const cell of ['C4', 'E4', 'E8']) await page.mouse.click(...(await inCell(frame, cell)));
    for (const key of ['Delete', '7', 'Enter']) await page.keyboard.press(key);
    await expect.poll(() => boxes(frame)).toEqual(seen);
  }
  // One that has only begun is all that is taken back.
  await frame.evaluate(() => (window as unknown as Editor).editor.StartAddShape('polyline2'));
  for (const cell of ['C4', 'E4']) await page.mouse.click(...(await inCell(frame, cell)));
  // Two points are set and the line isn't ended, so undo drops the unfinished line. The two
  // finished ones before it must stay, though they are the latest steps in the history.
  await page.keyboard.press('Control+Z');
  const isDrawing = (): Promise<boolean | undefined> =>
    frame.evaluate(() => (window as unknown as Editor).editor.getGraphicController()?.isDragging);
  await expect.poll(isDrawing).toBe(false);
  expect(await boxes(frame)).toEqual(['2,3 ', '2,3 ']);
  // Who only reads from now on has nothing to draw with.
  const tool = await frame.evaluate(() => {
    const { editor } = window as unknown as Editor;
    editor.StartAddShape('rect');
    editor.kwe_setDocumentMode('view');
    return editor.drawingTool;
  });
  expect(tool).toBeNull();
  expect([await valueIn(frame, 'A1'), errors]).toEqual(['3', []]);
});

test('what says why a locked box stays where it is has the keys', async () => {
  const { page, frame, errors } = await openWithMouse(
    makeXlsx({
      sheet: '<sheetData/><sheetProtection sheet="1" objects="1"/><drawing r:id="d"/>',
      sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
      parts: { 'xl/drawings/drawing1.xml': `<xdr:wsDr>${box(2, 1, 'one')}</xdr:wsDr>` },
    }),
  );
  const dialog = frame.locator('[role=dialog]').filter({ visible: true });
  const [x, y] = await inCell(frame, 'C7');
  // Both changes are tried while the button is down on the box, once as a drag and once as Delete.
  // The dialog must then get Escape although the press went to the sheet, and it has to be gone
  // before the next round, or that would find the old one and pass without a new answer.
  for (const change of [() => page.mouse.move(x + columnWidth, y, { steps: 4 }), () => page.keyboard.press('Delete')]) {
    await page.mouse.move(x, y);
    await page.mouse.down();
    await change();
    await page.mouse.up();
    await dialog.waitFor();
    await page.keyboard.press('Escape');
    await dialog.waitFor({ state: 'detached' });
  }
  // The place and text count here; whether the box is marked as selected is left open.
  expect([await boxes(frame), errors]).toEqual([[expect.stringContaining('1,3 one')], []]);
});

test('copies of a box that stays where it is and on no paper do so, too', async () => {
  // Given a string, `replace` changes the first match, and closing tags start with '</', so the
  // attributes land in the opening tags.
  const fixed = box(2, 1, 'one')
    .replace('<xdr:twoCellAnchor', '<xdr:twoCellAnchor editAs="absolute"')
    .replace('<xdr:clientData', '<xdr:clientData fPrintsWithSheet="0"');
  const { page, frame, errors } = await openWithMouse(withBoxes(fixed));
  const [x, y] = await inCell(frame, 'C6');
  await page.mouse.move(x, y);
  // Control is held from before the press until after the release, which makes the drag leave the
  // box and put down a copy: three columns on, from 1 to 4. That copy is then selected, so the
  // paste at B15 is a copy of a copy, and all three must agree on both settings.
  await page.keyboard.down('Control');
  await page.mouse.down();
  await page.mouse.move(x + 3 * columnWidth, y, { steps: 4 });
  await page.mouse.up();
  await page.keyboard.up('Control');
  await page.keyboard.press('Control+C');
  await page.mouse.click(...(await inCell(frame, 'B15')));
  await page.keyboard.press('Control+V');
  await expect.poll(() => boxes(frame)).toEqual(['1,3 one', '4,3 one', '*1,14 one']);
  const ties = await frame.evaluate(() =>
    (window as unknown as Editor).editor.view.sheet!.Drawings.map((drawing) => [drawing.editAs, drawing.isPrinted]),
  );
  expect(ties).toEqual(Array(3).fill([c_oKweCellAnchorType.cellanchorAbsolute, false]));
  expect(errors).toEqual([]);
});

// The cell goes to 45 and the box follows. Typing 'kg' into the box cuts the tie, so 46 in the
// cell leaves '45kg'. Two undos take back 46 and then 'kg', which also restores the tie: the box
// follows to 47.
test('a box shows what its cell does, until somebody writes into it', async () => {
  const linked = box(2, 1, '3').replace('textlink=""', 'textlink="Data!$A$1"');
  const { page, frame, errors } = await openWithMouse(
    makeXlsx({
      sheet: '<sheetData><row r="1"><c r="A1"><v>3</v></c></row></sheetData><drawing r:id="d"/>',
      sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
      parts: { 'xl/drawings/drawing1.xml': `<xdr:wsDr>${linked}</xdr:wsDr>` },
    }),
  );
  // The press on A1 takes the keys away from the box, without which the text would be typed into
  // it. The boxes are read right after Enter, so they have to be up to date by then.
  const fill = async (text: string): Promise<string[]> => {
    await page.mouse.click(...(await inCell(frame, 'A1')));
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
    return boxes(frame);
  };
  expect(await fill('45')).toEqual(['1,3 45']);
  await page.mouse.click(...(await inCell(frame, 'C6')));
  await page.keyboard.type('kg');
  expect(await fill('46')).toEqual(['1,3 45kg']);
  await page.keyboard.press('Control+Z');
  await page.keyboard.press('Control+Z');
  expect(await boxes(frame)).toEqual(['*1,3 45']);
  expect(await fill('47')).toEqual(['1,3 47']);
  expect(errors).toEqual([]);
});

test('a new chart comes into sight, however far its cells reach, and beside others where there is room', async () => {
  const { frame, errors } = await openWithMouse(file);
  const corners = await frame.evaluate(() => {
    const { editor } = window as unknown as Editor;
    const { view } = editor;
    // The charts stay as they are put in, so each has to find a place among those before it. The
    // first begins in row 7, just where the boxes end, the second in the same row further right at
    // column 8, and the third lower at row 14. The new one is the last of `Drawings`.
    return ['A1:C2', 'A1:CZ2', 'A1:CZ200'].map((cells) => {
      view.goToOrName(cells);
      editor.kwe_insertChart(0);
      const { col, row } = view.sheet!.Drawings.at(-1)!.from;
      return `${col},${row}`;
    });
  });
  expect(corners).toEqual(['1,7', '8,7', '0,14']);
  const numbers = await frame.evaluate(() => {
    const { editor } = window as unknown as Editor;
    const copied = new Map<number, unknown>();
    // Copy and paste go through the editor's own calls: what it hands over for kind 4 is kept in a
    // map and given back under the same kind.
    editor.kwe_CheckCopy({ pushData: (kind, value) => void copied.set(kind, value) }, 4);
    editor.kwe_PasteData(4, String(copied.get(4)), null, '');
    const numbersNow = () => editor.view.sheet!.Drawings.map(({ graphicObject }) => graphicObject!.getFormatId());
    const before = numbersNow();
    editor.Undo();
    editor.Redo();
    return [before, numbersNow()];
  });
  // As many different numbers as drawings means that the pasted one got a number of its own. After
  // undo and redo the list must be the same, so a redo may not hand out new numbers.
  expect([new Set(numbers[0]).size, numbers[1]]).toEqual([numbers[0]!.length, numbers[0]]);
  expect(errors).toEqual([]);
});

test('the frame of cells that a formula names grows along their row with the mouse at its corner', async () => {
  const { page, frame, errors } = await openWithMouse(file);
  await page.mouse.click(...(await inCell(frame, 'A9')));
  // The formula stays open, without its bracket, so the editor still shows the frame around A1:A2.
  // Enter adds the bracket at the end.
  await page.keyboard.type('=SUM(A1:A2');
  /** The corner between two cells. */
  const between = async (...cells: [string, string]): Promise<Point> => {
    // The mean of the middles of two diagonal neighbours is the corner they share, as long as rows
    // and columns are equally large. For A2 and B3 that is the lower right corner of A1:A2.
    const [[left, top], [right, bottom]] = [await inCell(frame, cells[0]), await inCell(frame, cells[1])];
    return [(left + right) / 2, (top + bottom) / 2];
  };
  await page.mouse.move(...(await between('A2', 'B3')));
  await page.mouse.down();
  await page.mouse.move(...(await between('B2', 'C3')), { steps: 5 });
  await page.mouse.up();
  await page.keyboard.press('Enter');
  const formula = await frame.evaluate(() =>
    (window as unknown as Editor).editor.view.sheet!.getRange2('A9')!.getValueForEdit(),
  );
  expect([formula, errors]).toEqual(['=SUM(A1:B2)', []]);
});

test.each([false, true])(
  'a shape that keys put in begins at the active cell and is seen, from right to left: %s',
  async (isRightToLeft) => {
    const { frame, errors } = await openWithMouse(makeXlsx({ sheet: '<sheetData/>' }));
    const place = await frame.evaluate((isRightToLeft) => {
      const { editor } = window as unknown as Editor;
      editor.kwe_setSheetView({ isRightToLeft });
      const { view } = editor;
      // C90 is below what the window shows at first. The shape has to begin there, at column 2 and
      // row 89, and the cell has to be in view afterwards, so putting it in also scrolls.
      view.select(view.sheet!.getRange2('C90')!.bbox!);
      editor.AddUsualShape('rect');
      const { from } = view.sheet!.Drawings[0]!;
      return [from.col, from.row, view.boxInView(view.activeCell) !== null];
    }, isRightToLeft);
    expect([place, errors]).toEqual([[2, 89, true], []]);
  },
);

test('formatting on the pointer goes to the next cells, that of a drawing to the next drawing', async () => {
  const { page, frame, errors } = await openWithMouse(file);
  const painter = frame.getByRole('button', { name: 'Copy formatting' });
  await frame.evaluate(() => (window as unknown as Editor).editor.kwe_setBold(true));
  await painter.click();
  // The painter was taken up with the bold A1. The press on A9 uses it up, so A10 is just selected
  // and stays as it was: true, true, false for rows 0, 8 and 9.
  for (const cell of ['A9', 'A10']) await page.mouse.click(...(await inCell(frame, cell)));
  const isBold = () =>
    frame.evaluate(() => {
      const { sheet } = (window as unknown as Editor).editor.view;
      return [0, 8, 9].map((row) => sheet!.getCompiledStyle(row, 0)?.font?.b === true);
    });
  expect(await isBold()).toEqual([true, true, false]);

  await page.mouse.click(...(await inCell(frame, 'C6')));
  await frame.evaluate(() => {
    const { view } = (window as unknown as Editor).editor;
    // Both boxes come filled from the file. Removing the fill of the first gives it a look that
    // the second can have only from the painter.
    view.objectRender.controller.changeDrawings(0, () => view.sheet!.Drawings[0]!.graphicObject!.spPr!.setFill(null));
  });
  await painter.click();
  await page.mouse.click(...(await inCell(frame, 'F6')));
  const filled = () =>
    frame.evaluate(() =>
      (window as unknown as Editor).editor.view.sheet!.Drawings.map(({ graphicObject }) => graphicObject!.isFilled()),
    );
  expect(await filled()).toEqual([false, false]);
  expect(errors).toEqual([]);
});

test('what has a sheet for itself can be written, but neither moved nor removed', async () => {
  // The pattern takes away the opening tag and both corners, so the columns given to `box` no
  // longer matter. The closing tag is exchanged further below, and both have to be changed for the
  // XML to stay well formed. The extent is 0 by 0, yet the drawing must be found under the pointer
  // at C9.
  const whole = box(2, 0, 'one').replace(
    /^<xdr:twoCellAnchor>.*?<xdr:sp /,
    '<xdr:absoluteAnchor><xdr:pos x="0" y="0"/><xdr:ext cx="0" cy="0"/><xdr:sp ',
  );
  const { page, frame, errors } = await openWithMouse(
    makeXlsx({
      workbookLinks: [['c', 'chartsheet', 'chartsheets/sheet1.xml']],
      otherSheets: '<sheet name="Chart" sheetId="9" r:id="c"/>',
      parts: {
        'xl/chartsheets/sheet1.xml':
          '<chartsheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><drawing r:id="d"/></chartsheet>',
        'xl/drawings/drawing1.xml': `<xdr:wsDr>${whole.replace('</xdr:twoCellAnchor>', '</xdr:absoluteAnchor>')}</xdr:wsDr>`,
      },
      links: { 'xl/chartsheets/sheet1.xml': [['d', 'drawing', '../drawings/drawing1.xml']] },
    }),
  );
  await frame.getByRole('tab', { name: 'Chart', exact: true }).last().click();
  const [x, y] = await inCell(frame, 'C9');
  // The drag and Delete must have no effect, while the text typed after them goes into the
  // drawing. One check at the end covers all three: still at 0,0, still there, and with ' more'
  // added.
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + columnWidth, y, { steps: 4 });
  await page.mouse.up();
  await page.keyboard.press('Delete');
  await page.keyboard.type(' more');
  expect(await boxes(frame)).toEqual(['*0,0 one more']);
  // It has no cells to format, but a page.
  expect(await frame.getByRole('button', { name: /^Bold/ }).isEnabled()).toBe(true);
  // The first Escape leaves the text, the second would give up the selection elsewhere. Here the
  // drawing stays selected, as the next checks show.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect.poll(() => frame.getByRole('button', { name: /^Wrap text/ }).isEnabled()).toBe(false);
  // Commands are for the only thing that there is.
  expect(await boxes(frame)).toEqual(['*0,0 one more']);
  const marginNow = await frame.evaluate(() => {
    const { editor } = window as unknown as Editor;
    editor.kwe_setPageOptions({ left: 30 });
    return editor.kwe_getPageOptions().left;
  });
  expect(marginNow).toBe(30);
  expect(errors).toEqual([]);
});

test('a finger scrolls over a box until it has tapped that; then it moves it, and another tap goes into the text, which stays in sight', async () => {
  const { page, frame, fingers, errors } = await openOnPhone(browser, host, 'Boxes.xlsx', file);
  const scrolled = (): Promise<number> =>
    frame.evaluate(() => (window as unknown as Editor).editor.view.scroller.scrollTop);
  const [x, y] = await inCell(frame, 'C6');
  // The finger goes up by 60 over a box that isn't selected, so the sheet scrolls and the box
  // stays. `untilStill` waits for the scrolling to run out, since it would otherwise work against
  // the return to the top.
  await fingers.drag([x, y + 60], [x, y]);
  await fingers.send('touchEnd');
  await expect.poll(scrolled).toBeGreaterThan(0);
  await untilStill(scrolled);
  await frame.evaluate(() => (window as unknown as Editor).editor.view.scroller.scrollTo(0, 0));
  await wait(400);
  await fingers.tap([x, y]);
  await expect.poll(() => boxes(frame)).toEqual(['*1,3 one', '4,3 two']);
  const before = await scrolled();
  // The same way in the other direction, but now the box is selected: 60 pixels are three rows, so
  // it goes from row 3 to 6, and the scroll position must not change.
  await fingers.drag([x, y], [x, y + 60]);
  await fingers.send('touchEnd');
  await expect.poll(() => boxes(frame)).toEqual(['*1,6 one', '4,3 two']);
  expect(await scrolled()).toBe(before);
  await wait(600);
  // A finger that taps trembles.
  const [tapX, tapY] = await inCell(frame, 'B7');
  await fingers.drag([tapX, tapY], [tapX + 4, tapY + 3], 2);
  await fingers.send('touchEnd');
  await wait(200);
  await page.keyboard.type('x');
  await expect.poll(async () => (await boxes(frame))[0]).toMatch(/x/);
  // The keyboard has come up.
  await page.evaluate(() => call('setVisibleHeight', { height: 280 }));
  // With less height left, the sheet has to scroll by itself to keep the text that is being
  // written in sight.
  await expect.poll(scrolled).toBeGreaterThan(before);
  expect(errors).toEqual([]);
});

test('a tap close beside a box goes to the cell there, also where a handle of the box stands', async () => {
  const { frame, fingers, errors } = await openOnPhone(browser, host, 'Boxes.xlsx', file);
  const activeCell = (): Promise<string> =>
    frame.evaluate(() => (window as unknown as Editor).editor.view.activeCell.getName());
  const [x, y] = await inCell(frame, 'D6');
  // Half a column left of the middle of D6 is the edge where box one ends, so this is 4 pixels
  // beside it, within column D.
  const nearBox: Point = [x - columnWidth / 2 + 4, y];
  await fingers.tap(nearBox);
  await expect.poll(activeCell).toBe('D6');
  await fingers.tap(await inCell(frame, 'C6'));
  await expect.poll(() => boxes(frame)).toEqual(['*1,3 one', '4,3 two']);
  await wait(400);
  // This is 14 pixels beside the box and 16 higher, which with rows of 20 pixels falls into D5,
  // near the handle in the middle of the right edge. The box is selected now and shows its
  // handles, but the tap must still go to the cell and end the selection.
  await fingers.tap([nearBox[0] + 10, y - 16]);
  await expect.poll(() => boxes(frame)).toEqual(['1,3 one', '4,3 two']);
  await expect.poll(activeCell).toBe('D5');
  expect(errors).toEqual([]);
});

test('text in a box takes larger letters part by part, and its links are known again', async () => {
  // Closes the run that `box` has opened and begins another of 20 points, as sizes are in
  // hundredths. The end of the template then closes this second one.
  const runs = '</a:t></a:r><a:r><a:rPr sz="2000"/><a:t>large';
  const { frame, errors } = await openWithMouse(
    makeXlsx({
      sheet: '<sheetData/><drawing r:id="d"/>',
      sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
      parts: { 'xl/drawings/drawing1.xml': `<xdr:wsDr>${box(2, 1, `small${runs}`)}</xdr:wsDr>` },
    }),
  );
  const seen = await frame.evaluate(() => {
    const { editor: api } = window as unknown as Editor;
    const { controller } = api.view.objectRender;
    const drawing = controller.drawingObjects.getDrawingObjects()[0]!;
    const text = drawing.getDocContent()!;
    controller.selectObject(drawing, 0);
    api.kwe_changeFontSize(true);
    const sizes: unknown[] = [];
    text.GetFirstParagraph()!.CheckRunContent((run) => {
      // Runs with a single element or none are passed over, which leaves the two with words. Each
      // grows from its own size, the second from 20 to 22, instead of both taking one size.
      if (run.Content.length > 1) sizes.push(run.Get_CompiledPr(false).FontSize);
      return false;
    });
    controller.startEditTextCurrentShape();
    text.SelectAll();
    api.kwe_setHyperlink({ address: '', place: 'Sheet1!A1', text: null, tip: '' });
    const { place } = api.kwe_getHyperlink();
    api.kwe_removeHyperlink();
    text.MoveCursorToEndPos(false);
    // Nothing is selected at the end of the text, so the link brings its own words, and without a
    // given text these are its place: 'Sheet1!B2' follows 'smalllarge'.
    api.kwe_setHyperlink({ address: '', place: 'Sheet1!B2', text: null, tip: '' });
    return [sizes, place, text.GetFirstParagraph()!.GetText({ ParaSeparator: '' })];
  });
  expect(seen).toEqual([[11, 22], 'Sheet1!A1', 'smalllargeSheet1!B2']);
  expect(errors).toEqual([]);
});

test('controls set their cells, and what somebody holds is one step to take back', async () => {
  // Takes the prefix off the outer tags alone; the column and row inside keep theirs. The controls
  // are two columns wide and two rows high: the box to tick over C1:D2, the spinner over C4:D5.
  const place = (name: string, row: number): string =>
    end(name, name === 'from' ? 2 : 4, row).replaceAll(`xdr:${name}>`, `${name}>`);
  const kinds = ['objectType="CheckBox" fmlaLink="$A$1"', 'objectType="Spin" max="9" fmlaLink="$A$2"'];
  const controls = kinds.map(
    (_, index) =>
      `<control shapeId="${1025 + index}" r:id="c${index}" name="c${index}"><controlPr><anchor>${place('from', 3 * index)}${place('to', 3 * index + 2)}</anchor></controlPr></control>`,
  );
  const { page, frame, errors } = await openWithMouse(
    makeXlsx({
      sheet: `<sheetData><row r="2"><c r="A2"><v>9</v></c></row></sheetData><controls>${controls.join('')}</controls>`,
      sheetLinks: kinds.map((_, index) => [`c${index}`, 'ctrlProp', `../ctrlProps/c${index}.xml`]),
      parts: Object.fromEntries(
        kinds.map((values, index) => [`xl/ctrlProps/c${index}.xml`, `<x14:formControlPr ${values}/>`]),
      ),
    }),
  );
  await page.mouse.click(...(await inCell(frame, 'C1')));
  expect(await valueIn(frame, 'A1')).toBe('TRUE');
  await page.mouse.move(...(await inCell(frame, 'C5')));
  await page.mouse.down();
  // The button is still down, so the value can get below 7 only if holding repeats the step: from
  // 9 that takes at least three. C5 is in the lower half of the spinner, which counts down.
  await expect.poll(async () => Number(await valueIn(frame, 'A2'))).toBeLessThan(7);
  await page.mouse.up();
  // One undo brings back 9, past all the repeated steps, and leaves the tick that was set before.
  await page.keyboard.press('Control+Z');
  expect([await valueIn(frame, 'A1'), await valueIn(frame, 'A2')]).toEqual(['TRUE', '9']);
  // In another workbook, which doesn't know what was copied here, they are controls without these cells.
  await page.keyboard.down('Control');
  // With Control held, a press selects a control instead of working it, and the second joins the
  // first. The key stays down for the C that follows, which makes it the copy command.
  for (const cell of ['C1', 'C5']) await page.mouse.click(...(await inCell(frame, cell)));
  await page.keyboard.press('C');
  await page.keyboard.up('Control');
  await frame.evaluate(() => {
    (window as unknown as Editor).editor.copiedDrawings = null;
  });
  await page.mouse.click(...(await inCell(frame, 'F9')));
  await page.keyboard.press('Control+V');
  const selected = () =>
    frame.evaluate(() => {
      const { selectedControls } = (window as unknown as Editor).editor.view.objectRender;
      return selectedControls.map(({ index, kind, values }) => [index, kind, values.fmlaLink]);
    });
  // The pasted controls come after the two that were there, at 0 and 1, so they have index 2 and
  // 3. They keep their kinds but have no linked cell.
  await expect.poll(selected).toEqual([
    [2, ControlKind.CheckBox, null],
    [3, ControlKind.Spin, null],
  ]);
  expect(errors).toEqual([]);
});
