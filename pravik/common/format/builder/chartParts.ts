/*
 * Describes the chart parts and text bodies that the script builders work on, and gives typed
 * access to their classes. A builder walks from the chart space through the plot area to an axis,
 * a chart, its series and their labels. Where a field is null the part is absent: the builder
 * makes one from `chartClasses`, hands it to the setter and reads the field again.
 */
import { KweFormat } from '../../base/namespaces.ts';
import type { CParaPr } from '../../formatting/paragraph/CParaPr.ts';
import type { CBodyPr } from '../text/CBodyPr.ts';

// The parts of charts and their texts, as far as scripts change them. Their classes lie in layers above.

interface Paragraph {
  /**
   * The font size builder changes a copy of it and hands that to `SetParagraphPr`.
   */
  readonly Pr: CParaPr;
  SetParagraphPr(pr: CParaPr): void;
}

export interface TextContent {
  readonly Content: readonly Paragraph[];
  /**
   * Switched on just before `AddToParagraph` and off right after, so that the properties reach the
   * whole text.
   */
  SetApplyToAll(isOn: boolean): void;
  AddToParagraph(item: object): void;
}

export interface TextBody {
  readonly bodyPr: CBodyPr | null;
  readonly content: TextContent | null;
  setBodyPr(bodyPr: CBodyPr): void;
  setContent(content: TextContent): void;
}

/** Whatever has text of one look. */
export interface TextPart {
  readonly txPr: TextBody | null;
  setTxPr(body: TextBody): void;
}

export interface ChartText {
  setRich(body: TextBody): void;
}

export interface Title extends TextPart {
  setOverlay(isOn: boolean): void;
  setTx(text: ChartText): void;
}

export interface Scaling {
  setOrientation(orientation: number): void;
}

export interface Axis {
  readonly title: Title | null;
  readonly scaling: Scaling | null;
  setTitle(title: Title | null): void;
  setScaling(scaling: Scaling): void;
  /** Only axes that have labels have it. */
  setTickLblPos?(position: number): void;
}

/** The settings that the labels of a chart, of a series and of a point share. */
export interface LabelSettings {
  readonly txPr: TextBody | null;
  /**
   * Read under this name but written by `setDelete`; the builders pass null there to bring labels
   * back.
   */
  readonly bDelete: boolean | null;
  setDelete(isDeleted: boolean | null): void;
  setSeparator(separator: string): void;
  setShowSerName(isShown: boolean): void;
  setShowCatName(isShown: boolean): void;
  setShowVal(isShown: boolean): void;
  setShowLegendKey(isShown: boolean): void;
  setShowPercent(isShown: boolean): void;
  setShowBubbleSize(isShown: boolean): void;
}

export interface PointLabel extends LabelSettings {
  setIdx(index: number): void;
  merge(settings: LabelSettings): void;
}

export interface Labels extends LabelSettings {
  readonly dLbl: readonly PointLabel[];
  /**
   * Gives a series its own labels to start from, so that changing them leaves those of the chart
   * alone.
   */
  createDuplicate(): Labels;
  findDLblByIdx(index: number): PointLabel | null | undefined;
  addDLbl(label: PointLabel): void;
}

interface Labelled {
  readonly dLbls: Labels | null;
  setDLbls(labels: Labels | null): void;
}

export interface TypedChart extends Labelled {
  /**
   * Order matters: a series index counts through all charts. With two series in the first chart
   * and three in the second, index 3 is the second series of the second chart.
   */
  readonly series: readonly Labelled[];
  getObjectType(): number;
}

export interface Legend {
  readonly legendPos: number | null;
  readonly overlay: boolean | null;
  readonly layout: object | null;
  /**
   * Takes null alone: builders can drop a layout but not set one.
   */
  setLayout(layout: null): void;
  setLegendPos(position: number): void;
  setOverlay(isOn: boolean): void;
}

export interface ChartSpace {
  readonly chart: {
    readonly plotArea: {
      readonly charts: readonly TypedChart[];
      getVerticalAxis(): Axis | null;
      getHorizontalAxis(): Axis | null;
    };
    readonly legend: Legend | null;
    setLegend(legend: Legend | null): void;
  };
  getDrawingDocument(): object;
}

interface ChartClasses {
  CTitle: new () => Title;
  CChartText: new () => ChartText;
  CTextBody: new () => TextBody;
  CDrawingDocContent: new (
    parent: TextBody,
    drawingDocument: object,
    x: number,
    y: number,
    xLimit: number,
    yLimit: number,
    isPageContent: boolean,
    isHeader: boolean,
    isPresentation: boolean,
  ) => TextContent;
  CreateTextBodyFromString(text: string, drawingDocument: object, parent: object): TextBody;
  CScaling: new () => Scaling;
  CLegend: new () => Legend;
  CDLbls: new () => Labels;
  CDLbl: new () => PointLabel;
}

/**
 * The cast changes types only. Each class is looked up in the namespace when it is used, so one
 * that is not there yet fails at `new`, not at compile time.
 */
export const chartClasses = KweFormat as unknown as ChartClasses;
