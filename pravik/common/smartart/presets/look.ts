/*
 * Turns one table of looks into the two definitions a diagram needs, one for colours and one for
 * theme styles. The keys are the labels that the presets put on their shapes, so both definitions
 * cover the same labels, and a label new to the presets needs a row here. Each call builds fresh
 * objects, so changing one result leaves the next untouched.
 */
import { ColorMethod } from '../../base/codes/binary/diagramBinary.ts';
import { g_clr_accent1, g_clr_dk1, g_clr_lt1, g_clr_tx1 } from '../../base/codes/schemeColors.ts';
import { CColorModifiers } from '../../format/colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods, type CUniColor } from '../../format/colors/CUniColor.ts';
import { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import { FontRef, fntStyleInd_minor, StyleRef } from '../../format/theme/StyleRef.ts';
import { ClrLst, ColorDefStyleLbl, ColorsDef } from '../model/ColorsDef.ts';
import { StyleDef, StyleDefStyleLbl } from '../model/StyleDef.ts';

// The look of new diagrams: by the labels of their shapes, in the first accent of the theme.

type Color = readonly [id: number, mod?: string, value?: number];
const accent: Color = [g_clr_accent1];
const light: Color = [g_clr_lt1];
const dark: Color = [g_clr_dk1];
/**
 * Modifier values count 100_000 as the whole: this is 40 percent accent mixed with white, so a
 * smaller tint is paler.
 */
const pale: Color = [g_clr_accent1, 'tint', 40_000];
const soft: Color = [g_clr_accent1, 'tint', 60_000];
const clear: Color = [g_clr_lt1, 'alpha', 0];

/** Fill, line and text of shapes, and the numbers of the theme's line and fill. */
const looks: Readonly<
  Record<string, readonly [fill: Color, line: Color, text: Color, lineStyle: number, fillStyle: number]>
> = {
  node0: [accent, light, light, 2, 1],
  node1: [accent, light, light, 2, 1],
  node2: [accent, light, light, 2, 1],
  dkBgShp: [accent, accent, light, 0, 1],
  vennNode1: [[g_clr_accent1, 'alpha', 50_000], light, [g_clr_tx1], 2, 1],
  sibTrans2D1: [soft, soft, light, 0, 1],
  sibTrans1D1: [accent, accent, dark, 1, 0],
  parChTrans1D2: [accent, accent, dark, 2, 0],
  bgShp: [pale, accent, dark, 0, 1],
  bgAccFollowNode1: [[g_clr_accent1, 'tint', 30_000], pale, dark, 2, 1],
  fgAcc1: [light, accent, dark, 2, 1],
  fgShp: [pale, light, dark, 2, 1],
  fgImgPlace1: [pale, light, dark, 2, 1],
  revTx: [clear, clear, [g_clr_tx1], 0, 0],
};

function colorOf([id, mod, value]: Color): CUniColor {
  const mods = mod ? new CColorModifiers() : null;
  // The assertion holds because mods exists only when mod is set; otherwise the call is skipped
  // and null goes on as the modifiers.
  mods?.addMod(mod!, value);
  return CreateSchemeUnicolorWithMods(id, mods);
}

function listOf(color: Color): ClrLst {
  const list = new ClrLst();
  // With a single colour to repeat, shapes of one label look alike however many there are.
  list.setMeth(ColorMethod.repeat);
  list.list.push(colorOf(color));
  return list;
}

export function newColors(): ColorsDef {
  const colors = new ColorsDef();
  colors.setUniqueId('diagram/colors/accent1');
  for (const [name, [fill, line, text]] of Object.entries(looks)) {
    const label = new ColorDefStyleLbl();
    label.setName(name);
    label.setFillClrLst(listOf(fill));
    label.setLinClrLst(listOf(line));
    label.setTxFillClrLst(listOf(text));
    colors.addToLstStyleLbl(label);
  }
  return colors;
}

export function newStyle(): StyleDef {
  const styles = new StyleDef();
  styles.setUniqueId('diagram/style/simple');
  // The index picks an entry of the theme's style lists, and 0 means none, as for the effects
  // below.
  const reference = (idx: number): StyleRef => Object.assign(new StyleRef(), { idx, Color: colorOf(accent) });
  // Here line and fill are the style numbers from the end of the row, not the colours that bear
  // these names in newColors.
  for (const [name, [, , text, line, fill]] of Object.entries(looks)) {
    const label = new StyleDefStyleLbl();
    const style = new CShapeStyle();
    label.setName(name);
    style.setLnRef(reference(line));
    style.setFillRef(reference(fill));
    style.setEffectRef(reference(0));
    style.setFontRef(Object.assign(new FontRef(), { idx: fntStyleInd_minor, Color: colorOf(text) }));
    label.setStyle(style);
    styles.addToLstStyleLbl(label);
  }
  return styles;
}
