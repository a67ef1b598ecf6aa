/*
 * Builds four chart styles, numbered 201 to 204, as model objects. Each starts as a table of plain
 * looks, one for each kind of chart element, filled in from a ground of four colours, the look of
 * a data point and the width of series lines. Every look then becomes a style entry with
 * references, a font, a fill and an outline, and the entries are gathered into one style together
 * with a marker layout. No style is made until its function is called, and each call makes a new
 * one.
 */
import { chartStyleEntries } from '../../base/codes/binary/chartBinary.ts';
import { c_oDashType } from '../../base/codes/drawing.ts';
import { g_clr_bg1, g_clr_dk1, g_clr_lt1, g_clr_phClr, g_clr_tx1 } from '../../base/codes/schemeColors.ts';
import { CColorModifiers } from '../../format/colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods, CreateUniColorOf, type CUniColor } from '../../format/colors/CUniColor.ts';
import { CStyleColor } from '../../format/colors/colorKinds.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateNoFillUniFill, CreateUniFillByUniColor } from '../../format/fills/createFill.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { FontRef, fntStyleInd_minor, StyleRef } from '../../format/theme/StyleRef.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import { CChartStyle, CMarkerLayout, CStyleEntry } from '../model/CChartStyle.ts';
import { SYMBOL_CIRCLE } from '../model/constants.ts';

// The styles that the gallery offers for charts. They differ in what lies behind the chart and in how series are outlined.

type EntryName = keyof typeof chartStyleEntries;
type Mods = Readonly<Record<string, number>>;

/**
 * Colour modifiers count in thousandths of a percent: a lumMod of 65 is stored as 65000.
 */
const percent = 1000;
const emuPerPoint = 12_700;

function tone(slot: number, mods: Mods = {}): CUniColor {
  const modifiers = new CColorModifiers();
  for (const [name, amount] of Object.entries(mods)) modifiers.addMod(name, amount * percent);
  return CreateSchemeUnicolorWithMods(slot, modifiers);
}

interface Look {
  readonly fill?: CUniColor | null;
  readonly line?: CUniColor | null;
  /** In points. */
  readonly width?: number;
  readonly dash?: number;
  readonly text?: CUniColor;
  readonly size?: number;
  readonly isBold?: boolean;
}

/**
 * A missing colour gives an explicit empty fill, not a fill left unset.
 */
const fillOf = (color: CUniColor | null): CUniFill => (color ? CreateUniFillByUniColor(color) : CreateNoFillUniFill());

function lineOf({ line = null, width = 0.75, dash }: Look): CLn {
  const result = new CLn();
  result.Fill = fillOf(line);
  // Without a colour, width and dash stay unset. With one, the default width of 0.75 points
  // becomes 9525 EMU.
  if (!line) return result;
  result.w = Math.round(width * emuPerPoint);
  result.prstDash = dash;
  return result;
}

/** The colour of the series or the point. */
function ownColor(): CUniColor {
  const color = new CStyleColor();
  color.bAuto = true;
  return CreateUniColorOf(color);
}

function entryOf(name: EntryName, look: Look): CStyleEntry {
  const entry = new CStyleEntry();
  entry.setType(chartStyleEntries[name]);
  // The setters are taken off the entry here, so each must get it back through call. Index 0 picks
  // no format from the theme, which leaves the fill and the outline to the shape properties set
  // below.
  for (const set of [entry.setLnRef, entry.setFillRef, entry.setEffectRef]) {
    const reference = new StyleRef();
    reference.idx = 0;
    reference.Color = ownColor();
    set.call(entry, reference);
  }
  const font = new FontRef();
  font.idx = fntStyleInd_minor;
  font.Color = look.text ?? tone(g_clr_tx1);
  entry.setFontRef(font);
  // A look without a size gets no text properties at all, so its isBold would have no effect.
  if (look.size !== undefined) {
    const textPr = new CTextPr();
    textPr.FontSize = look.size;
    textPr.Bold = look.isBold ?? false;
    entry.setDefRPr(textPr);
  }
  const spPr = new CSpPr();
  spPr.setFill(fillOf(look.fill ?? null));
  spPr.setLn(lineOf(look));
  entry.setSpPr(spPr);
  return entry;
}

