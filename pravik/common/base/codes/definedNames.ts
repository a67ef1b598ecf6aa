/** What a defined name belongs to besides people. */
export const c_oKweDefNameType = { none: 0, table: 1, slicer: 2 } as const;

/** Why a name can't be given. */
export const c_oKweDefinedNameReason = { OK: 0, WrongName: 1, IsLocked: 2, Existed: 3, NameReserved: 4 } as const;

/** Which names are asked for: those of the active sheet, with those of the workbook, or those of all sheets. */
export const c_oKweGetDefinedNamesList = { Worksheet: 0, WorksheetWorkbook: 1, All: 2 } as const;
