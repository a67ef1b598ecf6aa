import { chartChanges } from '../../base/codes/chartChanges.ts';
import {
  historyitem_type_BarChart,
  historyitem_type_Chart,
  historyitem_type_LineChart,
  historyitem_type_SurfaceChart,
} from '../../base/codes/objectTypes.ts';
import { bool, long } from '../../base/records/kinds.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { CPlotArea } from './CPlotArea.ts';
import { chartObject, parts, registerParts } from './chartObject.ts';
import { BAR_GROUPING_STANDARD } from './constants.ts';
import { type CChartWall, CView3d } from './formats.ts';
import type { CPivotFmt } from './spaceRecords.ts';
import type { CLegend, CTitle } from './texts.ts';
import type { CBarChart } from './typedCharts.ts';

const ownedWall = ownedObject<CChartWall>();

/** The plot with what stands around it. */
export class CChart extends chartObject(
  historyitem_type_Chart,
  chartChanges.chart,
  {
    /** The user took the title away that the chart would give itself. */
    autoTitleDeleted: bool,
    plotArea: ownedObject<CPlotArea>(),
    title: ownedObject<CTitle>(),
    legend: ownedObject<CLegend>(),
    view3D: ownedObject<CView3d>(),
    floor: ownedWall,
    sideWall: ownedWall,
    backWall: ownedWall,
    dispBlanksAs: long,
    plotVisOnly: bool,
    showDLblsOverMax: bool,
    pivotFmts: parts<CPivotFmt>(),
  },
  'onChartUpdateType',
) {
  addPivotFmt(format: CPivotFmt): void {
    this.addPart('pivotFmts', format);
  }

  /** From where the chart is seen, with the angles that it does not say; null for a flat one. */
  getView3d(): CView3d | null {
    const first = this.plotArea?.charts[0];
    const type = first?.getObjectType();
    // Seen straight from the front, nothing would be seen of what has no thickness, or stands behind other columns.
    const isHidden =
      type === historyitem_type_SurfaceChart ||
      type === historyitem_type_LineChart ||
      (type === historyitem_type_BarChart && (first as CBarChart).grouping === BAR_GROUPING_STANDARD);
    const { view3D: own } = this;
    if (own) {
      // Every painting asks for it: that changes nothing, and takes no redo away.
      const view = ExecuteNoHistory(() => own.createDuplicate(), null, []);
      view.rotX ??= isHidden ? 15 : 0;
      view.rotY ??= isHidden ? 20 : 0;
      return view;
    }
    if (!first?.b3D) return null;
    return Object.assign(new CView3d(), { rotX: 30, rotY: 0, rAngAx: false, depthPercent: 100 });
  }
}
registerParts(CChart);
