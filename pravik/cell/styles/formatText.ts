import { c_oKweBorderStyles, EFontScheme, EUnderline } from '../../common/base/codes/cellFormatting.ts';
import { Border, BorderProp } from './Border.ts';
import { CellXfs } from './CellXfs.ts';
import { type Color, g_oColorManager, RgbColor } from './colors.ts';
import { Fill } from './Fill.ts';
import { Font } from './Font.ts';
import { Num } from './Num.ts';

// The formats that come with the program stand in short texts: "bold, color 1, fill accent+80, top thin #7f7f7f, num 9".
// Colours are places in the theme, with a tint in hundredths, or values.

const sides: Readonly<Record<string, 'l' | 'r' | 't' | 'b' | 'ih' | 'iv'>> = {
  left: 'l',
  right: 'r',
  top: 't',
  bottom: 'b',
  horizontal: 'ih',
  vertical: 'iv',
};
const outline = ['l', 't', 'r', 'b'] as const;

const lines: Readonly<Record<string, number>> = {
  thin: c_oKweBorderStyles.Thin,
  medium: c_oKweBorderStyles.Medium,
  thick: c_oKweBorderStyles.Thick,
  double: c_oKweBorderStyles.Double,
};

/** Tints as files have them are steps of 1/32767. */
const tintSteps = 32_767;

function colorOf(text: string, accent: number): Color {
  if (text.startsWith('#')) return new RgbColor(Number.parseInt(text.slice(1), 16));
  const [, name, tint] = /^(\w+?)([+-]\d+)?$/.exec(text)!;
  const theme = name === 'accent' ? accent : Number(name);
  return g_oColorManager.getThemeColor(theme, tint ? Math.trunc((Number(tint) / 100) * tintSteps) / tintSteps : null);
}

function sideOf(line: string, color: string, accent: number): BorderProp {
  const side = new BorderProp();
  side.setStyle(lines[line]!);
  side.c = colorOf(color, accent);
  return side;
}

/** The format that a text says. It has no more parts than that. */
export function formatOfText(text: string, accent = 0): CellXfs {
  const xfs = new CellXfs();
  const font = (): Font => (xfs.font ??= new Font());
  const border = (): Border => (xfs.border ??= new Border());
  for (const part of text.split(', ')) {
    const [what, first = '', second = ''] = part.split(' ') as [string, string?, string?];
    if (what === 'bold') font().b = true;
    else if (what === 'italic') font().i = true;
    else if (what === 'underline') font().u = EUnderline.underlineSingle;
    else if (what === 'size') font().fs = Number(first);
    else if (what === 'major') font().scheme = EFontScheme.fontschemeMajor;
    else if (what === 'color') font().c = colorOf(first, accent);
    else if (what === 'num') xfs.num = new Num({ id: Number(first) });
    else if (what === 'fill') {
      xfs.fill = new Fill();
      xfs.fill.fromColor(colorOf(first, accent));
    } else if (what === 'outline') for (const side of outline) border()[side] = sideOf(first, second, accent);
    else if (sides[what]) border()[sides[what]] = sideOf(first, second, accent);
  }
  return xfs;
}
