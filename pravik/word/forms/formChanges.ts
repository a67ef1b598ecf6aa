/*
 * Gives a control its form settings through a recorded change and keeps the links that hang on
 * them up to date. changeFormPr ties new settings to a role, stops if nothing differs, then adds
 * the change to the history and carries it out with Redo. The callback of that change hands the
 * control from the old field to the new one and tells the document's forms manager.
 */
import { historyitem_SdtPr_FormPr } from '../../common/base/codes/historyItems.ts';
import { History } from '../../common/base/globals.ts';
import { nested } from '../../common/base/records/kinds.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import { CSdtFormPr } from './formRecords.ts';

type Maybe<T> = T | null | undefined;

/** The document knows its forms from here on. */
export function registerForm(form: ContentControl): void {
  if (!form.IsBlockLevel()) form.GetLogicDocument()?.GetFormsManager?.()?.Register(form);
}

export function unregisterForm(form: ContentControl): void {
  form.GetLogicDocument()?.GetFormsManager?.()?.Unregister(form);
}

export const CChangesSdtPrFormPr = propertyChange(
  historyitem_SdtPr_FormPr,
  nested(() => CSdtFormPr),
  (control: ContentControl, value: Maybe<CSdtFormPr>) => {
    // Read before Pr.FormPr is overwritten below. The old field lets go only if it still points to
    // this control, so one that another control has taken over keeps its new owner.
    const old = control.Pr.FormPr?.Field;
    const next = value?.Field;
    if (old && old !== next && old.getLogicField() === control) old.setLogicField(null);
    next?.setLogicField(control);
    control.Pr.FormPr = value ?? undefined;
    if (value) registerForm(control);
    else unregisterForm(control);
  },
);

/** A role by its name becomes one of the document, once it has roles. */
export function tieToRole(control: ContentControl, form: CSdtFormPr): void {
  const roles = control.GetLogicDocument()?.GetVelformDocument?.();
  if (form.RoleName === undefined || !roles) return;
  const user = roles.getRole(form.RoleName)?.getUserMaster();
  if (!user) return;
  form.SetRole(null);
  // A field master with exactly this one user is kept; with two users, or a different one, the
  // form gets a new one.
  const own = control.Pr.FormPr?.GetFieldMaster();
  const isSame = own?.getUserCount() === 1 && own.getFirstUser() === user;
  form.SetFieldMaster(isSame ? own : roles.createFieldMaster(user));
}

export function changeFormPr(control: ContentControl, given: CSdtFormPr | undefined): void {
  const { Pr } = control;
  // Alters the given settings in place, and before the comparison, so that the tied form is what
  // gets compared and recorded.
  if (given) tieToRole(control, given);
  if (given ? given.IsEqual(Pr.FormPr) : !Pr.FormPr) return;
  const change = new CChangesSdtPrFormPr(control, Pr.FormPr, given);
  History.Add(change);
  change.Redo();
  control.OnChangePr();
}
