import type { CInlineLevelSdt } from '../../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../../controls/ContentControl.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';

/** A text field with the cursor, and what stood there when the cursor came. */
export interface EnteredField {
  readonly field: CComplexField;
  readonly text: string;
}

/** What the cursor has come into, as that was then: who leaves it has changed it, or has only passed through. */
export class EnteredPlaces {
  /** The text of a form. */
  formText: string | null = null;
  /** Forms that were left before their patterns could be checked, and what stood there before. */
  readonly unchecked = new Map<CInlineLevelSdt, string | null>();
  /** A field of an older form. */
  field: EnteredField | null = null;
  /** A control, and whether it was empty, without a placeholder. */
  control: { readonly control: ContentControl; readonly wasBlank: boolean } | null = null;
}
