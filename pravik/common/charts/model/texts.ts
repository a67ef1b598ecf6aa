import { chartChanges } from '../../base/codes/chartChanges.ts';
import {
  historyitem_type_ChartText,
  historyitem_type_DLbl,
  historyitem_type_DLbls,
  historyitem_type_DTable,
  historyitem_type_Layout,
  historyitem_type_Legend,
  historyitem_type_LegendEntry,
  historyitem_type_NumFmt,
  historyitem_type_Title,
} from '../../base/codes/objectTypes.ts';
import { bool, double, given, long, text } from '../../base/records/kinds.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CTextBody } from '../../shapes/objects/CTextBody.ts';
import type { CChartSpace } from './CChartSpace.ts';
import { chartObject, parts, registerParts } from './chartObject.ts';
import type { CStrRef } from './data.ts';
import type { CTextData } from './extendedData.ts';

// What is written on a chart, and where it stands.

const shared = { spPr: ownedObject<CSpPr>(), txPr: ownedObject<CTextBody>() };

/** Where something stands that the user has moved, as shares of the chart. */
export class CLayout extends chartObject(historyitem_type_Layout, chartChanges.layout, {
  layoutTarget: long,
  xMode: long,
  yMode: long,
  wMode: long,
  hMode: long,
  x: double,
  y: double,
  w: double,
  h: double,
}) {}

const layout = ownedObject<CLayout>();

export class CNumFmt extends chartObject(historyitem_type_NumFmt, chartChanges.numFmt, {
  formatCode: text,
  /** The cells that the numbers come from say how they are shown. */
  sourceLinked: bool,
}) {}

/** A text that was written for the chart, or that of a cell. */
export class CChartText extends chartObject(historyitem_type_ChartText, chartChanges.chartText, {
  rich: ownedObject<CTextBody>(),
  strRef: ownedObject<CStrRef>(),
  /** In extended charts, in place of the cell. */
  txData: ownedObject<CTextData>(),
}) {
  /** The chart that the text belongs to, or a stand-in while a part is read alone. */
  chart: CChartSpace | object | null = null;

  setChart(chart: CChartSpace | object | null): void {
    this.chart = chart;
  }
}

const tx = ownedObject<CChartText>();

/** The title of the chart or of an axis. */
export class CTitle extends chartObject(historyitem_type_Title, chartChanges.title, {
  ...shared,
  layout,
  /** The plot may lie under it. */
  overlay: given(bool, () => false),
  tx,
  align: long,
  pos: long,
}) {}

/** What an entry of the legend has for itself. */
export class CLegendEntry extends chartObject(historyitem_type_LegendEntry, chartChanges.legendEntry, {
  idx: long,
  bDelete: bool,
  txPr: shared.txPr,
}) {
  setDelete(isDeleted: boolean | null): void {
    this.setBDelete(isDeleted);
  }
}

export class CLegend extends chartObject(historyitem_type_Legend, chartChanges.legend, {
  ...shared,
  layout,
  legendEntryes: parts<CLegendEntry>(),
  /** One of `c_oKweChartLegendShowSettings`. */
  legendPos: long,
  overlay: given(bool, () => false),
  align: long,
}) {
  addLegendEntry(entry: CLegendEntry): void {
    this.addPart('legendEntryes', entry);
  }
}

/** The values as a table under the plot. */
export class CDTable extends chartObject(historyitem_type_DTable, chartChanges.dTable, {
  ...shared,
  showHorzBorder: bool,
  showVertBorder: bool,
  showOutline: bool,
  showKeys: bool,
}) {}

const labelFields = {
  ...shared,
  bDelete: bool,
  /** One of `c_oKweChartDataLabelsPos`. */
  dLblPos: long,
  numFmt: ownedObject<CNumFmt>(),
  separator: text,
  showBubbleSize: bool,
  showCatName: bool,
  showLegendKey: bool,
  showPercent: bool,
  showSerName: bool,
  showVal: bool,
};
const shownParts = ['showLegendKey', 'showVal', 'showCatName', 'showSerName', 'showPercent', 'showBubbleSize'] as const;

type Shown = Record<(typeof shownParts)[number], boolean | null> & {
  bDelete: boolean | null;
  showLeaderLines?: boolean | null;
};

/** What a label that is there does not say it shows, it does not show. */
function hideUnset(label: Shown): void {
  if (label.bDelete) return;
  for (const name of shownParts) label[name] ??= false;
  if (label.showLeaderLines === null) label.showLeaderLines = false;
}

/** The label of a point; also that of a trend line, and of the units of an axis. */
export class CDLbl extends chartObject(
  historyitem_type_DLbl,
  chartChanges.dLbl,
  {
    ...labelFields,
    idx: long,
    layout,
    tx,
    /** It shows the text that the range of the series has for its point. */
    showDlblsRange: bool,
  },
  'onChartUpdateDataLabels',
) {
  setDelete(isDeleted: boolean | null): void {
    this.setBDelete(isDeleted);
  }

  correctValues(): void {
    hideUnset(this);
  }
}

/** How the labels of a series or of a whole chart look, and those that differ. */
export class CDLbls extends chartObject(
  historyitem_type_DLbls,
  chartChanges.dLbls,
  { ...labelFields, dLbl: parts<CDLbl>(), leaderLines: ownedObject<CSpPr>(), showLeaderLines: bool },
  'onChartUpdateDataLabels',
) {
  setDelete(isDeleted: boolean | null): void {
    this.setBDelete(isDeleted);
  }

  correctValues(): void {
    hideUnset(this);
  }

  /** A point has one label: a new one takes the place of the old. */
  addDLbl(label: CDLbl): void {
    for (let at = this.dLbl.length - 1; at >= 0; at--)
      if (this.dLbl[at]!.idx === label.idx) this.removePart('dLbl', at);
    this.addPart('dLbl', label);
  }

  findDLblByIdx(index: number): CDLbl | null {
    return this.dLbl.find(({ idx }) => idx === index) ?? null;
  }

  removeAllDLbls(): void {
    for (let at = this.dLbl.length - 1; at >= 0; at--) this.removePart('dLbl', at);
  }

  /** Takes all labels away, or lets them be seen again. */
  setDeleteValue(isDeleted: boolean): void {
    if (isDeleted) {
      if (this.bDelete === true) return;
      this.setBDelete(true);
      this.removeAllDLbls();
      return;
    }
    if (this.bDelete !== null) this.setBDelete(null);
    for (let at = this.dLbl.length - 1; at >= 0; at--) {
      const label = this.dLbl[at]!;
      if (label.bDelete === true) this.removePart('dLbl', at);
      else if (label.bDelete === false) label.setBDelete(null);
    }
  }
}

registerParts(CLayout, CNumFmt, CChartText, CTitle, CLegendEntry, CLegend, CDTable, CDLbl, CDLbls);
