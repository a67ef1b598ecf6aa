/*
 * Gives scripts checked properties over one field. Reading asks that field alone, while a set
 * first tests the value, then goes to each widget that the document lists under the field's full
 * name. A refused set throws before any widget is touched.
 */
import { private_GetIntAlign } from '../../common/base/codes/pdf.ts';
import type { CBaseField } from './CBaseField.ts';

const invalid = 'InvalidSetError: Set not possible, invalid value.';
const noWidget = 'InvalidSetError: Set not possible, field is not a widget.';

/** A field as scripts see it. What they set holds for all places of its name. */
export class FieldView {
  constructor(readonly field: CBaseField) {}

  private get widgets(): readonly CBaseField[] {
    const { field } = this;
    if (!field.IsWidget() && !field.IsAllKidsWidgets()) throw new Error(noWidget);
    // Without a document the list is empty, so a set with a valid value ends quietly and changes
    // nothing.
    return field.GetDocument()?.GetAllWidgets(field.GetFullName()) ?? [];
  }

  get alignment(): unknown {
    return this.field.alignment;
  }
  set alignment(value: unknown) {
    const justification = typeof value === 'string' ? private_GetIntAlign(value) : undefined;
    if (justification === undefined) throw new Error(invalid);
    for (const widget of this.widgets) widget.SetAlign(justification);
  }

  get doNotSpellCheck(): unknown {
    return this.field.isNotSpellChecked;
  }
  set doNotSpellCheck(value: unknown) {
    if (typeof value !== 'boolean') throw new Error(invalid);
    for (const widget of this.widgets) widget.SetDoNotSpellCheck(value);
  }
}
