import { type ChangeNumbers, type PartMembers, type PartTable, partObject } from '../../format/base/partObject.ts';
import { CBaseChartObject, type ChartNotice } from './CBaseChartObject.ts';

export { links, type PartList, type PartMembers, parts, registerParts } from '../../format/base/partObject.ts';

/**
 * The base class of a kind of part: each field has a setter that records the change, and tells the chart of it by the
 * notice; lists change by `addPart` and `removePart`.
 * `class CScaling extends chartObject(historyitem_type_Scaling, chartChanges.scaling, { max: double, … }) {}`
 */
export const chartObject = <
  Numbers extends ChangeNumbers,
  Table extends PartTable<keyof Numbers & string>,
  Shared extends CBaseChartObject = CBaseChartObject,
>(
  objectType: number,
  numbers: Numbers,
  table: Table,
  notice: ChartNotice = 'onChartInternalUpdate',
  SharedClass: abstract new () => Shared = CBaseChartObject as unknown as abstract new () => Shared,
): (new () => Shared & PartMembers<Table>) => partObject(objectType, numbers, table, notice, SharedClass);
