import { bool, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { formatRecord } from '../../format/base/formatRecord.ts';

/** What a sheet does with a drawing: it is locked with the sheet, and printed with it. */
export class CClientData extends formatRecord({ fLocksWithSheet: bool, fPrintsWithSheet: bool }) {}

export const clientData: FieldKind<CClientData> = nested<CClientData>(() => CClientData);
