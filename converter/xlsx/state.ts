import type { Decoder, Encoder } from '../binary/state.ts';
import type { XmlElement } from '../xml/XmlElement.ts';
import type { PivotCache } from './tables/pivots.ts';

/** What reading a spreadsheet needs beyond a drawing's. */
export interface SpreadsheetEncoder extends Encoder {
  /** The colours that a file names by a number. */
  palette: readonly number[];
}

export interface SpreadsheetDecoder extends Decoder {
  /** Makes the parts of a pivot cache, and gives the id of the workbook's relationship to it. */
  addPivotCache(cache: PivotCache): string | undefined;
  /** The part of the cache that pivot tables know by a number. */
  pivotCachePart(number: number): string | undefined;
  /** The drawings that stand for the controls of the sheet. They are given once. */
  takeStandIns(): readonly XmlElement[];
  /** Shapes that the sheet needs in the older drawing language. */
  readonly olderShapes: XmlElement[];
}
