import { g_clr_accent1, g_clr_dk1, g_clr_lt1, g_clr_tx1 } from '../../base/codes/schemeColors.ts';
import { CColorModifiers } from '../colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods, type CUniColor } from '../colors/CUniColor.ts';
import { CSchemeColor } from '../colors/colorKinds.ts';
import { FontRef, fntStyleInd_minor, StyleRef } from '../theme/StyleRef.ts';
import { CShapeStyle } from './CShapeStyle.ts';

/** The presets that are nothing but a line: a fill would show where nobody expects one. */
export const LINE_PRESETS_MAP: Readonly<Record<string, true | undefined>> = {
  line: true,
  arc: true,
  bentConnector2: true,
  bentConnector3: true,
  bentConnector4: true,
  bentConnector5: true,
  bracePair: true,
  bracketPair: true,
  curvedConnector2: true,
  curvedConnector3: true,
  curvedConnector4: true,
  curvedConnector5: true,
  leftBrace: true,
  leftBracket: true,
  rightBrace: true,
  rightBracket: true,
  straightConnector1: true,
};

function styleRefOf(index: number, color: CUniColor): StyleRef {
  const reference = new StyleRef();
  reference.setIdx(index);
  reference.setColor(color);
  return reference;
}

/** A style that takes line and fill of these numbers from the theme, in its first accent, and text in a colour of it. */
function styleOf(line: number, fill: number, textColor: number): CShapeStyle {
  const darker = new CColorModifiers();
  darker.addMod('shade', 50_000);
  const font = new FontRef();
  font.setIdx(fntStyleInd_minor);
  font.setColor(CreateSchemeUnicolorWithMods(textColor));
  const style = new CShapeStyle();
  style.setLnRef(styleRefOf(line, CreateSchemeUnicolorWithMods(g_clr_accent1, darker)));
  style.setFillRef(styleRefOf(fill, CreateSchemeUnicolorWithMods(g_clr_accent1)));
  style.setEffectRef(styleRefOf(0, CreateSchemeUnicolorWithMods(g_clr_accent1)));
  style.setFontRef(font);
  return style;
}

/** The style of a new shape of a preset. */
export function CreateDefaultShapeStyle(preset?: string | null): CShapeStyle {
  const isLine = typeof preset === 'string' && Object.hasOwn(LINE_PRESETS_MAP, preset);
  return isLine ? styleOf(1, 0, g_clr_tx1) : styleOf(2, 1, g_clr_lt1);
}

/** Whether letters are as light as the paper, to be read on a fill. */
export function hasLightText(style: CShapeStyle | null | undefined): style is CShapeStyle {
  const color = style?.fontRef?.Color?.color;
  return color instanceof CSchemeColor && color.id === g_clr_lt1;
}

/** The style of a shape that has no fill any more: its letters are as dark as those of lines. */
export function withDarkText(given: CShapeStyle): CShapeStyle {
  const style = given.createDuplicate();
  const font = style.fontRef!.createDuplicate();
  font.setColor(CreateSchemeUnicolorWithMods(g_clr_tx1));
  style.setFontRef(font);
  return style;
}

/** The style of a new text box. */
export const CreateDefaultTextRectStyle = (): CShapeStyle => styleOf(0, 0, g_clr_dk1);
