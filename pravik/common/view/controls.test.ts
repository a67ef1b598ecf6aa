/*
 * Follows one nested example from bounds and anchors to edges in millimetres and then rounded
 * pixels.
 */
import { expect, test } from 'vitest';
import { CControl, CControlContainer, g_anchor_bottom, g_anchor_right, g_anchor_top } from './controls.ts';

test('controls follow the edges of their parents', () => {
  const view = new CControlContainer();
  view.Bounds.SetParams(0, 10, 5, 0, true, true, true, true, -1, -1);
  const bar = new CControl();
  bar.Bounds.SetParams(0, 0, 0, 50, true, true, true, false, 4, -1);
  bar.Anchor = g_anchor_top | g_anchor_right | g_anchor_bottom;
  const style: Record<string, string> = {};
  bar.HtmlElement = { style } as unknown as HTMLElement;
  view.AddControl(bar);
  view.Resize(105, 110);
  expect(view.AbsolutePosition).toEqual({ L: 0, T: 10, R: 100, B: 110 });
  // Anchored right but not left, it starts at 100 - 4 = 96; 50 per cent of 100 from 10 gives 60.
  expect(bar.AbsolutePosition).toEqual({ L: 96, T: 10, R: 100, B: 60 });
  // Pixels count from the parent's corner, and the width is 378 - 363.
  expect(style).toEqual({ left: '363px', top: '0px', width: '15px', height: '189px' });
});
