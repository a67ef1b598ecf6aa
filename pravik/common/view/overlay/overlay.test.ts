/*
 * Drives ContentControls with a fake view at one pixel for a millimetre, so that sizes in pixels
 * can be added directly to positions on the page. The tests collect frames for small fake controls
 * and then check what is hit, which frames remain and in what order, and what the view and the
 * plug-ins are told. The view, its mode and its log are made anew before each test.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { c_oKweContentControlSpecificType as Kind } from '../../base/codes/binary/documentControls.ts';
import { setPluginHost } from '../../base/globals.ts';
import type { BlockRect, ControlGeometry, FramedControl } from './CContentControlTrack.ts';
import { ContentControls } from './ContentControls.ts';
import { CCButtonType } from './controlButtons.ts';

/**
 * Repaints and events share one log, so their order can be checked as well.
 */
let sent: string[];
let mode: { IsNoButtons: boolean; IsFillFormsMode: boolean; isLocked: boolean };
let frames: ContentControls;
beforeEach(() => {
  sent = [];
  mode = { IsNoButtons: false, IsFillFormsMode: false, isLocked: false };
  frames = new ContentControls({
    koef: 1,
    isForFingers: false,
    // Reads the variable at each call, so a test may replace the mode before it collects.
    modeOf: () => mode,
    repaint: () => sent.push('paint'),
    sendEvent: (name) => sent.push(name),
  });
  // A fixed width keeps the positions independent of installed fonts and needs no canvas.
  frames.measure = () => 31;
});

/**
 * Each call makes a new object. Hover frames are matched by object, so a test has to keep the
 * control that it wants to meet again.
 */
const control = (Id: string, type: number = Kind.None, name = ''): FramedControl => ({
  Id,
  GetSpecificType: () => type,
  IsForm: () => false,
  GetAlias: () => name,
  GetColor: () => undefined,
});
const rect = (change: Partial<BlockRect> = {}): ControlGeometry => ({
  rects: [{ Page: 0, X: 100, Y: 100, R: 300, B: 150, ...change }],
});
/**
 * One whole round, as when the cursor moves. All controls get the same rectangle.
 */
function collect(...controls: FramedControl[]): void {
  frames.startCollectTracks();
  for (const one of controls) frames.addTrackIn(one, rect());
  frames.endCollectTracks();
}

// The header stands above the upper left corner: 20 high, its handle 15 wide, the title 40.
describe.each([
  ['without a title, the handle is left of the frame', Kind.None, '', [[90, 110, 'handle']]],
  [
    'with a title, both are above it',
    Kind.None,
    'Name',
    [
      [105, 90, 'handle'],
      [130, 90, 'header'],
    ],
  ],
  ['a table of contents has a button', Kind.TOC, '', [[165, 90, 'button', CCButtonType.Toc]]],
  ['a list has an arrow behind its last line', Kind.ComboBox, '', [[310, 120, 'arrow', CCButtonType.Combo]]],
  ['so has a date', Kind.DateTime, '', [[310, 120, 'arrow', CCButtonType.Date]]],
] as const)('%s', (_name, type, title, places) => {
  it('and they are hit where they are', () => {
    collect(control('a', type, title));
    // The points lie inside the parts: the handle spans 100 to 115 and the title 115 to 155, so
    // 130 hits the title and 165 the button after it. The arrow begins at the right edge, 300, and
    // is 18 wide, so 310 hits it.
    for (const [x, y, part, button] of places) {
      const hit = frames.find(x, y, 0);
      expect([hit?.part, button !== undefined && hit?.frame.buttonAt(hit.index)]).toEqual([part, button ?? false]);
    }
    // The inside of a frame belongs to the text and is no hit, and neither is the right place on
    // another page.
    expect([frames.find(200, 120, 0), frames.find(places[0][0], places[0][1], 1)]).toEqual([null, null]);
  });
  it('and only the title is there while the document is only read', () => {
    mode = { ...mode, IsNoButtons: true };
    collect(control('a', type, title));
    // Without the handle the title moves to the left edge and spans 100 to 140, so both 105 and
    // 130 now hit it.
    for (const [x, y] of places) expect(frames.find(x, y, 0)?.part).toBe(title ? 'header' : undefined);
  });
});

