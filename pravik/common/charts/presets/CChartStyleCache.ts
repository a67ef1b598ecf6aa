/*
 * Preset styles, colours and other chart parts lie in tables as text; here a part is read the
 * first time its number is asked for, and then kept. A row of the gallery is a list of such
 * numbers, and the cache turns it into the parts themselves, or finds the row again from a kind of
 * chart and a style id. Later callers get the same kept object, not a new one. The functions at
 * the end go the other way and write the tables out as script text.
 */
import { CreateBinaryReader } from '../../format/base/CreateBinaryReader.ts';
import { fGetAttributeString } from '../../format/presets/fGetAttributeString.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { BinaryChartReader } from '../binary/BinaryChartReader.ts';
import type { Elements, Part } from '../binary/elements.ts';
import { CCatAx, CValAx } from '../model/axes.ts';
import { CAdditionalStyleData } from '../model/CAdditionalStyleData.ts';
import { CChartColors } from '../model/CChartColors.ts';
import { CChartStyle } from '../model/CChartStyle.ts';
import { CView3d } from '../model/formats.ts';
import { CDLbls, CLegend } from '../model/texts.ts';
import * as tables from './presetTables.ts';

/** The parts of one kind that were read, by their numbers. */
class Presets<Name extends keyof Elements> {
  readonly known = new Map<number, Part<Name>>();

  constructor(
    private readonly name: Name,
    private readonly store: tables.PresetStore,
    private readonly create: () => Part<Name>,
  ) {}

  /**
   * A number with no text, or with an empty one, gives null and leaves nothing in the map, so the
   * table is asked again next time. A read that throws leaves nothing behind either.
   */
  get(id: number, createReader: (text: string) => BinaryChartReader): Part<Name> | null {
    const known = this.known.get(id);
    if (known) return known;
    const text = this.store[id];
    if (!text) return null;
    // Reading runs outside the history, so that filling the cache does not become a step that
    // people can undo.
    const part = ExecuteNoHistory(
      () => {
        const reader = createReader(text);
        return reader.readElement(this.name, reader.stream.size, this.create());
      },
      null,
      [],
    );
    this.known.set(id, part);
    return part;
  }
}

/**
 * The order follows the first seven columns of a row. Style and colours cannot be null, since
 * getStyleObject gives up without them. The eighth column, the numbers for bars, comes only
 * through dataOf.
 */
type StyleObject = [
  style: CChartStyle,
  colors: CChartColors,
  labels: CDLbls | null,
  catAx: CCatAx | null,
  valAx: CValAx | null,
  view: CView3d | null,
  legend: CLegend | null,
];

/** The parts of preset styles. Whoever puts one into a chart takes a copy. */
export class CChartStyleCache {
  /**
   * The name given to a store is the element its reader is told to read, so it has to fit both the
   * table and the class created beside it.
   */
  private readonly styles = new Presets('ChartStyle', tables.g_oStylesBinaries, () => new CChartStyle());
  private readonly colors = new Presets('ChartColors', tables.g_oColorsBinaries, () => new CChartColors());
  private readonly labels = new Presets('DLbls', tables.g_oDataLabelsBinaries, () => new CDLbls());
  private readonly catAxes = new Presets('CatAx', tables.g_oCatBinaries, () => new CCatAx());
  private readonly valAxes = new Presets('ValAx', tables.g_oValBinaries, () => new CValAx());
  private readonly views = new Presets('View3D', tables.g_oView3dBinaries, () => new CView3d());
  private readonly legends = new Presets('Legend', tables.g_oLegendBinaries, () => new CLegend());

  createBinaryReader = (text: string): BinaryChartReader => new BinaryChartReader(CreateBinaryReader(text));

  /**
   * Forgetting comes before the lookup, so that the text is read again in the same call. A style
   * not read yet gives undefined here, not null, and goes straight on.
   */
  checkStyle(id: number): CChartStyle | null {
    // A style without looks for series was not read whole.
    if (this.styles.known.get(id)?.dataPoint === null) this.styles.known.delete(id);
    return this.styles.get(id, this.createBinaryReader);
  }
  checkColors(id: number): CChartColors | null {
    return this.colors.get(id, this.createBinaryReader);
  }
  checkDataLabels(id: number): CDLbls | null {
    return this.labels.get(id, this.createBinaryReader);
  }
  checkCatAx(id: number): CCatAx | null {
    return this.catAxes.get(id, this.createBinaryReader);
  }
  checkValAx(id: number): CValAx | null {
    return this.valAxes.get(id, this.createBinaryReader);
  }
  checkView3d(id: number): CView3d | null {
    return this.views.get(id, this.createBinaryReader);
  }
  checkLegend(id: number): CLegend | null {
    return this.legends.get(id, this.createBinaryReader);
  }

