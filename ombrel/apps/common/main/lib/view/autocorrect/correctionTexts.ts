import { texts } from '../../util/Locale.ts';

/** What is corrected while people type, by the names that the engine has for it. */
export const correctionTexts = texts('DE.Views.TextSettings', {
  quotes: 'Quotes of the language in place of straight ones',
  dashes: 'A dash in place of two hyphens',
  doubleSpaces: 'A period in place of two spaces',
  bulletedLists: 'Bulleted lists',
  numberedLists: 'Numbered lists',
  links: 'Links in place of addresses',
  sentences: 'Capitals at the start of sentences',
  cells: 'Capitals at the start of table cells',
  frenchSpaces: 'Narrow spaces in French text',
  newRows: 'Tables take in what is typed right below or beside them',
});
