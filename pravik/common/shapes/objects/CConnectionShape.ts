import { historyitem_type_Cnx, historyitem_type_Shape } from '../../base/codes/objectTypes.ts';
import { makeObject, registerObjectClass } from '../../base/ids/objectClasses.ts';
import { connectorEnds, jointOf, setJoint } from '../connectors/connectionParams.ts';
import { followJoints } from '../connectors/followJoints.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import { CShape } from './CShape.ts';
import type { CCopyObjectProperties } from './types.ts';

/** A line whose ends can be joined to other drawings. */
export class CConnectionShape extends CShape {
  /** Lines in a text document join nothing: they are shapes like others. */
  override getObjectType(): number {
    return this.bWordShape ? historyitem_type_Shape : historyitem_type_Cnx;
  }

  override getTypeName(): string {
    return 'Connector';
  }

  /** Files have no place for a text in it. */
  override canHoldText(): boolean {
    return false;
  }

  override copy(options?: CCopyObjectProperties): CConnectionShape {
    const copy = makeObject(historyitem_type_Cnx, CConnectionShape);
    this.fillObject(copy, options);
    return copy;
  }

  /** The drawing that it begins at. */
  getStCxnId(): string | null {
    return jointOf(this, 'stCnx')?.id ?? null;
  }
  getEndCxnId(): string | null {
    return jointOf(this, 'endCnx')?.id ?? null;
  }

  /** Lets go of a drawing. */
  resetShape({ Id }: CGraphicObjectBase): void {
    for (const end of connectorEnds) if (jointOf(this, end)?.id === Id) setJoint(this, end, null);
  }

  /** Finds what it joins by the numbers that drawings have in the file. An end that leads nowhere hangs free. */
  assignConnection(drawings: ReadonlyMap<number, CGraphicObjectBase>): void {
    const joints = this.nvSpPr?.nvUniSpPr?.copy();
    if (!joints) return;
    const numbers = connectorEnds.map((end) => joints[`${end}IdFormat`] ?? Number.NaN);
    joints.assignConnectors(numbers.flatMap((number) => drawings.get(number) ?? []));
    for (const [index, end] of connectorEnds.entries()) {
      const number = numbers[index]!;
      if (Number.isNaN(number)) continue;
      const sites = drawings.get(number)?.getTrackGeometry()?.cnxLstInfo.length ?? Infinity;
      const site = joints[`${end}Idx`] ?? 0;
      const isThere = drawings.has(number) && site >= 0 && site < sites;
      joints[`${end}IdFormat`] = undefined;
      if (isThere) continue;
      joints[`${end}Id`] = undefined;
      joints[`${end}Idx`] = undefined;
    }
    this.nvSpPr!.setUniSpPr(joints);
  }

  /** Leads to what it joins, where that stands now. */
  calculateTransform(): void {
    followJoints(this);
  }
}
registerObjectClass(historyitem_type_Cnx, () => new CConnectionShape());
