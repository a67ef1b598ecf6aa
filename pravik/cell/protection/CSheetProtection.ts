/*
 * Keeps how one sheet is protected and answers what people may still do there. A flag has three
 * states: true forbids, false allows, and null falls back to the table of defaults. Changing a
 * default there also changes what nulls already stored mean.
 */
import type { Keeping, KeptItems } from '../../common/base/records/keptItems.ts';
import type { PasswordRecord } from '../../common/protection/passwordHash.ts';

/** What people may still do on a protected sheet. Unset means what the standard says. */
export const permissions = {
  formatCells: false,
  formatColumns: false,
  formatRows: false,
  insertColumns: false,
  insertRows: false,
  insertHyperlinks: false,
  deleteColumns: false,
  deleteRows: false,
  sort: false,
  autoFilter: false,
  pivotTables: false,
  objects: true,
} as const;
export type Permission = keyof typeof permissions;

/** How a sheet is protected. The flags forbid what they name. */
export class CSheetProtection implements PasswordRecord, Keeping {
  algorithmName: number | null = null;
  hashValue: string | null = null;
  saltValue: string | null = null;
  spinCount: number | null = null;
  password: string | null = null;
  sheet: boolean | null = null;
  formatCells: boolean | null = null;
  formatColumns: boolean | null = null;
  formatRows: boolean | null = null;
  insertColumns: boolean | null = null;
  insertRows: boolean | null = null;
  insertHyperlinks: boolean | null = null;
  deleteColumns: boolean | null = null;
  deleteRows: boolean | null = null;
  sort: boolean | null = null;
  autoFilter: boolean | null = null;
  pivotTables: boolean | null = null;
  objects: boolean | null = null;
  kept?: KeptItems | undefined;

  /**
   * Doesn't look at `sheet`, so a caller has to know first that protection is on. With null,
   * `sort` gives false and `objects` true; with true, `objects` gives false.
   */
  allows(what: Permission): boolean {
    const isForbidden = this[what];
    return isForbidden === null ? permissions[what] : !isForbidden;
  }
}
