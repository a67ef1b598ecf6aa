import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import { chartChanges } from '../../base/codes/chartChanges.ts';
import { c_oKweChartDataLabelsPos } from '../../base/codes/charts.ts';
import {
  historyitem_type_ChartText,
  historyitem_type_DLbl,
  historyitem_type_DLbls,
  historyitem_type_DTable,
  historyitem_type_Layout,
  historyitem_type_Legend,
  historyitem_type_LegendEntry,
  historyitem_type_NumFmt,
  historyitem_type_PieSeries,
  historyitem_type_Title,
} from '../../base/codes/objectTypes.ts';
import { bool, double, given, long, text } from '../../base/records/kinds.ts';
import { translateManager } from '../../base/translateManager.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { getParaDrawing, isInDocument } from '../../format/shape/getParaDrawing.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import { oNumFormatCache } from '../../numbers/formatCache.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { fieldsOf } from '../../shapes/objects/text/drawingTexts.ts';
import { type DrawingTextStyles, ownTextStyles } from '../../shapes/objects/text/textStyles.ts';
import type { ChartTextStyle } from '../drawing/ChartText.ts';
import type { CAxisBase } from './axes.ts';
import type { CChart } from './CChart.ts';
import type { CChartSpace } from './CChartSpace.ts';
import { chartObject, parts, registerParts } from './chartObject.ts';
import type { CNumericPoint, CStrRef } from './data.ts';
import type { CTextData } from './extendedData.ts';
import type { CBubbleSeries, CSeriesBase } from './series.ts';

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

  // What the text asks of what it stands in

  /** How it looks where it says nothing itself: the layout finds that. */
  look: Pick<ChartTextStyle, 'getStyles'> | null = null;

  getStyles(): DrawingTextStyles {
    return this.look?.getStyles() ?? ownTextStyles();
  }
  Get_ParentTextTransform(): CMatrix | null {
    const space = this.getChartSpace();
    return (this.rich && space?.chartObj?.picture.textOf(this.rich)?.getMatrix(space.transform)) ?? null;
  }
  GetAbsolutePage(page: number): number {
    const space = this.getChartSpace();
    return space ? (getParaDrawing(space)?.PageNum ?? space.pageIndex) : page;
  }
  IsUseInDocument(): boolean {
    const space = this.getChartSpace();
    const isLeft = !(this.parent instanceof CTitle) || space?.getAllTitles().includes(this.parent) === true;
    return space !== null && isLeft && isInDocument(space);
  }
  Set_CurrentElement(isUpdateStates: boolean, page: number, text: CDocumentContentBase): void {
    this.getChartSpace()?.Set_CurrentElement(isUpdateStates, page, text);
  }

  merge(other: CChartText, isWithoutCopy = false): void {
    if (other.rich) this.setRich(isWithoutCopy ? other.rich : other.rich.createDuplicate());
    if (other.strRef) this.setStrRef(isWithoutCopy ? other.strRef : other.strRef.createDuplicate());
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
}) {
  /** What it says without a text of its own: that of its cell, the name of the only series, or what it is the title of. */
  getDefaultTextForTxBody(): string {
    const { parent, tx: own } = this;
    const ofCell = own?.strRef?.getText() || own?.txData?.v;
    if (ofCell) return ofCell;
    if (!parent) return translateManager.getValue('Axis Title');
    if ('isHorizontal' in parent) {
      const isHorizontal = (parent as CAxisBase).isHorizontal();
      return translateManager.getValue(isHorizontal ? 'X Axis' : 'Y Axis');
    }
    const [chart, ...others] = (parent as CChart).plotArea?.charts ?? [];
    const name = !others.length && chart?.series.length === 1 ? chart.series[0]!.tx?.getText() : '';
    return name || translateManager.getValue('Diagram Title');
  }
}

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

/** A blank stands behind a separator that doesn't end in white space itself. */
export const spaced = (separator: string): string => (/\s$/.test(separator) ? separator : `${separator} `);

const setterOf = <Part extends (typeof shownParts)[number]>(part: Part): `set${Capitalize<Part>}` =>
  `set${part.charAt(0).toUpperCase()}${part.slice(1)}` as `set${Capitalize<Part>}`;
const general = 'General';
const wholePercent = '0%';

