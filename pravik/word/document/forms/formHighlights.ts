/*
 * Keeps two document-wide settings, the grounds of controls and those of forms, and changes them
 * through the history. Each mark function compares the wanted settings with the current ones,
 * stops if they are equal, and otherwise hands the old and the new record to a change and redraws.
 * The setters in the two changes are what puts a record into the document's Settings.
 */
import {
  historyitem_Document_SdtSettings,
  historyitem_Document_SpecialFormsSettings,
} from '../../../common/base/codes/historyItems.ts';
import { bool, given, nested } from '../../../common/base/records/kinds.ts';
import { wordRecord } from '../../../common/base/records/wordRecord.ts';
import { CDocumentColor, documentColor } from '../../../common/formatting/CDocumentColor.ts';
import { ValueRecord } from '../../../common/formatting/ValueRecord.ts';
import { AddAndExecuteChange } from '../../../common/history/AddAndExecuteChange.ts';
import { propertyChange } from '../../../common/history/changes/CChangesBaseProperty.ts';
import type { CDocument } from '../CDocument.ts';

// The grounds by which people see on the screen where something is to be filled in.

const grey = (): CDocumentColor => new CDocumentColor(220, 220, 220);

export class SdtGlobalSettings extends wordRecord(
  { Color: given(documentColor, grey), ShowHighlight: given(bool, () => false) },
  ValueRecord,
) {}

/** Nobody has chosen a colour: forms have the usual one. An automatic colour stands for none at all. */
export class SpecialFormsGlobalSettings extends wordRecord({ Highlight: documentColor }, ValueRecord) {}

const ChangeOfControls = propertyChange(
  historyitem_Document_SdtSettings,
  nested(() => SdtGlobalSettings),
  ({ Settings }: CDocument, value) => {
    // A change that carries no value brings back the defaults: grey 220, 220, 220 with
    // ShowHighlight false.
    Settings.SdtSettings = value ?? new SdtGlobalSettings();
  },
  { noLayout: true },
);
const ChangeOfForms = propertyChange(
  historyitem_Document_SpecialFormsSettings,
  nested(() => SpecialFormsGlobalSettings),
  ({ Settings }: CDocument, value) => {
    // Settings never hold null here, so markForms can read Highlight without a check.
    Settings.SpecialFormsSettings = value ?? new SpecialFormsGlobalSettings();
  },
  { noLayout: true },
);

export function markControls(document: CDocument, change: (settings: SdtGlobalSettings) => void): void {
  const old = document.Settings.SdtSettings;
  // The callback gets a copy: if it altered the current record itself, the comparison below would
  // find no difference and the history would lose the old value.
  const next = old.Copy();
  change(next);
  if (next.IsEqual(old)) return;
  AddAndExecuteChange(new ChangeOfControls(document, old, next));
  document.Redraw(-1, -1);
}

export function markForms(document: CDocument, color: CDocumentColor): void {
  const old = document.Settings.SpecialFormsSettings;
  // Choosing the same colour again adds nothing to the history.
  if (color.IsEqual(old.Highlight)) return;
  const next = Object.assign(new SpecialFormsGlobalSettings(), { Highlight: color });
  AddAndExecuteChange(new ChangeOfForms(document, old, next));
  document.Redraw(-1, -1);
}