/** What lies behind a chart, and what stands out from it: from faint lines to text. */
interface Ground {
  readonly back: CUniColor;
  readonly faint: CUniColor;
  readonly light: CUniColor;
  readonly strong: CUniColor;
}
/**
 * With black as the text colour, lumMod 5 and lumOff 95 give a luminance of 95 percent, a very
 * pale grey; light comes to 85 percent and strong to 35.
 */
const paper: Ground = {
  back: tone(g_clr_bg1),
  faint: tone(g_clr_tx1, { lumMod: 5, lumOff: 95 }),
  light: tone(g_clr_tx1, { lumMod: 15, lumOff: 85 }),
  strong: tone(g_clr_tx1, { lumMod: 65, lumOff: 35 }),
};
/**
 * The faint and light tones are the light colour at 10 and 25 percent opacity, so the dark ground
 * shows through them.
 */
const night: Ground = {
  back: tone(g_clr_dk1, { lumMod: 75, lumOff: 25 }),
  faint: tone(g_clr_lt1, { alpha: 10 }),
  light: tone(g_clr_lt1, { alpha: 25 }),
  strong: tone(g_clr_lt1, { lumMod: 85 }),
};

/**
 * The placeholder colour: the colour of the series or point takes its place when the style is
 * applied.
 */
const phColor = (mods?: Mods): CUniColor => tone(g_clr_phClr, mods);

function styleOf(id: number, ground: Ground, point: Look, lineWidth: number): CChartStyle {
  const { back, faint, light, strong } = ground;
  const text = { text: strong, size: 9 };
  const thin: Look = { line: strong };
  // The Record type makes the compiler demand a look for each entry name. An empty look still
  // becomes an entry, with neither fill nor line. Sizes given after the spread of text replace its
  // 9.
  const looks: Record<EntryName, Look> = {
    axisTitle: { ...text, size: 10 },
    categoryAxis: { ...text, line: light },
    chartArea: { ...text, fill: back, line: light },
    dataLabel: text,
    dataLabelCallout: { ...text, fill: back, line: light },
    dataPoint: point,
    dataPoint3D: point,
    dataPointLine: { line: phColor(), width: lineWidth },
    dataPointMarker: { fill: phColor(), line: phColor() },
    dataPointWireframe: { line: phColor() },
    dataTable: { ...text, line: light },
    downBar: { fill: strong, line: light },
    dropLine: thin,
    errorBar: thin,
    floor: {},
    gridlineMajor: { line: light },
    gridlineMinor: { line: faint },
    hiLoLine: thin,
    leaderLine: { line: light },
    legend: text,
    plotArea: {},
    plotArea3D: {},
    seriesAxis: text,
    seriesLine: { line: light },
    title: { ...text, size: 14 },
    trendline: { line: phColor(), width: 1.5, dash: c_oDashType.sysDot },
    trendlineLabel: text,
    upBar: { fill: back, line: strong },
    valueAxis: text,
    wall: {},
  };
  const style = new CChartStyle();
  style.setId(id);
  for (const [name, look] of Object.entries(looks) as [EntryName, Look][]) style.addEntry(entryOf(name, look));
  const markers = new CMarkerLayout();
  markers.setSymbol(SYMBOL_CIRCLE);
  markers.setSize(5);
  style.setMarkerLayout(markers);
  return style;
}

/** The styles by the numbers that charts keep of them. */
export const presetStyles: Readonly<Record<number, () => CChartStyle>> = {
  201: () => styleOf(201, paper, { fill: phColor() }, 2.25),
  // The outline has the colour of the ground, so filled shapes that touch look parted by a thin
  // gap.
  202: () => styleOf(202, paper, { fill: phColor(), line: paper.back, width: 0.75 }, 3),
  203: () => styleOf(203, paper, { fill: phColor({ alpha: 70 }), line: phColor(), width: 1 }, 1.5),
  204: () => styleOf(204, night, { fill: phColor() }, 2.25),
};