/** What a label that is there does not say it shows, it does not show. */
function hideUnset(label: CDLbl | CDLbls): void {
  if (label.bDelete) return;
  for (const name of shownParts) if (label[name] === null) label[setterOf(name)](false);
  if ('showLeaderLines' in label && label.showLeaderLines === null) label.setShowLeaderLines(false);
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
  /** What the label stands at while the chart is laid out. */
  pt: CNumericPoint | null = null;
  series: CSeriesBase | null = null;

  setDelete(isDeleted: boolean | null): void {
    this.setBDelete(isDeleted);
  }

  correctValues(): void {
    hideUnset(this);
  }

  /** Makes it a label that is seen and shows nothing. */
  initDefault(position?: number | null): void {
    this.setBDelete(false);
    this.setDLblPos(position ?? c_oKweChartDataLabelsPos.inBase);
    this.setIdx(null);
    this.setLayout(null);
    this.setNumFmt(null);
    this.setSeparator(null);
    this.setSpPr(null);
    this.setTx(null);
    this.setTxPr(null);
    for (const name of shownParts) this[setterOf(name)](false);
  }

  /** Lays what other settings say over these. */
  merge(other: CDLbl | CDLbls | null | undefined, isWithoutCopy = false): void {
    if (!other) return;
    const { idx = null, layout: place = null, tx: text = null, showDlblsRange = null } = other as Partial<CDLbl>;
    if (other.bDelete !== null) this.setBDelete(other.bDelete);
    if (other.dLblPos !== null) this.setDLblPos(other.dLblPos);
    if (idx !== null) this.setIdx(idx);
    if (place) this.setLayout(place.createDuplicate());
    if (other.numFmt) this.numFmt = other.numFmt;
    if (other.separator !== null) this.setSeparator(other.separator);
    for (const name of shownParts) if (other[name] !== null) this[setterOf(name)](other[name]);
    if (showDlblsRange !== null) this.setShowDlblsRange(showDlblsRange);
    if (other.spPr) this.mergeLooks(other.spPr);
    if (text) {
      if (!this.tx) this.setTx(new CChartText());
      this.tx!.merge(text, isWithoutCopy);
    }
    if (other.txPr) {
      this.setTxPr(isWithoutCopy ? other.txPr : other.txPr.createDuplicate());
      this.txPr!.setParent(this);
    }
  }

  private mergeLooks({ Fill, ln }: CSpPr): void {
    if (!this.spPr) this.setSpPr(new CSpPr());
    const own = this.spPr!;
    if (Fill) {
      const fill = own.Fill ?? new CUniFill();
      fill.merge(Fill);
      own.setFill(fill);
    }
    if (!ln) return;
    const line = own.ln ?? new CLn();
    line.merge(ln);
    own.setLn(line);
  }

  // The text

  /** The value as its own format, that of its cell or that of all cells shows it. */
  getValueString(): string {
    const { numFmt, pt, series } = this;
    if (!pt || !series || pt.val === null) return '';
    const own = numFmt?.formatCode;
    const ofSource = pt.formatCode || series.getValSourceNumFormat();
    const code = (numFmt?.sourceLinked ? ofSource || own : own || ofSource) || general;
    return oNumFormatCache.get(code).formatToChart(pt.val);
  }

  /** Which part the value is of all values. */
  getPercentageString(): string {
    const all = this.series?.getValLit()?.pts ?? [];
    const sum = all.reduce((total, { val }) => total + Math.abs(val ?? 0), 0);
    const own = this.numFmt?.formatCode;
    const code = own?.includes('%') ? own : wholePercent;
    return sum ? oNumFormatCache.get(code).formatToChart(Math.abs(this.pt?.val ?? 0) / sum) : '';
  }

  /** The text that the label puts together from what it shows. */
  getDefaultTextForTxBody(): string {
    const { pt, separator, series } = this;
    const isNamedShare =
      series?.getObjectType() === historyitem_type_PieSeries &&
      this.showPercent &&
      this.showCatName &&
      !this.showSerName &&
      !this.showVal;
    const between = separator === null ? (isNamedShare ? '\n' : ', ') : spaced(separator);
    const parts = [
      this.showSerName && series?.getSeriesName(),
      this.showCatName && series?.getCatName(pt?.idx ?? 0),
      this.showVal && this.getValueString(),
      this.showPercent && this.getPercentageString(),
    ];
    let text = '';
    for (const part of parts) if (typeof part === 'string') text += text ? `${between}${part}` : part;
    return text;
  }

  /** What the label says: the text of its cell, its own one, or the one that it puts together. */
  getText(): string | CTextBody {
    const { tx: own } = this;
    if (own?.rich && this.fillFields(own.rich)) return own.rich;
    const ofRange = this.showDlblsRange ? this.getRangeText() : '';
    return ofRange || own?.rich || own?.strRef?.getText() || this.getDefaultTextForTxBody();
  }

  /** What the range of the series has for the point. */
  private getRangeText(): string {
    return this.series?.datalabelsRange?.strCache?.getPtByIndex(this.pt?.idx ?? -1)?.val ?? '';
  }

  /** Gives the fields in a text what they stand for at the point; false when there are none. */
  private fillFields(body: CTextBody): boolean {
    let isFilled = false;
    for (const field of fieldsOf(body.content)) {
      const text = this.getFieldText(field.FieldType);
      if (text === null) continue;
      field.setStoredText(text);
      isFilled = true;
    }
    return isFilled;
  }

  private getFieldText(type: string): string | null {
    const { pt, series } = this;
    const index = pt?.idx ?? 0;
    switch (type) {
      case 'VALUE':
      case 'YVALUE':
        return this.getValueString();
      case 'CATEGORYNAME':
      case 'XVALUE':
        return series?.getCatName(index) ?? '';
      case 'SERIESNAME':
        return series?.getSeriesName() ?? '';
      case 'PERCENTAGE':
        return this.getPercentageString();
      case 'BUBBLESIZE':
        return String((series as Partial<CBubbleSeries> | null)?.bubbleSize?.getLit()?.getPtByIndex(index)?.val ?? '');
      case 'CELLRANGE':
        return this.getRangeText();
      default:
        return null;
    }
  }

  /** The label of the point that the file keeps, made when there is none: what the user changes is changed there. */
  checkDlbl(): CDLbl | null {
    const { pt, series } = this;
    if (!pt || !series || pt.idx === null) return null;
    if (!series.dLbls) {
      const ofChart = (series.parent as { dLbls?: CDLbls | null } | null)?.dLbls;
      series.setDLbls(ofChart?.createDuplicate() ?? new CDLbls());
    }
    let stored = series.dLbls!.findDLblByIdx(pt.idx);
    if (!stored) {
      stored = this.createDuplicate();
      stored.setBDelete(null);
      stored.setIdx(pt.idx);
      series.dLbls!.addDLbl(stored);
    }
    return Object.assign(stored, { pt, series });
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
