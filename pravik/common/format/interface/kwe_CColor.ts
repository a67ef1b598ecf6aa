import { c_oKweColor } from '../../base/codes/drawing.ts';
import {
  g_clr_accent1,
  g_clr_accent2,
  g_clr_accent3,
  g_clr_accent4,
  g_clr_accent5,
  g_clr_accent6,
  g_clr_bg1,
  g_clr_bg2,
  g_clr_tx1,
  g_clr_tx2,
} from '../../base/codes/schemeColors.ts';
import { editor } from '../../base/globals.ts';
import { interfaceRecord } from '../../base/records/interfaceRecord.ts';
import { CColorModifiers } from '../colors/CColorModifiers.ts';
import type { ClrMap } from '../colors/ClrMap.ts';
import { CreateSchemeUnicolorWithMods, CreateUniColorRGB, type CUniColor } from '../colors/CUniColor.ts';
import { CSchemeColor } from '../colors/colorKinds.ts';
import { GetDefaultMods } from '../colors/paletteMods.ts';
import type { CTheme } from '../theme/CTheme.ts';

/** A colour as the interface shows and chooses it. */
export class kwe_CColor extends interfaceRecord({
  /** A `c_oKweColor` number. */
  type: c_oKweColor.COLOR_TYPE_SRGB as number,
  /** The place of a theme colour in the palette: its column times six, and its shade. */
  value: null as number | null,
  r: 0,
  g: 0,
  b: 0,
  a: 255,
  /** The colour that stands out from what is behind it. */
  auto: false,
  /** The drawing's colour where the palette has no place for it: chosen again, it comes back unchanged. */
  source: null as CUniColor | null,
}) {
  constructor(r = 0, g = 0, b = 0) {
    super();
    this.r = r;
    this.g = g;
    this.b = b;
  }
}

/** The theme colours of the palette, column by column; each has itself and five shades. */
const columns = [
  g_clr_bg1,
  g_clr_tx1,
  g_clr_bg2,
  g_clr_tx2,
  g_clr_accent1,
  g_clr_accent2,
  g_clr_accent3,
  g_clr_accent4,
  g_clr_accent5,
  g_clr_accent6,
];
const columnHeight = 6;

const presentationEditor = 0;
const textEditor = 1;

/** The place in the palette of a theme colour with these modifiers; null where there is none. */
function paletteValue({ color, Mods }: CUniColor): number | null {
  const column = color instanceof CSchemeColor ? columns.indexOf(color.id ?? -1) : -1;
  if (!color || column < 0) return null;
  if (!Mods?.Mods.length) return column * columnHeight;
  const { R, G, B } = color.RGBA;
  const given = JSON.stringify(Mods.Mods.map(({ name, val }) => [name, val]));
  for (let shade = 1; shade < columnHeight; shade++) {
    for (const editorId of [presentationEditor, textEditor]) {
      const mods = GetDefaultMods(R, G, B, shade, editorId);
      if (JSON.stringify(mods.map(({ name, val }) => [name, val])) === given) return column * columnHeight + shade;
    }
  }
  return null;
}

/** The colour for the interface, as it was last computed. */
export function CreateKweColor(color: CUniColor | null | undefined): kwe_CColor {
  const result = new kwe_CColor();
  if (!color?.color) return result;
  const { R, G, B, A } = color.RGBA;
  Object.assign(result, { r: R, g: G, b: B, a: A, type: color.color.type });
  result.value = paletteValue(color);
  if (result.value === null) result.source = color.createDuplicate();
  return result;
}

export function CreateKweColorCustom(r: number, g: number, b: number, isAuto = false): kwe_CColor {
  const color = new kwe_CColor(r, g, b);
  color.auto = isAuto;
  return color;
}

/** The colour of a place in the palette. */
export function CreateKweColorByIndex(value: number): kwe_CColor {
  const color = new kwe_CColor();
  color.type = c_oKweColor.COLOR_TYPE_SCHEME;
  color.value = value;
  return color;
}

/** Where the open document keeps its theme. */
interface ThemedEditor {
  readonly WordControl?: {
    readonly m_oLogicDocument?: { Get_Theme?(): CTheme | null; Get_ColorMap?(): ClrMap | null } | null;
  };
  readonly wbModel?: { readonly theme?: CTheme | null } | null;
}

/** The theme colour of a place in the palette: how far a shade goes depends on how light the colour is. */
function paletteColor(value: number, editorId: number): CUniColor {
  const color = CreateSchemeUnicolorWithMods(columns[Math.trunc(value / columnHeight)] ?? g_clr_accent1);
  const { WordControl, wbModel } = (editor ?? {}) as ThemedEditor;
  const theme = WordControl?.m_oLogicDocument?.Get_Theme?.() ?? wbModel?.theme;
  const colorMap = WordControl?.m_oLogicDocument?.Get_ColorMap?.();
  color.check(theme, colorMap);
  const { R, G, B } = color.RGBA;
  const mods = GetDefaultMods(R, G, B, value % columnHeight, editorId);
  if (mods.length === 0) return color;
  color.Mods = new CColorModifiers();
  color.Mods.Mods = mods;
  color.check(theme, colorMap);
  return color;
}

function isShown({ RGBA: { R, G, B } }: CUniColor, { r, g, b }: kwe_CColor): boolean {
  return R === r && G === g && B === b;
}

/**
 * The drawing's colour for one that was chosen in the interface. Without a choice the current one stays. Shades are
 * written as the editor's documents write them: 1 stands for text documents.
 */
export function CorrectUniColor(
  color: kwe_CColor | null | undefined,
  current: CUniColor | null | undefined,
  editorId: number = presentationEditor,
): CUniColor | null {
  if (!color) return current ?? null;
  if (color.source && isShown(color.source, color)) return color.source.createDuplicate();
  if (color.type === c_oKweColor.COLOR_TYPE_SCHEME && color.value !== null) {
    return paletteColor(Number(color.value), editorId);
  }
  return CreateUniColorRGB(color.r, color.g, color.b);
}
