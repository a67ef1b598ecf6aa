export * from './cellInfo.ts';
export { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';
