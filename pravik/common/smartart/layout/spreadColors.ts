/*
 * Makes a colour for each of the shapes that share a list. A repeated list deals out copies of its
 * colours in turn; otherwise the way from the first colour to the second is measured once, and
 * each shape gets a copy of the first with a part of that way as modifiers.
 */
import { ColorMethod, HueDirection } from '../../base/codes/binary/diagramBinary.ts';
import { CColorModifiers } from '../../format/colors/CColorModifiers.ts';
import type { CUniColor } from '../../format/colors/CUniColor.ts';
import type { ClrLst } from '../model/ColorsDef.ts';

export type ColorContext = Parameters<CUniColor['Calculate']>;

const whole = 255;

/** The colour that lies a part of the way from the first colour of a list to the second, by hue, saturation and light. */
function between(list: ClrLst, context: ColorContext): (part: number) => CUniColor {
  // Two colours are surely there: spreadColors has already dealt with lists that are empty or have
  // just one.
  const [first, second] = list.list as [CUniColor, CUniColor];
  const [start, end] = [first, second].map((color) => {
    const copy = color.createDuplicate();
    copy.Calculate(...context);
    const { R, G, B, A } = copy.RGBA;
    const hsl = { H: 0, S: 0, L: 0 };
    new CColorModifiers().RGB2HSL(R, G, B, hsl);
    return { ...hsl, A };
  }) as [{ H: number; S: number; L: number; A: number }, { H: number; S: number; L: number; A: number }];
  const hue = list.hueDir === HueDirection.ccw ? start.H - end.H : end.H - start.H;
  // The parts of a colour run to 255 here: a saturation that is 51 higher gives 51 / 255 * 100_000
  // = 20_000.
  const differences = [
    ['hueOff', (hue / whole) * 360 * 60_000],
    ['satOff', ((end.S - start.S) / whole) * 100_000],
    ['lumOff', ((end.L - start.L) / whole) * 100_000],
    ['alphaOff', ((end.A - start.A) / whole) * 100_000],
  ] as const;
  return (part) => {
    const color = first.createDuplicate();
    color.Mods ??= new CColorModifiers();
    for (const [name, difference] of differences) color.Mods.addMod(name, Math.trunc(difference * part));
    return color;
  };
}

/** The colours of so many shapes that share a list; none for a list without colours. */
export function spreadColors(list: ClrLst, count: number, context: ColorContext): CUniColor[] {
  const colors = list.list;
  if (!colors.length) return [];
  if (list.isRepeated) return Array.from({ length: count }, (_, i) => colors[i % colors.length]!.createDuplicate());
  const at = between(list, context);
  const isCycle = list.meth === ColorMethod.cycle;
  return Array.from({ length: count }, (_, i) => {
    // A single shape takes the first colour; 0 / 0 would give NaN.
    const part = count > 1 ? i / (count - 1) : 0;
    // Five shapes in a cycle get the parts 0, 0.5, 1, 0.5 and 0.
    return at(isCycle ? (part <= 0.5 ? 2 * part : 2 - 2 * part) : part);
  });
}
