import type { CDocumentContent } from '../../../word/content/CDocumentContent.ts';
import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import { chartChanges } from '../../base/codes/chartChanges.ts';
import { c_oKweChartTypeSettings } from '../../base/codes/chartTypes.ts';
import { c_oKweError } from '../../base/codes/editorNotices.ts';
import {
  historyitem_AutoShapes_AddToDrawingObjects,
  historyitem_AutoShapes_SetDrawingBaseCoors,
  historyitem_ShapeSetBDeleted,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_ChartSpace } from '../../base/codes/objectTypes.ts';
import { History } from '../../base/globals.ts';
import { makeObject, registerObjectClass } from '../../base/ids/objectClasses.ts';
import { addMethods, type MethodsIn } from '../../base/methods.ts';
import { bool, long, text } from '../../base/records/kinds.ts';
import { ownedObject, RecordedFields, type RecordedMembers, recorded } from '../../format/base/recordedFields.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { UniNvPr } from '../../format/shape/nonVisual.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { withoutMarks } from '../../graphics/withoutMarks.ts';
import type { CChangesBase } from '../../history/changes/CChangesBase.ts';
import { CChangesDrawingsContent, drawingContent } from '../../history/changes/drawings/contentChanges.ts';
import { bytes } from '../../history/changes/objectKinds.ts';
import type { DrawingObjectsController } from '../../interaction/DrawingObjectsController.ts';
import type { DrawingMarks } from '../../interaction/overlay/DrawingMarks.ts';
import { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { objectTransfer } from '../../shapes/objects/objectTransfer.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import type { CCopyObjectProperties, DrawingRenderer, ParentObjects } from '../../shapes/objects/types.ts';
import { CAbsSizeAnchor, CRelSizeAnchor } from '../../shapes/objects/userShapeAnchors.ts';
import type { CChartsDrawer } from '../drawing/CChartsDrawer.ts';
import { ChartParts } from '../selection/ChartParts.ts';
import type { CChart } from './CChart.ts';
import { chartColors } from './CChartColors.ts';
import type { CChartStyle } from './CChartStyle.ts';
import { chartFonts } from './chartFonts.ts';
import { chartPasting } from './chartPasting.ts';
import { chartPlaces } from './chartPlaces.ts';
import type { CChartData } from './extendedData.ts';
import { numberNewSeries } from './numberNewSeries.ts';
import { CChartRecalcInfo, type ChartStep, stepsAfter } from './recalcInfo.ts';
import type { CSeriesBase } from './series.ts';
import type { CellReader } from './sourceTexts.ts';
import type { CChartExternalReference, CPivotSource, CPrintSettings, CProtection } from './spaceRecords.ts';
import type { CTitle } from './texts.ts';

const changes = chartChanges.chartSpace;
const table = {
  nvGraphicFramePr: recorded(changes.nvGraphicFramePr, ownedObject<UniNvPr>()),
  chart: recorded(changes.chart, ownedObject<CChart>(), 'handleUpdateType'),
  /** Colours of the theme that this chart takes in place of others. */
  clrMapOvr: recorded(changes.clrMapOvr, ownedObject<ClrMap>(), 'handleUpdateStyle'),
  /** A theme that the chart has in place of that of the document. */
  themeOverride: recorded(changes.themeOverride, ownedObject<CTheme>(), 'handleUpdateStyle'),
  date1904: recorded(changes.date1904, bool, 'handleUpdateType'),
  /** The workbook with the chart's data; empty where there is none. */
  XLSX: recorded(changes.XLSX, bytes),
  externalReference: recorded(changes.externalReference, ownedObject<CChartExternalReference>()),
  lang: recorded(changes.lang, text),
  pivotSource: recorded(changes.pivotSource, ownedObject<CPivotSource>()),
  printSettings: recorded(changes.printSettings, ownedObject<CPrintSettings>()),
  protection: recorded(changes.protection, ownedObject<CProtection>()),
  roundedCorners: recorded(changes.roundedCorners, bool, 'handleUpdateFill'),
  /** The number of the built-in style that says how everything looks that says nothing itself. */
  style: recorded(changes.style, long, 'handleUpdateStyle'),
  txPr: recorded(changes.txPr, ownedObject<CTextBody>(), 'handleUpdateText'),
  chartStyle: recorded(changes.chartStyle, ownedObject<CChartStyle>()),
  chartColors: recorded(changes.chartColors, chartColors),
  /** What the series of an extended chart show. */
  chartData: recorded(changes.chartData, ownedObject<CChartData>(), 'handleUpdateType'),
};
const fields = new RecordedFields(table);

export type UserShape = CRelSizeAnchor | CAbsSizeAnchor;
drawingContent(changes.userShapes, (space: CChartSpace) => space.userShapes);

const usualStyle = 2;
const noBytes = new Uint8Array();

const outline = 191;
const outlineWidth = 250;

/** Lays charts out and paints them. */
export interface ChartDrawer {
  /** Runs the steps that are due. */
  recalculate(space: CChartSpace): void;
  draw(space: CChartSpace, graphics: CGraphicsBase): void;
}

const groups = [chartFonts, chartPasting, chartPlaces] as const;

export interface CChartSpace extends RecordedMembers<typeof table>, MethodsIn<typeof groups> {}

/** A chart among the drawings of a document: the chart itself, its data, and what the whole looks like. */
export class CChartSpace extends CGraphicObjectBase {
  /** What draws all charts. Without it a chart shows where it stands. */
  static chartDrawer: ChartDrawer | null = null;
  /** Finds the cells that texts name, where the data are those of the workbook in hand. */
  static cellReader: ((space: CChartSpace, ...text: Parameters<CellReader>) => ReturnType<CellReader>) | null = null;
  /** Writes a formula as people name cells at the moment. */
  static formulaWriter: ((formula: string) => string) | null = null;
  /** What a selected chart offers to take hold of, where people change charts. */
  static marks: ((controller: DrawingObjectsController, space: CChartSpace) => DrawingMarks) | null = null;

  override recalcInfo = new CChartRecalcInfo();
  override readonly parts = new ChartParts(this);
  /** The drawings that lie on the chart. */
  userShapes: UserShape[] = [];
  /** How blank cells are drawn, and whether hidden ones are. */
  displayEmptyCellsAs: number | null = null;
  displayHidden = false;
  /** The layout that the drawer made of the chart. */
  chartObj: CChartsDrawer | null = null;

  constructor() {
    super();
    fields.unset(this);
    this.date1904 = false;
    this.roundedCorners = false;
    this.style = usualStyle;
    this.XLSX = noBytes;
  }

  override getObjectType(): number {
    return historyitem_type_ChartSpace;
  }
  getUniNvProps(): UniNvPr | null {
    return this.nvGraphicFramePr;
  }
  getTypeName(): string {
    return 'Chart';
  }

  override marksFor(controller: DrawingObjectsController): DrawingMarks | null {
    return CChartSpace.marks?.(controller, this) ?? null;
  }

  /** The text in which somebody writes at the moment. */
  override getDocContent(): CDocumentContent | null {
    return this.parts.text;
  }

  /** Files have no place for it. */
  override canRotate(): boolean {
    return false;
  }

  /** A chart is taken wherever it is touched, filled or not. */
  override isFilled(): boolean {
    return true;
  }

  // The chart

  /** Whether the chart is of the newer kinds, whose data stand beside it. */
  isChartEx(): boolean {
    return this.chart?.plotArea?.plotAreaRegion != null || this.chartData !== null;
  }
  hasCharts(): boolean {
    const area = this.chart?.plotArea;
    return !!area && (area.charts.length > 0 || (area.plotAreaRegion?.series.length ?? 0) > 0);
  }
  /** Whether the data are cells of the workbook that is being edited. */
  isWorkbookChart(): boolean {
    return this.worksheet !== null;
  }
  readCells(text: string, isNumber: boolean): ReturnType<CellReader> {
    const { cellReader } = CChartSpace;
    return this.isWorkbookChart() && cellReader ? cellReader(this, text, isNumber) : c_oKweError.ID.DataRangeError;
  }
  getAllSeries(): CSeriesBase[] {
    return this.chart?.plotArea?.getAllSeries() ?? [];
  }
  /** The titles of the chart and of its axes. */
  getAllTitles(): CTitle[] {
    return [this.chart, ...(this.chart?.plotArea?.axId ?? [])].flatMap((owner) => owner?.title ?? []);
  }
  getTitleTexts(): CDocumentContentBase[] {
    return this.getAllTitles().flatMap(({ tx }) => tx?.rich?.content ?? []);
  }
  /** Numbers a series that was made for the chart. */
  setNewSeriesIdxAndOrder(series: CSeriesBase): void {
    const hidden = this.chart?.plotArea?.charts.flatMap(({ filteredSeries }) => filteredSeries) ?? [];
    const all = [...this.getAllSeries(), ...hidden];
    numberNewSeries(
      series,
      all.sort((first, second) => (first.idx ?? 0) - (second.idx ?? 0)),
    );
  }
  /** The names along the axis, or the first coordinates as texts. */
  getCatValues(): string[] {
    const [first] = this.getAllSeries();
    return first?.getCategories()?.getValues(first.getValuesCount()) ?? [];
  }
  /** The kind of chart as the interface knows it. */
  getChartType(): number {
    return this.chart?.plotArea?.getChartType() ?? c_oKweChartTypeSettings.unknown;
  }
  is3dChart(): boolean {
    return this.chart?.plotArea?.is3dChart() ?? false;
  }
  correctAxes(): void {
    this.chart?.plotArea?.correctAxes();
  }

  /** Everything in a chart takes its colours and fonts from a theme: elsewhere the copy keeps this one. */
  override getCopyWithSourceFormatting(): CChartSpace {
    const copy = objectTransfer.getCopyWithSourceFormatting.call(this) as CChartSpace;
    copy.keepTheme(this.Get_Theme(), this.Get_ColorMap());
    return copy;
  }
  keepTheme(theme: CTheme | null, colorMap: ClrMap | null): void {
    // Of a theme, the file of a chart has colours, fonts and formats alone: with more, other programs take it for damaged.
    if (theme) this.setThemeOverride(Object.assign(theme.createDuplicate(), { kept: undefined }));
    if (colorMap) this.setClrMapOvr(colorMap.createDuplicate());
  }

  addUserShape(position: number | undefined, shape: UserShape): void {
    const at = position ?? this.userShapes.length;
    if (History.CanAddChanges()) History.Add(new CChangesDrawingsContent(this, changes.userShapes, at, [shape], true));
    this.userShapes.splice(at, 0, shape);
    shape.setParent(this);
  }

  override getParentObjects(): ParentObjects {
    const objects = super.getParentObjects();
    return this.themeOverride ? { ...objects, theme: this.themeOverride } : objects;
  }
  Get_Theme(): CTheme | null {
    return this.getParentObjects().theme;
  }
  Get_ColorMap(): ClrMap | null {
    if (this.clrMapOvr) return this.clrMapOvr;
    const { colorMap, slide, layout, master } = this.getParentObjects();
    return colorMap ?? slide?.clrMap ?? layout?.clrMap ?? master?.clrMap ?? null;
  }

  // Changes: each marks what must be computed again

  override setRecalculateInfo(): void {
    this.recalcInfo = new CChartRecalcInfo();
  }

  /** Grows with each change of the chart, but for those of its place alone. */
  changeCount = 0;

  private due(steps: readonly ChartStep[]): void {
    this.changeCount++;
    this.recalcInfo.mark(steps);
    this.addToRecalculate();
  }

  handleUpdateType(): void {
    this.due(stepsAfter.type);
  }
  handleUpdateData(): void {
    this.due(stepsAfter.data);
  }
  handleUpdateDataLabels(): void {
    this.due(stepsAfter.labels);
  }
  handleUpdateInternalChart(isWithColors = true): void {
    if (isWithColors) this.recalcInfo.mark(stepsAfter.colors);
    this.due(stepsAfter.inner);
  }
  handleUpdateStyle(): void {
    this.due(stepsAfter.style);
  }
  override handleUpdateTheme(): void {
    this.refreshAll();
  }
  handleUpdateText(): void {
    this.due(stepsAfter.text);
  }
  override handleUpdateFill(): void {
    super.handleUpdateFill();
    this.due(stepsAfter.fill);
  }
  override handleUpdateLn(): void {
    super.handleUpdateLn();
    this.due(stepsAfter.fill);
  }
  override handleUpdateExtents(): void {
    super.handleUpdateExtents();
    this.handleUpdateInternalChart(false);
  }

  /** A text of the chart has changed. */
  refreshRecalcData2(_page?: unknown, _part?: object): void {
    if (this.parts.followWriting()) this.addToRecalculate();
    else this.refreshAll();
  }
  /** The same of the text that says how all letters look. */
  Refresh_RecalcData2(): void {
    this.handleUpdateText();
  }
  private refreshAll(): void {
    this.changeCount++;
    const { recalculateReferences } = this.recalcInfo;
    this.setRecalculateInfo();
    this.recalcInfo.recalculateReferences = recalculateReferences;
    this.addToRecalculate();
  }

  override Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void {
    super.Refresh_RecalcData(change);
    fields.refresh(this, change);
    switch (change.Type) {
      case historyitem_AutoShapes_AddToDrawingObjects:
      case historyitem_AutoShapes_SetDrawingBaseCoors:
        this.addToRecalculate();
        break;
      case changes.userShapes:
        this.handleUpdateInternalChart(false);
        break;
      case historyitem_ShapeSetBDeleted:
        if (!this.bDeleted) this.handleUpdateType();
    }
  }

  // Layout and painting

  recalculate(): void {
    const { recalcInfo } = this;
    if (recalcInfo.recalculateTransform) this.recalculateTransform();
    recalcInfo.recalculateTransform = false;
    CChartSpace.chartDrawer?.recalculate(this);
    if (recalcInfo.recalculateBounds) this.recalculateBounds();
    recalcInfo.recalculateBounds = false;
  }

  private outlineFrame(graphics: CGraphicsBase): void {
    const { extX, extY } = this;
    graphics._s();
    graphics._m(0, 0);
    graphics._l(extX, 0);
    graphics._l(extX, extY);
    graphics._l(0, extY);
    graphics._z();
  }

  draw(graphics: DrawingRenderer): void {
    if (graphics.isBoundsChecker()) {
      graphics.transform3(this.transform);
      this.outlineFrame(graphics);
      graphics._e();
      return;
    }
    // Rows that are deleted under a chart can leave nothing of it but its texts.
    if (!(this.extX > 0 && this.extY > 0)) return;
    graphics.SaveGrState();
    const { chartDrawer } = CChartSpace;
    if (chartDrawer) this.drawDescribed(graphics, () => withoutMarks(() => chartDrawer.draw(this, graphics)));
    else {
      graphics.transform3(this.transform);
      graphics.p_color(outline, outline, outline, 255);
      graphics.p_width(outlineWidth);
      this.outlineFrame(graphics);
      graphics.ds();
      graphics._e();
    }
    this.drawLocks(this.transform, graphics);
    graphics.RestoreGrState();
  }

  copy(options?: CCopyObjectProperties): CChartSpace {
    const copy = makeObject(historyitem_type_ChartSpace, CChartSpace);
    fields.copy(this, copy, options?.idMap ?? undefined);
    for (const shape of this.userShapes) {
      const copied = shape instanceof CRelSizeAnchor ? new CRelSizeAnchor() : new CAbsSizeAnchor();
      copied.setFromTo(shape.fromX, shape.fromY, shape.toX, shape.toY);
      copied.setObject(shape.object?.copy(options) ?? null);
      copy.addUserShape(undefined, copied);
    }
    this.copyCommon(copy, options);
    return copy;
  }
}
addMethods(CChartSpace, groups);
fields.addSetters(CChartSpace.prototype);
registerObjectClass(historyitem_type_ChartSpace, () => new CChartSpace());
