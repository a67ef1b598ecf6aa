/*
 * Checks where links lead on opened slides: what a point over a table's cells finds, and which
 * action a new shape gets by its preset name.
 */
import { beforeAll, expect, it } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openSlide, table } from '../../../tests/openedSlide.ts';
import { mmPerPoint } from '../../common/base/units.ts';
import { createShape } from '../../common/shapes/create/createShape.ts';
import { jumpAction, targetAt } from './slideLinks.ts';

beforeAll(useFontPack);

it('texts in the cells of tables are linked, where they stand', () => {
  const link = `<a:hlinkClick r:id="" action="${jumpAction}lastslide"/>`;
  const text = `<a:p><a:r><a:rPr sz="1000">${link}</a:rPr><a:t>a link</a:t></a:r></a:p>`;
  // Margins of zero put the text at the cell's left and top, so the points below need no allowance
  // for them.
  const cell = `<a:tc><a:txBody><a:bodyPr/><a:lstStyle/>${text}</a:txBody><a:tcPr marL="0" marT="0"/></a:tc>`;
  const [slide] = openSlide(table('0', [['one', cell]])).Slides;
  const point = mmPerPoint;
  // Both points lie 6 points down; at 5 across nothing is linked, at 55 the linked cell is hit.
  const targets = [5, 55].map((x) => targetAt(slide!, x * point, 6 * point));
  expect(targets).toEqual([null, `${jumpAction}lastslide`]);
});

it('a new button leads where its sign says', () => {
  const [slide] = openSlide('').Slides;
  const targets = ['actionButtonForwardNext', 'rect'].map((name) => {
    const shape = createShape(name, { x: 0, y: 0, width: 20, height: 10 });
    slide!.linkButton(shape);
    return shape.getCNvProps()?.hlinkClick?.id;
  });
  expect(targets).toEqual([`${jumpAction}nextslide`, undefined]);
});
