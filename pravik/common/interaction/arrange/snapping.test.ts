/*
 * Checks where drawings stop, first on bare lists of lines, then through a controller on an opened
 * slide. Each case that needs a slide opens its own, so neither grid settings nor moves carry
 * over. Drags run as press, move and release, and are compared as x, y, width and height.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../../tests/openedSlide.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import { GetMinSnapDistance } from './snapDistance.ts';

beforeAll(useFontPack);

/**
 * Boxes are written in points, while pointer positions and the frames read back are in
 * millimetres.
 */
const mm = 72 / 25.4;

/** A slide of 254 by 190.5 mm with two boxes. */
function open() {
  const at = (x: number, y: number) => box(p('a'), { place: [x * mm, y * mm, 20 * mm, 10 * mm] });
  const presentation = openSlide(at(10, 10) + at(60, 50));
  const controller = presentation.getGraphicController(0)!;
  const [first, second] = presentation.Slides[0]!.cSld.spTree;
  const drag = (from: readonly number[], to: readonly number[], keys: Partial<CMouseEventHandler> = {}): number[] => {
    const event = { ...keys, IsLocked: true, ClickCount: 1 } as CMouseEventHandler;
    controller.resetSelection();
    controller.selectObject(first!, 0);
    controller.onMouseDown(event, from[0]!, from[1]!, 0);
    controller.onMouseMove(event, to[0]!, to[1]!, 0);
    controller.onMouseUp(event, to[0]!, to[1]!, 0);
    first!.recalculate();
    // Read before the undo, which puts the box back at 10, 10 for whatever the test does next.
    const { x, y, extX, extY } = first!;
    presentation.Document_Undo();
    first!.recalculate();
    return [x, y, extX, extY].map((value) => Math.round(value * 10) / 10);
  };
  return { presentation, controller, first: first!, second: second!, drag };
}

test('the nearest line counts, of equal ones the first, and a guide only when it is nearer than drawings', () => {
  const lines = [{ pos: 10, guide: true }, { pos: 10 }, { pos: 14 }, { pos: 20, guide: true }];
  expect(GetMinSnapDistance([], 12)).toBeNull();
  // Both 10 and 14 are 2 away; the search looks below the position first, so 10 wins, and its
  // drawing keeps out the equal guide.
  expect(GetMinSnapDistance(lines, 12)).toEqual({ dist: -2, pos: 10 });
  expect(GetMinSnapDistance(lines, 10)).toEqual({ dist: 0, pos: 10 });
  expect(GetMinSnapDistance(lines, 17)).toEqual({ dist: -3, pos: 14 });
  expect(GetMinSnapDistance(lines, 99)).toEqual({ dist: -79, pos: 20, guide: true });
});

test.each<[string, number[], number[], Partial<CMouseEventHandler>, number[]]>([
  ['the left edges come into line', [10, 12], [59.5, 30], {}, [60, 28, 20, 10]],
  ['with the Alt key held, nothing stops', [10, 12], [59.5, 30], { AltKey: true }, [59.5, 28, 20, 10]],
  ['the middle of the slide', [10, 12], [117.4, 80], {}, [117, 78, 20, 10]],
  ['the right side stops at another left one', [30, 15], [59.2, 15], {}, [10, 10, 50, 10]],
  ['in proportion, a corner stays on its way', [30, 20], [59, 34.5], { ShiftKey: true }, [10, 10, 50, 25]],
])('a drag stops: %s', (_name, from, to, keys, expected) => {
  expect(open().drag(from, to, keys)).toEqual(expected);
});

test('on a grid, drags and arrow keys go from line to line', () => {
  const { presentation, controller, first, drag } = open();
  presentation.setSnappingToGrid(true);
  presentation.setGridSpacing(4);
  // Unsnapped it would stand at 37.3, 31; the nearest multiples of 4 are 36 and 32.
  expect(drag([10, 12], [37.3, 33])).toEqual([36, 32, 20, 10]);
  controller.resetSelection();
  controller.selectObject(first, 0);
  // From 10 the nearest line is 12, behind a move to the left, so one spacing is taken off: 8.
  const press = (keyCode: number): number => {
    controller.onKeyDown({ keyCode, ctrlKey: false } as never);
    first.recalculate();
    return Math.round(first.x * 10) / 10;
  };
  // The left edge stands between two lines, then on one.
  expect([press(37), press(37)]).toEqual([8, 4]);
});