it('tells the interface when a control whose button is pressed has lost the cursor', () => {
  const [one, other] = [control('a', Kind.TOC), control('b')];
  collect(one);
  frames.ContentControlObjects[0]!.ActiveButtonIndex = 0;
  // The same control again: its frame is reused with the press, and since nothing differs, there
  // is no second repaint.
  collect(one);
  expect([sent, frames.ContentControlObjects[0]!.ActiveButtonIndex]).toEqual([['paint'], 0]);
  collect(other);
  expect(sent.slice(1)).toEqual(['kwe_onHideContentControlsActions', 'paint']);
});

it('shows what the pointer is over, unless the cursor is there', () => {
  const [one, other] = [control('a'), control('b')];
  const states = (): unknown[] => frames.ContentControlObjects.map(({ base, state }) => [base.Id, state]);
  collect(one);
  frames.addTrackHover(one, rect());
  expect(states()).toEqual([['a', 0]]);
  frames.addTrackHover(other, rect());
  // The hover frame of the other control outlives the round and, added last, comes first after the
  // reversal.
  collect(one);
  expect(states()).toEqual([
    ['b', 1],
    ['a', 0],
  ]);
  // Now the cursor enters the hovered control, whose cursor frame replaces the hover frame.
  collect(other);
  expect(states()).toEqual([['b', 0]]);
  frames.addTrackHover(null, null);
  expect(states()).toEqual([['b', 0]]);
});

it('plug-ins put buttons above the control with the cursor, and hear of presses', () => {
  const pressed: unknown[] = [];
  setPluginHost({ onPluginEvent: () => {}, onControlButton: (...said: unknown[]) => pressed.push(said) } as never);
  const [one, form] = [control('a'), { ...control('b'), IsForm: () => true }];
  const collectBoth = (): void => collect(one, form);
  // The picture does not lie beside the plug-in, so none is loaded, yet the button itself still
  // counts.
  const button = { id: 'x', icons: 'https://elsewhere.example/x.png' };
  const record = (guid: string) => ({
    guid,
    baseUrl: 'https://own.example/',
    items: { a: [button], b: [button], c: [] },
  });
  collectBoth();
  // Both plug-ins use the same button id and must stay apart, while the repeated record must not
  // add a second button.
  for (const guid of ['first', 'second', 'first']) frames.addPluginButtons(record(guid));
  // Another round builds new frames, which have to take the buttons over.
  collectBoth();
  const buttons = () => frames.ContentControlObjects.map(({ Buttons }) => Buttons.length);
  expect(buttons()).toEqual([0, 2]);
  // The handle takes 15 and the first button 20, so 100 + 15 + 20 + 10 = 145 is the middle of the
  // second one.
  const hit = frames.find(145, 90, 0)!;
  frames.onClickPluginButton(String(hit.frame.buttonAt(hit.index)), hit.frame);
  expect(pressed).toEqual([['second', 'x', 'a']]);
  frames.removePluginButtons('first');
  expect(buttons()).toEqual([0, 1]);
  // The host is global and would otherwise reach later tests.
  setPluginHost(null);
});

it('compares outlines as exactly as they are drawn', () => {
  const shapes = (X: number): ControlGeometry => ({ paths: [{ Page: 0, Points: [{ X, Y: 1 }] }] });
  // A shift of 0.0001 counts as a difference, one of 0.000001 does not. Another page always does,
  // even with equal coordinates.
  const made = [shapes(1), shapes(1), shapes(1.0001), rect(), rect({ R: 300.000001 }), rect({ Page: 1 })].map(
    (geometry) => {
      // Starting a round empties the list, so the frame at index 0 is the one just made.
      frames.startCollectTracks();
      frames.addTrackIn(control('a'), geometry);
      return frames.ContentControlObjects[0]!;
    },
  );
  expect(made.map((one) => [one.isEqual(made[0]!), one.isEqual(made[3]!)])).toEqual([
    [true, false],
    [true, false],
    [false, false],
    [false, true],
    [false, true],
    [false, false],
  ]);
});
