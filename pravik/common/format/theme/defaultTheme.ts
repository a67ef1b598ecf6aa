/*
 * Builds a whole theme out of constants: colours, a pair of fonts, and lists of fills, lines and
 * effects. The colour scheme holds real colours, while the fills and lines refer to the
 * placeholder colour, so one style serves whatever colour a reference brings. GenerateDefaultTheme
 * puts the three parts together with the history held off. GenerateDefaultVisioTheme starts from
 * that result, sets the hyperlink colours again and attaches the additions for diagrams. Each call
 * makes new records, so one theme can be changed without touching another.
 */
import {
  c_oDashType,
  c_oKweLineAlign,
  c_oKweLineCap,
  c_oKweLineCompound,
  GradPathKind,
} from '../../base/codes/drawing.ts';
import {
  g_clr_accent1,
  g_clr_accent2,
  g_clr_accent3,
  g_clr_accent4,
  g_clr_accent5,
  g_clr_accent6,
  g_clr_dk1,
  g_clr_dk2,
  g_clr_folHlink,
  g_clr_hlink,
  g_clr_lt1,
  g_clr_lt2,
  g_clr_phClr,
} from '../../base/codes/schemeColors.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { CColorModifiers } from '../colors/CColorModifiers.ts';
import {
  CreateSchemeUnicolorWithMods,
  CreateUniColorOf,
  CreateUniColorRGB,
  type CUniColor,
} from '../colors/CUniColor.ts';
import { CSysColor } from '../colors/colorKinds.ts';
import { CEffectLst } from '../effects/CEffectLst.ts';
import { CEffectProperties } from '../effects/CEffectProperties.ts';
import { COuterShdw } from '../effects/effects.ts';
import { CSrcRect } from '../fills/CSrcRect.ts';
import { CUniFill } from '../fills/CUniFill.ts';
import { CreateUniFillByUniColor } from '../fills/createFill.ts';
import { CGradFill, CGs, GradLin, GradPath } from '../fills/fillKinds.ts';
import { CLn } from '../lines/CLn.ts';
import { CClrSchemeExtLst, ClrScheme } from './ClrScheme.ts';
import { CTheme } from './CTheme.ts';
import { CThemeExt } from './CThemeExt.ts';
import { CEffectStyle, FmtScheme } from './FmtScheme.ts';
import { FontScheme } from './FontScheme.ts';

const schemeName = 'Office';

/**
 * Splits 0xRRGGBB into channels: 0x1f497d gives 31, 73 and 125. Red is not masked, so the value
 * must stay within 24 bits.
 */
const rgb = (value: number): CUniColor => CreateUniColorRGB(value >> 16, (value >> 8) & 0xff, value & 0xff);

function systemColor(id: string): CUniColor {
  const color = new CSysColor();
  color.id = id;
  // The call is given no argument and can go only by what the colour holds, so the id has to be
  // set first.
  color.setDefaultColor();
  return CreateUniColorOf(color);
}

function defaultColors(): ClrScheme {
  const scheme = new ClrScheme();
  scheme.name = schemeName;
  const colors: [slot: number, color: CUniColor][] = [
    [g_clr_dk1, systemColor('windowText')],
    [g_clr_lt1, systemColor('window')],
    [g_clr_dk2, rgb(0x1f497d)],
    [g_clr_lt2, rgb(0xeeece1)],
    [g_clr_accent1, rgb(0x4f81bd)],
    [g_clr_accent2, rgb(0xc0504d)],
    [g_clr_accent3, rgb(0x9bbb59)],
    [g_clr_accent4, rgb(0x8064a2)],
    [g_clr_accent5, rgb(0x4bacc6)],
    [g_clr_accent6, rgb(0xf79646)],
    [g_clr_hlink, rgb(0x0000ff)],
    [g_clr_folHlink, rgb(0x800080)],
  ];
  for (const [slot, color] of colors) scheme.addColor(slot, color);
  return scheme;
}

function defaultFonts(heading: string, body: string): FontScheme {
  const scheme = new FontScheme();
  scheme.name = schemeName;
  for (const [collection, latin] of [
    [scheme.majorFont, heading],
    [scheme.minorFont, body],
  ] as const) {
    collection.setLatin(latin);
    collection.setEA('');
    collection.setCS('');
  }
  return scheme;
}

type Mods = Record<string, number>;

/** The placeholder colour with modifiers, in per cent. */
function placeholder(mods: Mods = {}): CUniColor {
  const modifiers = new CColorModifiers();
  // Modifiers are stored in thousandths of a per cent, so tint 50 becomes 50000. They are added in
  // the order in which the caller wrote them.
  for (const [name, percent] of Object.entries(mods)) modifiers.addMod(name, percent * 1000);
  // Without modifiers null is passed instead of an empty set, so solid() gives the bare
  // placeholder colour.
  return CreateSchemeUnicolorWithMods(g_clr_phClr, modifiers.Mods.length > 0 ? modifiers : null);
}

const solid = (mods?: Mods): CUniFill => CreateUniFillByUniColor(placeholder(mods));

/** A gradient of the placeholder colour: stops at per cents of its way. */
function gradient(direction: GradLin | GradPath, ...stops: [position: number, mods: Mods][]): CUniFill {
  const fill = new CGradFill();
  fill.rotateWithShape = true;
  // A gradient runs either along a line or along a path, so just one of the two fields is filled.
  if (direction instanceof GradLin) fill.lin = direction;
  else fill.path = direction;
  for (const [position, mods] of stops) {
    const stop = new CGs();
    // Stops count in the same thousandths: a stop at 35 per cent is stored as 35000.
    stop.pos = position * 1000;
    stop.color = placeholder(mods);
    fill.colors.push(stop);
  }
  const result = new CUniFill();
  result.fill = fill;
  return result;
}

