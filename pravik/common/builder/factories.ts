import { editor } from '../base/globals.ts';
import { anything, argument, number, text, whole } from './arguments.ts';
import { createBullet, createNumbering } from './bullets.ts';
import { ApiColor, autoColor, colorArguments, givenColor, private_createUnifill, rgb } from './color.ts';
import { ApiFill, createNoFill, createStroke, fillOr } from './fills.ts';
import { type MethodTable, methodFor, type Wrapper } from './wrapper.ts';

/** No larger table is made in one step: nothing ends a call that has begun. */
export const mostCells = 100_000;

const api = methodFor<Wrapper>();
const component = whole(0, 255, 0);

/** Of its own notices, the interface takes those from scripts that it only shows. Others open addresses or files. */
const shownNotices: readonly string[] = ['kwe_onError', 'kwe_onStartAction', 'kwe_onEndAction'];
const ownNotice = /^kwe_/;

/** What scripts make for drawings and texts of every kind of document. */
export const commonFactories: MethodTable = {
  RGB: api([component, component, component], (_api, r, g, b) => rgb(r, g, b)),
  AutoColor: api([], autoColor),
  ThemeColor: api([whole(0, 16)], (_api, index) => new ApiColor('theme', index)),
  CreateNoFill: api([], createNoFill),
  CreateSolidFill: api(colorArguments, (_api, ...given) => {
    const { r, g, b, theme } = givenColor(...given);
    return new ApiFill(private_createUnifill(theme ?? rgb(r, g, b)));
  }),
  /** The width is in EMU. */
  CreateStroke: api([number(0), fillOr()], (_api, width, ground) => createStroke(width, ground ?? createNoFill())),
  sendEvent: api([text(), ...Array.from({ length: 4 }, anything)], (_api, name, ...values) => {
    if (ownNotice.test(name) && !shownNotices.includes(name)) return;
    // Who hears of it goes on when the script has ended: only plain values are left then.
    const told = JSON.parse(JSON.stringify(values.filter((value) => value !== undefined))) as unknown[];
    editor?.sendEvent(name, ...told);
  }),
  CreateBullet: api([text('')], (_api, sign) => createBullet(sign)),
  CreateNumbering: api(
    [
      text(''),
      argument(
        'number',
        (value) => (typeof value === 'number' && Number.isFinite(value) ? value : undefined),
        undefined as number | undefined,
      ),
    ],
    (_api, kind, startAt) => createNumbering(kind, startAt),
  ),
};
