import { c_oKweDefNameType } from '../../common/base/codes/definedNames.ts';

/** A name as people see it. The scope is the place of a sheet, or null for the whole workbook. */
export class kwe_CDefName {
  constructor(
    readonly Name: string,
    readonly Ref: string,
    readonly LocalSheetId: number | null = null,
    readonly type: number = c_oKweDefNameType.none,
    readonly Hidden = false,
    readonly isLock = false,
    readonly isXLNM = false,
  ) {}
  kwe_getName(): string {
    return this.Name;
  }
  kwe_getRef(): string {
    return this.Ref;
  }
  kwe_getScope(): number | null {
    return this.LocalSheetId;
  }
  kwe_getType(): number {
    return this.type;
  }
}
