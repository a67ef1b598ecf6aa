import { InputField } from '../../component/fields/InputField.ts';
import { html, type Markup } from '../../core/markup.ts';
import { type FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { advancedTexts as t } from './texts.ts';

export const alternativeRows = (): Markup => html`${fieldRow(t.textTitle, 'alternative-title')}
  <label class="setting"><span>${t.textDescription}</span><textarea class="alternative-description" rows="5"></textarea></label>
  <p class="hint">${t.textAlternativeHint}</p>`;

export interface AlternativeText {
  Title: string | null;
  Description: string | null;
}

/** What is said in the place of a drawing or a table. */
export class AlternativePage {
  constructor(dialog: FieldsDialog, shown: AlternativeText, change: (values: Partial<AlternativeText>) => void) {
    const value = shown.Title ?? '';
    const title = new InputField({ el: dialog.place('alternative-title'), ariaLabel: t.textTitle, value });
    title._input.addEventListener('input', () => change({ Title: title._input.value }));
    const description = dialog.place('alternative-description') as HTMLTextAreaElement;
    description.value = shown.Description ?? '';
    description.addEventListener('input', () => change({ Description: description.value }));
  }
}
