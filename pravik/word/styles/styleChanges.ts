/*
 * Defines a history change class for each of the listed fields of a style, by joining a type
 * number, a kind that describes the value and the name of the field. The setters in styleSetters
 * create these changes with the old and the new value and add them to History. The classes for the
 * parts of a table are gathered in one object, from which changePart picks by name.
 */
import * as items from '../../common/base/codes/historyItems.ts';
import { bool, long, nested, text } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { paraPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CTableCellPr } from '../../common/formatting/table/CTableCellPr.ts';
import { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import { CTableRowPr } from '../../common/formatting/table/CTableRowPr.ts';
import { textPr } from '../../common/formatting/text/CTextPr.ts';
import { type PropertyChangeClass, propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CStyle } from './CStyle.ts';
import { tableStylePr } from './CTableStylePr.ts';
import type { ConditionalPart } from './conditionalParts.ts';

/** A change that puts its value into a field of the style as it is, unset and null too. */
function styleChange<Value>(
  type: number,
  kind: FieldKind<Value>,
  name: keyof CStyle,
): PropertyChangeClass<CStyle, Value> {
  // Writes through setField and not through a Set_ method, since those add a change to History
  // themselves, and applying a change must not record another.
  return propertyChange(type, kind, (style: CStyle, value) => style.setField(name, value));
}

/**
 * The field named here must be the one that the setter passes to change along with this class:
 * that call decides what an edit writes, this name what applying the change writes. The types
 * check that the field exists, but not that the kind suits it.
 */
export const CChangesStyleName = styleChange(items.historyitem_Style_Name, text, 'Name');
/**
 * BasedOn, Next and Link hold the ids of other styles, so plain text is enough and the change
 * doesn't carry the other style.
 */
export const CChangesStyleBasedOn = styleChange(items.historyitem_Style_BasedOn, text, 'BasedOn');
export const CChangesStyleNext = styleChange(items.historyitem_Style_Next, text, 'Next');
export const CChangesStyleLink = styleChange(items.historyitem_Style_Link, text, 'Link');
export const CChangesStyleType = styleChange(items.historyitem_Style_Type, long, 'Type');
export const CChangesStyleUiPriority = styleChange(items.historyitem_Style_UiPriority, long, 'uiPriority');
export const CChangesStyleQFormat = styleChange(items.historyitem_Style_QFormat, bool, 'qFormat');
export const CChangesStyleHidden = styleChange(items.historyitem_Style_Hidden, bool, 'hidden');
export const CChangesStyleSemiHidden = styleChange(items.historyitem_Style_SemiHidden, bool, 'semiHidden');
export const CChangesStyleUnhideWhenUsed = styleChange(items.historyitem_Style_UnhideWhenUsed, bool, 'unhideWhenUsed');
export const CChangesStyleTextPr = styleChange(items.historyitem_Style_TextPr, textPr, 'TextPr');
export const CChangesStyleParaPr = styleChange(items.historyitem_Style_ParaPr, paraPr, 'ParaPr');
/**
 * nested gets a function instead of the class, so that CTablePr need not be read at the moment
 * this module loads.
 */
export const CChangesStyleTablePr = styleChange(
  items.historyitem_Style_TablePr,
  nested<CTablePr>(() => CTablePr),
  'TablePr',
);
export const CChangesStyleTableRowPr = styleChange(
  items.historyitem_Style_TableRowPr,
  nested<CTableRowPr>(() => CTableRowPr),
  'TableRowPr',
);
export const CChangesStyleTableCellPr = styleChange(
  items.historyitem_Style_TableCellPr,
  nested<CTableCellPr>(() => CTableCellPr),
  'TableCellPr',
);

/**
 * The parts share one kind of value and differ only in number and field. A further part needs an
 * entry below under its own field name, because changePart looks up partChanges[name] and writes
 * to the field of that same name.
 */
const partChange = (type: number, name: ConditionalPart) => styleChange(type, tableStylePr, name);

/** The changes of the parts of a table that a style formats apart. */
export const partChanges = {
  TableBand1Horz: partChange(items.historyitem_Style_TableBand1Horz, 'TableBand1Horz'),
  TableBand1Vert: partChange(items.historyitem_Style_TableBand1Vert, 'TableBand1Vert'),
  TableBand2Horz: partChange(items.historyitem_Style_TableBand2Horz, 'TableBand2Horz'),
  TableBand2Vert: partChange(items.historyitem_Style_TableBand2Vert, 'TableBand2Vert'),
  TableFirstCol: partChange(items.historyitem_Style_TableFirstCol, 'TableFirstCol'),
  TableFirstRow: partChange(items.historyitem_Style_TableFirstRow, 'TableFirstRow'),
  TableLastCol: partChange(items.historyitem_Style_TableLastCol, 'TableLastCol'),
  TableLastRow: partChange(items.historyitem_Style_TableLastRow, 'TableLastRow'),
  TableTLCell: partChange(items.historyitem_Style_TableTLCell, 'TableTLCell'),
  TableTRCell: partChange(items.historyitem_Style_TableTRCell, 'TableTRCell'),
  TableBLCell: partChange(items.historyitem_Style_TableBLCell, 'TableBLCell'),
  TableBRCell: partChange(items.historyitem_Style_TableBRCell, 'TableBRCell'),
  TableWholeTable: partChange(items.historyitem_Style_TableWholeTable, 'TableWholeTable'),
} as const;
