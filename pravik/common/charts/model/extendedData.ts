import { chartChanges } from '../../base/codes/chartChanges.ts';
import {
  historyitem_type_ChartData,
  historyitem_type_Data,
  historyitem_type_Formula,
  historyitem_type_NumericDimension,
  historyitem_type_StringDimension,
  historyitem_type_TextData,
} from '../../base/codes/objectTypes.ts';
import { long, text } from '../../base/records/kinds.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import { chartObject, parts, registerParts } from './chartObject.ts';
import type { CNumLit, CStrCache } from './data.ts';

// The data of extended charts stand beside the chart. A series names a block of them; each block has dimensions, such as
// categories and values, and each dimension one or more levels.

const notice = 'onChangeDataRefs';

/** The cells that something comes from, and whether they run down columns or along rows. */
export class CFormula extends chartObject(
  historyitem_type_Formula,
  chartChanges.formula,
  { content: text, dir: long },
  notice,
) {}

/** The text of a cell, with what it was last. */
export class CTextData extends chartObject(
  historyitem_type_TextData,
  chartChanges.textData,
  { f: ownedObject<CFormula>(), v: text },
  notice,
) {}

const commonDimension = 0;
export class CDimension extends chartObject(
  commonDimension,
  chartChanges.dimension,
  { type: long, f: ownedObject<CFormula>(), nf: text },
  notice,
) {}

export class CNumericDimension extends chartObject(
  historyitem_type_NumericDimension,
  chartChanges.numericDimension,
  { levelData: parts<CNumLit>() },
  notice,
  CDimension,
) {
  addLevelData(level: CNumLit): void {
    this.addPart('levelData', level);
  }
}

export class CStringDimension extends chartObject(
  historyitem_type_StringDimension,
  chartChanges.stringDimension,
  { levelData: parts<CStrCache>() },
  notice,
  CDimension,
) {
  addLevelData(level: CStrCache): void {
    this.addPart('levelData', level);
  }
}

export class CData extends chartObject(
  historyitem_type_Data,
  chartChanges.data,
  { id: long, dimension: parts<CDimension>() },
  notice,
) {
  addDimension(dimension: CDimension): void {
    this.addPart('dimension', dimension);
  }
}

export class CChartData extends chartObject(
  historyitem_type_ChartData,
  chartChanges.chartData,
  { data: parts<CData>() },
  notice,
) {
  addData(block: CData): void {
    this.addPart('data', block);
  }

  getDataById(id: number | null): CData | null {
    return this.data.find((block) => block.id === id) ?? null;
  }
}

registerParts(CFormula, CTextData, CNumericDimension, CStringDimension, CData, CChartData);
