// What the namespace Kwe offers of number formats to the interface.

export { c_oKweNumFormatType } from './constants.ts';
export { g_oLcidIdToNameMap, g_oLcidNameToIdMap } from './cultureTable.ts';
export { kwe_CFormatCellsInfo } from './kwe_CFormatCellsInfo.ts';
