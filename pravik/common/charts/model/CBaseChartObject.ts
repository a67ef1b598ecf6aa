/*
 * Gives the parts of a chart their link upwards. Lookups climb the parent chain to the chart space
 * or the plot area, and themes, colour maps and notices depend on that climb, so a part that isn't
 * attached gets null and its notices go nowhere. setParent keeps the chain up to date and records
 * the change while the history accepts changes.
 */
import { historyitem_CommonChartFormat_SetParent } from '../../base/codes/historyItems.ts';
import { historyitem_type_ChartSpace, historyitem_type_PlotArea } from '../../base/codes/objectTypes.ts';
import { History } from '../../base/globals.ts';
import { addMethods, type MethodsIn } from '../../base/methods.ts';
import type { ObjectWithId } from '../../base/services.ts';
import type { CBaseNoIdObject } from '../../format/base/CBaseObject.ts';
import { CPartObject } from '../../format/base/partObject.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import { objectById } from '../../history/changes/objectKinds.ts';
import type { CChartSpace } from './CChartSpace.ts';
import type { CPlotArea } from './CPlotArea.ts';
import { chartStyling } from './chartStyling.ts';

/** What a part can tell the chart of a change. */
export type ChartNotice =
  'onChartUpdateType' | 'onChangeDataRefs' | 'onChartInternalUpdate' | 'onChartUpdateDataLabels';

const CChangesChartParent = propertyChange(
  historyitem_CommonChartFormat_SetParent,
  objectById<ObjectWithId>(),
  (part: CBaseChartObject, parent) => {
    // Undo and redo set the field directly instead of calling setParent, which would try to record
    // the change again.
    part.parent = parent ?? null;
  },
  { noLayout: true },
);
/**
 * The history refers to parents by id, so an owner without Get_Id is recorded as null.
 */
const withId = (parent: object | null): ObjectWithId | null =>
  parent && 'Get_Id' in parent ? (parent as ObjectWithId) : null;

const groups = [chartStyling] as const;

export interface CBaseChartObject extends MethodsIn<typeof groups> {}

/** The base of everything inside a chart. A part knows its owner, and tells the chart what has changed. */
export abstract class CBaseChartObject extends CPartObject {
  override setParent(parent: object | null): void {
    // Recorded before the assignment, while this.parent is still the old owner.
    if (History.CanAddChanges()) History.Add(new CChangesChartParent(this, withId(this.parent), withId(parent)));
    this.parent = parent;
  }

  /** A text in the part has changed. */
  Refresh_RecalcData2(page?: unknown, part: object = this): void {
    this.getChartSpace()?.refreshRecalcData2(page, part);
  }

  // What stands above

  private above<T extends CBaseNoIdObject>(objectType: number): T | null {
    // The search starts at the parent, so an object never finds itself. Owners without
    // getObjectType are passed over, and the end of the chain gives null.
    let owner = this.parent as CBaseNoIdObject | null;
    while (owner && owner.getObjectType?.() !== objectType) owner = owner.parent as CBaseNoIdObject | null;
    return owner as T | null;
  }

  /** The chart space that the part belongs to; null while it stands in none. */
  getChartSpace(): CChartSpace | null {
    return this.above<CChartSpace>(historyitem_type_ChartSpace);
  }

  getPlotArea(): CPlotArea | null {
    return this.above<CPlotArea>(historyitem_type_PlotArea);
  }

  getDrawingDocument(): ReturnType<CChartSpace['getDrawingDocument']> {
    return this.getChartSpace()?.getDrawingDocument() ?? null;
  }

  getTheme(): CTheme | null {
    // The chart space prefers its own themeOverride to the theme of whatever it stands in.
    return this.getChartSpace()?.Get_Theme() ?? null;
  }

  /** What the text in the part asks. */
  Get_Theme(): CTheme | null {
    return this.getTheme();
  }

  Get_ColorMap(): ClrMap | null {
    return this.getChartSpace()?.Get_ColorMap() ?? null;
  }

  // Notices

  onChartUpdateType(): void {
    this.getChartSpace()?.handleUpdateType();
  }

  onChangeDataRefs(): void {
    this.getChartSpace()?.handleUpdateData();
  }

  onChartInternalUpdate(): void {
    // Without an argument isWithColors is true, so the colour steps become due along with the
    // inner ones.
    this.getChartSpace()?.handleUpdateInternalChart();
  }

  onChartUpdateDataLabels(): void {
    this.getChartSpace()?.handleUpdateDataLabels();
  }

  // What shape properties tell of their changes

  handleUpdateFill(): void {
    this.onChartInternalUpdate();
  }
  handleUpdateLn(): void {
    this.onChartInternalUpdate();
  }
  handleUpdateGeometry(): void {
    this.onChartInternalUpdate();
  }
}
// Puts the methods of the groups on the class at run time; the merged interface above only
// declares them to the type checker.
addMethods(CBaseChartObject, groups);
