import { wordRecord } from '../../base/records/wordRecord.ts';
import { tableMeasurement } from './CTableMeasurement.ts';

/** The margins in cells. */
export class CTableMargins extends wordRecord({
  Bottom: tableMeasurement,
  Left: tableMeasurement,
  Right: tableMeasurement,
  Top: tableMeasurement,
}) {}
