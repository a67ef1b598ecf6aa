import { chartStyleEntries } from '../../base/codes/binary/chartBinary.ts';
import { chartChanges } from '../../base/codes/chartChanges.ts';
import {
  historyitem_type_AreaSeries,
  historyitem_type_BarSeries,
  historyitem_type_BubbleSeries,
  historyitem_type_ChartStyle,
  historyitem_type_LineSeries,
  historyitem_type_MarkerLayout,
  historyitem_type_PieSeries,
  historyitem_type_RadarSeries,
  historyitem_type_ScatterSer,
  historyitem_type_StyleEntry,
  historyitem_type_SurfaceSeries,
} from '../../base/codes/objectTypes.ts';
import { double, long } from '../../base/records/kinds.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import { bodyPr } from '../../format/text/CBodyPr.ts';
import { fontRef, styleRef } from '../../format/theme/StyleRef.ts';
import { textPr } from '../../formatting/text/CTextPr.ts';
import { chartObject, registerParts } from './chartObject.ts';
import type { CSeriesBase } from './series.ts';

/** How one kind of a chart's elements takes its looks from the theme. */
export class CStyleEntry extends chartObject(historyitem_type_StyleEntry, chartChanges.styleEntry, {
  /** The kind: one of `chartStyleEntries`. */
  type: long,
  lnRef: styleRef,
  fillRef: styleRef,
  effectRef: styleRef,
  fontRef,
  defRPr: textPr,
  bodyPr,
  /** What takes the place of what the theme has. */
  spPr: ownedObject<CSpPr>(),
  lineWidthScale: double,
}) {}

export class CMarkerLayout extends chartObject(historyitem_type_MarkerLayout, chartChanges.markerLayout, {
  symbol: long,
  size: long,
}) {}

type EntryName = keyof typeof chartStyleEntries;
const names = Object.keys(chartStyleEntries) as EntryName[];
const entry = ownedObject<CStyleEntry>();
const entries = Object.fromEntries(names.map((name) => [name, entry])) as Record<EntryName, typeof entry>;

/** What each kind of a series takes its looks from. */
const entryOfSeries: Readonly<Record<number, EntryName>> = {
  [historyitem_type_AreaSeries]: 'dataPoint',
  [historyitem_type_BubbleSeries]: 'dataPoint',
  [historyitem_type_PieSeries]: 'dataPoint',
  [historyitem_type_LineSeries]: 'dataPointLine',
  [historyitem_type_RadarSeries]: 'dataPointLine',
  [historyitem_type_ScatterSer]: 'dataPointLine',
};

/** How each kind of a chart's elements looks. */
export class CChartStyle extends chartObject(historyitem_type_ChartStyle, chartChanges.chartStyle, {
  ...entries,
  id: long,
  markerLayout: ownedObject<CMarkerLayout>(),
}) {
  getStyleEntries(): (CStyleEntry | null)[] {
    return names.map((name) => this[name]);
  }

  /** Puts an entry into the place of its type. One of no known type is left out. */
  addEntry(added: CStyleEntry | null | undefined): void {
    const name = names.find((one) => chartStyleEntries[one] === added?.type);
    if (!added || !name) return;
    const setters = this as unknown as Record<string, (value: CStyleEntry) => void>;
    setters[`set${name[0]!.toUpperCase()}${name.slice(1)}`]!(added);
  }

  getDataEntry(series: CSeriesBase): CStyleEntry | null {
    const { b3D = false, wireframe = false } = (series.parent ?? {}) as { b3D?: boolean | null; wireframe?: boolean };
    const type = series.getObjectType();
    // With depth, lines are ribbons: they are filled.
    if (type === historyitem_type_LineSeries && b3D) return this.dataPoint3D;
    if (type === historyitem_type_BarSeries) return b3D ? this.dataPoint3D : this.dataPoint;
    if (type === historyitem_type_SurfaceSeries) return wireframe ? this.dataPointWireframe : this.dataPoint3D;
    return this[entryOfSeries[type] ?? 'dataPoint'];
  }
}

registerParts(CStyleEntry, CMarkerLayout, CChartStyle);
