import { bool, long } from '../base/records/kinds.ts';
import { wordRecord } from '../base/records/wordRecord.ts';
import { fontReference } from './text/FontReference.ts';

/** How a document sets its equations. */
export class MathPr extends wordRecord({
  /** Where a line breaks at an operator, and how a minus is repeated there: `BREAK_` numbers. */
  brkBin: long,
  brkBinSub: long,
  /** The alignment of equations. Justified ones are centred as a group. */
  defJc: long,
  /** Whether the settings for equations on lines of their own apply. */
  dispDef: bool,
  interSp: long,
  /** Where limits stand: `NARY_` numbers, for integrals and for other operators. */
  intLim: long,
  intraSp: long,
  lMargin: long,
  mathFont: fontReference,
  naryLim: long,
  postSp: long,
  preSp: long,
  rMargin: long,
  smallFrac: bool,
  wrapIndent: long,
  wrapRight: bool,
}) {
  /** The spacing values are the document's own. */
  override Merge(other: this | null | undefined): void {
    const { interSp, intraSp, postSp, preSp } = this;
    super.Merge(other);
    Object.assign(this, { interSp, intraSp, postSp, preSp });
  }
}
