/*
 * Keeps six independent on/off switches of a table's look as record fields, which the getters and
 * setters read and write directly. Setting one switch leaves the others as they are.
 */
import { bool, given } from '../../base/records/kinds.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';

const flag = given(bool, () => false as boolean);

/** Which parts of a table the style formats apart: its edges and its bands. */
export class CTableLook extends wordRecord({
  FirstCol: flag,
  FirstRow: flag,
  LastCol: flag,
  LastRow: flag,
  BandHor: flag,
  BandVer: flag,
}) {
  /**
   * Without arguments the first column, the first row and the horizontal bands are on, although
   * the fields themselves fall back to false. All six arguments are booleans, so a swapped pair
   * still compiles: columns come before rows.
   */
  constructor(
    isFirstCol = true,
    isFirstRow = true,
    isLastCol = false,
    isLastRow = false,
    isBandHor = true,
    isBandVer = false,
  ) {
    super();
    // These follow `super()`, since `this` does not exist before it.
    this.FirstCol = isFirstCol;
    this.FirstRow = isFirstRow;
    this.LastCol = isLastCol;
    this.LastRow = isLastRow;
    this.BandHor = isBandHor;
    this.BandVer = isBandVer;
  }

  IsFirstCol(): boolean {
    return this.FirstCol;
  }
  IsFirstRow(): boolean {
    return this.FirstRow;
  }
  IsLastCol(): boolean {
    return this.LastCol;
  }
  IsLastRow(): boolean {
    return this.LastRow;
  }
  IsBandHor(): boolean {
    return this.BandHor;
  }
  IsBandVer(): boolean {
    return this.BandVer;
  }

  SetFirstCol(isOn: boolean): void {
    this.FirstCol = isOn;
  }
  SetFirstRow(isOn: boolean): void {
    this.FirstRow = isOn;
  }
  SetLastCol(isOn: boolean): void {
    this.LastCol = isOn;
  }
  SetLastRow(isOn: boolean): void {
    this.LastRow = isOn;
  }
  SetBandHor(isOn: boolean): void {
    this.BandHor = isOn;
  }
  SetBandVer(isOn: boolean): void {
    this.BandVer = isOn;
  }
}