function upwards(isScaled: boolean): GradLin {
  const lin = new GradLin();
  // Angles are in 60000ths of a degree and turn clockwise, so 270 degrees, stored as 16200000,
  // points straight up.
  lin.angle = 270 * 60_000;
  lin.scale = isScaled;
  return lin;
}

/** Circles around a point of the shape, in per cent of its size. */
function around(x: number, y: number): GradPath {
  const path = new GradPath();
  path.path = GradPathKind.circle;
  // The same pair is given for both corners, so the rectangle shrinks to a point. (50, -80) lies
  // in the middle of the width, 80 per cent of the height above the top edge.
  path.rect = new CSrcRect(x, y, x, y);
  return path;
}

/**
 * Widths are in EMU, 12700 to the point: 9525 is 0.75 pt, 25400 is 2 pt and 38100 is 3 pt.
 */
function line(width: number, mods?: Mods): CLn {
  const result = new CLn();
  result.w = width;
  result.cap = c_oKweLineCap.flat;
  result.cmpd = c_oKweLineCompound.sng;
  result.algn = c_oKweLineAlign.ctr;
  result.prstDash = c_oDashType.solid;
  result.Fill = solid(mods);
  return result;
}

function shadow(dist: number, opacity: number): CEffectStyle {
  const outerShdw = new COuterShdw();
  outerShdw.blurRad = 40_000;
  outerShdw.dist = dist;
  // 90 degrees is straight down, and with rotWithShape off the shadow keeps falling that way when
  // the shape is turned.
  outerShdw.dir = 90 * 60_000;
  outerShdw.rotWithShape = false;
  outerShdw.color = rgb(0);
  // The colour was made just above for this shadow alone, so modifiers can be attached without
  // reaching another one. An opacity of 38 is stored as alpha 38000.
  outerShdw.color.Mods = new CColorModifiers();
  outerShdw.color.Mods.addMod('alpha', opacity * 1000);
  const style = new CEffectStyle();
  style.effectProperties = new CEffectProperties();
  style.effectProperties.EffectLst = new CEffectLst();
  style.effectProperties.EffectLst.outerShdw = outerShdw;
  return style;
}

function defaultFormats(): FmtScheme {
  const scheme = new FmtScheme();
  scheme.name = schemeName;
  // The order matters: references pick a style by its place, counted from 1 here and from 1001 in
  // the background list. Number 3 is the gradient that starts with shade 51.
  scheme.fillStyleLst = [
    solid(),
    gradient(
      upwards(true),
      [0, { tint: 50, satMod: 300 }],
      [35, { tint: 37, satMod: 300 }],
      [100, { tint: 15, satMod: 350 }],
    ),
    gradient(
      upwards(false),
      [0, { shade: 51, satMod: 130 }],
      [80, { shade: 93, satMod: 130 }],
      [100, { shade: 94, satMod: 135 }],
    ),
  ];
  scheme.lnStyleLst = [line(9525, { shade: 95, satMod: 105 }), line(25_400), line(38_100)];
  scheme.effectStyleLst = [shadow(20_000, 38), shadow(23_000, 35), shadow(23_000, 35)];
  scheme.bgFillStyleLst = [
    solid(),
    gradient(
      around(50, -80),
      [0, { tint: 40, satMod: 350 }],
      [40, { tint: 45, shade: 99, satMod: 350 }],
      [100, { shade: 20, satMod: 255 }],
    ),
    gradient(around(50, 50), [0, { tint: 80, satMod: 300 }], [100, { shade: 30, satMod: 200 }]),
  ];
  return scheme;
}

/** The theme of a document that brings none. A given font serves headings and text alike. */
export function GenerateDefaultTheme(presentation: object | null = null, fontName?: string): CTheme {
  // The setters below would otherwise record changes, and making a default theme is no edit that a
  // user could undo.
  return ExecuteNoHistory(
    () => {
      const theme = new CTheme();
      theme.presentation = presentation;
      theme.setName('Office Theme');
      theme.setColorScheme(defaultColors());
      // A missing name falls back separately for headings and for text, which gives the pair
      // Cambria and Calibri.
      theme.setFontScheme(defaultFonts(fontName ?? 'Cambria', fontName ?? 'Calibri'));
      theme.setFormatScheme(defaultFormats());
      return theme;
    },
    undefined,
    [],
    true,
  );
}

/** The theme of a diagram that brings none. */
export function GenerateDefaultVisioTheme(document: object | null = null, fontName = 'Calibri'): CTheme {
  const theme = GenerateDefaultTheme(document, fontName);
  const { themeElements } = theme;
  const { clrScheme } = themeElements;
  // Adding to a slot that is already filled replaces its colour: the link colour 0x0000ff gives
  // way to 5, 99, 193.
  clrScheme.addColor(g_clr_hlink, CreateUniColorRGB(5, 99, 193));
  clrScheme.addColor(g_clr_folHlink, CreateUniColorRGB(128, 0, 128));
  clrScheme.clrSchemeExtLst = new CClrSchemeExtLst();
  clrScheme.clrSchemeExtLst.schemeEnum = 0;
  themeElements.themeExt = new CThemeExt();
  themeElements.themeExt.themeSchemeSchemeEnum = 0;
  // Connectors get a format scheme of their own, new and without a name, instead of sharing the
  // one of the shapes.
  themeElements.themeExt.fmtConnectorScheme = new FmtScheme();
  return theme;
}
