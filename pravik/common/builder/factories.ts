import * as colors from '../base/codes/schemeColors.ts';
import { editor, g_kwe_plugins } from '../base/globals.ts';
import { builder_CreateBlipFill } from '../format/builder/shapes.ts';
import { anything, argument, length, text, whole } from './arguments.ts';
import { createBullet, createNumbering } from './bullets.ts';
import { ApiColor, autoColor, colorArguments, givenColor, private_createUnifill, rgb } from './color.ts';
import { ApiFill, createNoFill, createStroke, fillOr } from './fills.ts';
import { pictureOf } from './pictures.ts';
import { methodFor, Wrapper } from './wrapper.ts';

const api = methodFor<Wrapper>();
const component = whole(0, 255, 0);

/** The names of the theme's colours; any other one is that of text. */
const schemeColors = new Map([
  ...['accent1', 'accent2', 'accent3', 'accent4', 'accent5', 'accent6'].map((name, index) => [name, index] as const),
  ['bg1', colors.g_clr_bg1],
  ['bg2', colors.g_clr_bg2],
  ['dk1', colors.g_clr_dk1],
  ['dk2', colors.g_clr_dk2],
  ['lt1', colors.g_clr_lt1],
  ['lt2', colors.g_clr_lt2],
  ['tx1', colors.g_clr_tx1],
]);
const placeOfColor = whole(0, colors.g_clr_tx2);
const schemeColor = argument('number | string', (value) =>
  typeof value === 'string' ? (schemeColors.get(value) ?? colors.g_clr_tx2) : (placeOfColor(value) as number),
);

/** Of its own notices, the interface takes those from scripts that it only shows. Others open addresses or files. */
const shownNotices: readonly string[] = ['kwe_onError', 'kwe_onStartAction', 'kwe_onEndAction'];
const ownNotice = /^kwe_/;

/** Who hears of something goes on when the script has ended: only plain values are left then. */
const plainValues = (values: readonly unknown[]): unknown[] => {
  const given = values.filter((value) => value !== undefined);
  return JSON.parse(JSON.stringify(given, (_key, one) => (one instanceof Wrapper ? null : one))) as unknown[];
};

/** What scripts make for drawings and texts of every kind of document. */
export const commonFactories = {
  RGB: api([component, component, component], (_api, r, g, b) => rgb(r, g, b)),
  AutoColor: api([], autoColor),
  /** A colour of the theme, by its place or its name. */
  ThemeColor: api([schemeColor], (_api, index) => new ApiColor('theme', index)),
  CreateNoFill: api([], createNoFill),
  CreateSolidFill: api(colorArguments, (_api, ...given) => {
    const { r, g, b, theme } = givenColor(...given);
    return new ApiFill(private_createUnifill(theme ?? rgb(r, g, b)));
  }),
  /** A picture as a fill: repeated ("tile") or stretched. */
  CreateBlipFill: api([text(), text('stretch')], (_api, address, kind) => {
    const picture = pictureOf(address);
    return picture === null ? null : new ApiFill(builder_CreateBlipFill(picture, kind));
  }),
  CreateStroke: api([length('Emus', (value) => value, 0), fillOr()], (_api, width, ground) =>
    createStroke(width, ground ?? createNoFill()),
  ),
  /** Asks the plug-ins that answer for an assistant. */
  AI: api(
    Array.from({ length: 5 }, anything),
    (_api, ...request) => void g_kwe_plugins?.onPluginEvent('onAI', plainValues(request)),
  ),
  sendEvent: api([text(), ...Array.from({ length: 4 }, anything)], (_api, name, ...values) => {
    if (ownNotice.test(name) && !shownNotices.includes(name)) return;
    editor?.sendEvent(name, ...plainValues(values));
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