  /** All parts of a row; null where it has no style or no colours. */
  getStyleObject(row: tables.PresetRow | null | undefined): StyleObject | null {
    if (!row) return null;
    const [styleId, colorsId, labels, catAx, valAx, view, legend] = row;
    const style = this.checkStyle(styleId);
    const colors = this.checkColors(colorsId);
    if (!style || !colors) return null;
    return [
      style,
      colors,
      this.checkDataLabels(labels),
      this.checkCatAx(catAx),
      this.checkValAx(valAx),
      this.checkView3d(view),
      this.checkLegend(legend),
    ];
  }

  /** The place of a style among those of a kind of chart; −1 where it is none of them. */
  private placeOf(chartType: number, styleId: number | null | undefined): number {
    // A missing style id becomes NaN, a key that no numeric id can equal, and so ends as an
    // unknown one does.
    const key = tables.g_oChartStylesIdMap[styleId ?? Number.NaN];
    // The map turns the id into the number that stands in the first column of a row. A kind of
    // chart without rows also ends at −1.
    return key === undefined ? -1 : (tables.g_oChartStyles[chartType]?.findIndex(([style]) => style === key) ?? -1);
  }

  /** What the preset of a style has besides it, for a kind of chart. */
  getAdditionalData(chartType: number, styleId: number | null | undefined): CAdditionalStyleData | null {
    // Nothing stands at −1, so an unknown style gives null.
    const row = tables.g_oChartStyles[chartType]?.[this.placeOf(chartType, styleId)];
    return row ? this.dataOf(row) : null;
  }

  dataOf(row: tables.PresetRow): CAdditionalStyleData {
    const [, , labels, catAx, valAx, view, legend, bars] = row;
    const data = new CAdditionalStyleData();
    data.dLbls = this.checkDataLabels(labels);
    data.catAx = this.checkCatAx(catAx);
    data.valAx = this.checkValAx(valAx);
    data.view3D = this.checkView3d(view);
    data.legend = this.checkLegend(legend);
    const params = tables.g_oBarParams[bars];
    // Without an entry for bars, the two gaps and the overlap stay as the constructor left them.
    if (params) [data.gapWidth, data.overlap, data.gapDepth] = params;
    return data;
  }

  /** The number of a style in the gallery, from 1 on. */
  getStyleIdx(chartType: number, styleId: number | null | undefined): number | null {
    const place = this.placeOf(chartType, styleId);
    // The first row has place 0 and number 1.
    return place < 0 ? null : place + 1;
  }
}
export const g_oChartStyleCache = new CChartStyleCache();

type Table = Readonly<Record<string, unknown>>;

/** A table as the text of a script. Keys with one value share a line. */
export function fGenerateScriptMap(name: string, table: Table, isWithRawKeys = false): string {
  // Values are grouped by their text: with raw keys, a table that has one value under 1 and 2
  // gives "name[1] = name[2] = value;". If that value is an array or an object, both keys share it
  // once the script has run.
  const keysOf: Record<string, string[]> = {};
  for (const [key, value] of Object.entries(table)) {
    const text = fGetAttributeString(value);
    keysOf[text] ??= [];
    keysOf[text].push(isWithRawKeys ? key : fGetAttributeString(key));
  }
  const lines = Object.entries(keysOf).map(
    ([text, keys]) => `${keys.map((key) => `${name}[${key}] = `).join('')}${text};\n`,
  );
  return `${name} = {};\n${lines.join('')}\n`;
}

/**
 * The order here is the order in the script. These tables have their keys put through
 * fGetAttributeString, while the two tables of chart styles are written with raw keys.
 */
const withTextKeys = [
  'g_oDataLabelsBinaries',
  'g_oCatBinaries',
  'g_oValBinaries',
  'g_oBarParams',
  'g_oView3dBinaries',
  'g_oLegendBinaries',
  'g_oStylesBinaries',
  'g_oColorsBinaries',
] as const;

/** All tables as a script. */
export const fGenerateStyles = (): string =>
  withTextKeys.map((name) => fGenerateScriptMap(name, tables[name])).join('') +
  (['g_oChartStyles', 'g_oChartStylesIdMap'] as const)
    .map((name) => fGenerateScriptMap(name, tables[name], true))
    .join('');
