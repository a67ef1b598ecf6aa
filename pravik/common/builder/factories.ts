import { argument, number, text, whole } from './arguments.ts';
import { createBullet, createNumbering } from './bullets.ts';
import { ApiColor, autoColor, colorArguments, givenColor, private_createUnifill, rgb } from './color.ts';
import { ApiFill, createNoFill, createStroke, fillOr } from './fills.ts';
import { type MethodTable, methodFor, type Wrapper } from './wrapper.ts';

/** No larger table is made in one step: nothing ends a call that has begun. */
export const mostCells = 100_000;

const api = methodFor<Wrapper>();
const component = whole(0, 255, 0);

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
