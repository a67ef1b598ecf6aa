/*
 * Exercises the flags of headers and footers, the redraw of slides after a change of the theme,
 * the drawing of a master's own shapes and the colours of table cells. The tests pass in small
 * objects with little more than the members that the tested code calls, and then look at what was
 * recorded, redrawn or counted. History and timers are global, so a hook resets both after each
 * test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { setHistory, setImageLoader } from '../../base/globals.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { openDocument } from '../../history/testing/boxes.ts';
import type { CGlobalImageLoader } from '../../images/CGlobalImageLoader.ts';
import { GenerateDefaultColorMap } from '../colors/ClrMap.ts';
import { CreateBlipFillUniFillFromUrl, CreateUnifillSolidFillSchemeColorByIndex } from '../fills/createFill.ts';
import { CNvPr } from '../shape/nonVisual.ts';
import { GenerateDefaultTheme } from '../theme/defaultTheme.ts';
import { CBg, CBgPr } from './CBg.ts';
import { HF } from './HF.ts';
import { type MasterWithShapes, masterDrawings } from './masterDrawings.ts';
import { recalcSlideInterval, redrawSlide } from './redrawSlide.ts';
import { checkTableCellPr } from './tableCells.ts';

afterEach(() => {
  setHistory(null);
  vi.useRealTimers();
});

test('only flags that change are set, and shown is what nobody hides', () => {
  const { history } = openDocument();
  const flags = new HF();
  // Starting from true makes the first call a change: true to false is one entry. The second call
  // finds false already there, the third goes from false to null for a second entry, and the
  // fourth adds none. The other three flags are null from the start and cost nothing.
  flags.ftr = true;
  history.Create_NewPoint(0);
  const apply = (isFooterShown: boolean) => {
    flags.applySettings({
      get_ShowSlideNum: () => true,
      get_ShowFooter: () => isFooterShown,
      get_ShowHeader: () => true,
      get_ShowDateTime: () => true,
    });
    return [flags.ftr, history.Points[0]!.Items.length];
  };
  expect([apply(false), apply(false), apply(true), apply(true)]).toEqual([
    [false, 1],
    [false, 1],
    [null, 2],
    [null, 2],
  ]);
});

test('after a change of the theme slides are redrawn from the shown one outwards, one at a time', () => {
  vi.useFakeTimers();
  const redrawn: number[] = [];
  const slides = [0, 1, 2, 3].map((num) => ({ num, recalculate: vi.fn() }));
  const presentation = {
    DrawingDocument: { OnRecalculateSlide: (index: number) => redrawn.push(index) },
    GetSlideIndex: (slide: object) => slides.indexOf(slide as (typeof slides)[0]),
    startChangeThemeTimeOutId: setTimeout(() => {}, 0),
    backChangeThemeTimeOutId: null,
    forwardChangeThemeTimeOutId: null,
  };
  // Direction 0 redraws slide 1 at once, clears the start timer and sets one timer for each side.
  redrawSlide(slides[1], presentation, [0, 1, 2, 3], 1, 0, slides);
  expect([[...redrawn], presentation.startChangeThemeTimeOutId]).toEqual([[1], null]);
  vi.advanceTimersByTime(recalcSlideInterval);
  // Both timers fall due together, and the one for the way back was set first, so 0 comes before
  // 2. The way back ends there, while the way forward still has slide 3.
  expect([...redrawn]).toEqual([1, 0, 2]);
  vi.runAllTimers();
  expect(redrawn).toEqual([1, 0, 2, 3]);
  expect([presentation.backChangeThemeTimeOutId, presentation.forwardChangeThemeTimeOutId]).toEqual([null, null]);
});

test("a master draws its own shapes with the values of the slide's fields, and lists its pictures", () => {
  const drawn: string[] = [];
  const laidOut = new Set<string>();
  const shape = (name: string, isPlaceholder: boolean, isHidden: boolean) => ({
    recalculate: () => void laidOut.add(name),
    draw: () => void drawn.push(name),
    isPlaceholder: () => isPlaceholder,
    getCNvProps: () => Object.assign(new CNvPr(), { isHidden }),
    getAllImages: (images: Record<string, boolean>) => Object.assign(images, { [name]: true }),
  });
  const background = new CBg();
  background.bgPr = new CBgPr();
  background.bgPr.Fill = CreateBlipFillUniFillFromUrl('back.png');
  const refreshAllContentsFields = vi.fn();
  const master: MasterWithShapes = {
    cSld: { Bg: background, spTree: [shape('a', false, false), shape('b', true, false), shape('c', false, true)] },
    lastRecalcSlideIndex: -1,
    refreshAllContentsFields,
  };
  const draw = (slide?: { num: number }) => {
    // The methods reach the master through this, so it is passed with call.
    masterDrawings.drawNoPlaceholdersShapesOnly.call(master, {} as CGraphicsBase, slide);
    return refreshAllContentsFields.mock.calls.length;
  };
  // The counts add up over the calls. No slide means -1, which the master already has, so nothing
  // is refreshed; slide 3 differs and refreshes once; going back to -1 refreshes again.
  expect([draw(), draw({ num: 3 }), draw({ num: 3 }), draw(), draw()]).toEqual([0, 1, 1, 2, 2]);
  // Shape b is a placeholder and c is hidden, so each of the five calls draws a alone.
  expect(drawn).toEqual(['a', 'a', 'a', 'a', 'a']);
  expect([...laidOut]).toEqual(['a']);
  setImageLoader({ getFullImageSrc2: (id: string) => `full/${id}` } as CGlobalImageLoader);
  const images = {};
  masterDrawings.getAllImages.call(master, images);
  // Pictures are listed for hidden shapes and placeholders too, unlike in drawing.
  expect(images).toEqual({ 'full/back.png': true, a: true, b: true, c: true });
});

test("a table's cell takes the colours that the layout shows where its slide has no map", () => {
  const theme = GenerateDefaultTheme();
  const clrMap = GenerateDefaultColorMap();
  // Both fills below use index 6, so their colour depends on the map that the cell is checked
  // with.
  clrMap.setClr(6, 8);
  const cell = {
    Check_PresentationPr: vi.fn(),
    Shd: { Unifill: CreateUnifillSolidFillSchemeColorByIndex(6) },
    TableCellBorders: { Left: { Unifill: CreateUnifillSolidFillSchemeColorByIndex(6) }, Top: null },
  };
  // The slide's null map falls through to the layout's, and the border that is null is passed
  // over.
  expect(checkTableCellPr(cell, { clrMap: null }, { clrMap }, {}, theme)).toBe(cell);
  expect([cell.Shd, cell.TableCellBorders.Left].map(({ Unifill }) => Unifill.getRGBAColor().R)).toEqual([0, 0]);
});
