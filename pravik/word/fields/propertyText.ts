/*
 * Turns a document property into the text that a field shows. The name is looked up among the
 * built-in properties first and then among the document's custom ones, and the type of the value
 * decides how it is written. Dates, booleans and some numbers are handled here, and the rest goes
 * through the formatting shared with merge fields.
 */
import { getShortDateFormat } from '../../common/numbers/culture.ts';
import { g_aCultureInfos } from '../../common/numbers/cultureTable.ts';
import type { VariantValue } from '../../common/properties/CVariant.ts';
import type { DocumentInformation } from '../../common/properties/DocumentInformation.ts';
import { dateText, englishUS, localTime } from './dateText.ts';
import type { CFieldInstructionDOCPROPERTY } from './instructions/plainInstructions.ts';
import { valueAsAsked } from './mergeText.ts';

/**
 * Functions and not values, so that each lookup reads the information it is given.
 */
type Property = (information: DocumentInformation) => VariantValue | null | undefined;

/** What every document can say about itself, by the names that fields have for it, in small letters. */
const known: Readonly<Record<string, Property>> = {
  author: ({ Core }) => Core.creator,
  category: ({ Core }) => Core.category,
  comments: ({ Core }) => Core.description,
  company: ({ App }) => App.Company,
  createtime: ({ Core }) => Core.created,
  hyperlinkbase: ({ App }) => App.HyperlinkBase,
  keywords: ({ Core }) => Core.keywords,
  lastprinted: ({ Core }) => Core.lastPrinted,
  lastsavedby: ({ Core }) => Core.lastModifiedBy,
  lastsavedtime: ({ Core }) => Core.modified,
  manager: ({ App }) => App.Manager,
  revisionnumber: ({ Core }) => Core.revision,
  subject: ({ Core }) => Core.subject,
  title: ({ Core }) => Core.title,
};

/** What a field says of a document's property; empty where the document has none of that name. */
export function propertyText(
  information: DocumentInformation,
  instruction: CFieldInstructionDOCPROPERTY,
  decimal: string,
  language: number | null | undefined,
): string {
  const name = instruction.property.toLowerCase();
  const own = information.CustomProperties.properties.find((one) => one.name?.toLowerCase() === name);
  // Names are matched against own keys only, since "constructor" would otherwise find an inherited
  // function. An empty built-in value gives way to a custom property of the same name.
  const value = (Object.hasOwn(known, name) && known[name]!(information)) || own?.kwe_getValue();
  // Only missing values end here: a custom 0 or false still goes on to be written.
  if (value === null || value === undefined) return '';
  if (value instanceof Date) {
    const culture = g_aCultureInfos[language ?? englishUS] ?? g_aCultureInfos[englishUS]!;
    // In field formats a small m means minutes, so the months of the culture's pattern need
    // capitals.
    const usual = getShortDateFormat(culture).replaceAll('m', 'M');
    return instruction.inLetters(dateText(instruction.GetFormat() ?? usual, localTime(value), language));
  }
  if (typeof value === 'boolean') return value ? 'Y' : 'N';
  if (typeof value === 'number' && instruction.hasOwnNumbers()) return instruction.writeNumber(value);
  // As text, the value can still be read as a date or number if the field has a picture for it.
  return valueAsAsked(String(value), instruction, decimal, language);
}
