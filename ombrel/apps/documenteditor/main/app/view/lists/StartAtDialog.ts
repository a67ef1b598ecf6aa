/*
 * Offers the current list number, or 1 where there is none, and keeps what is typed in a local
 * variable until the dialog closes. Only "ok" with a changed number renumbers the list.
 */
import { FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { listTexts as t } from './texts.ts';

const mostStart = 32_767;

/** Asks for the number of the paragraph at the cursor, from which its list counts on. */
export class StartAtDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    const now = api.kwe_getListPlace()?.value ?? 1;
    let start = now;
    super({
      title: t.textStartTitle,
      contentWidth: 260,
      pages: [
        { id: 'id-dlg-list-start', caption: t.textStartTitle, content: fieldRow(t.textStart, 'list-start-value') },
      ],
      handler: (result) => {
        if (result === 'ok' && start !== now) api.kwe_StartNumbering(start);
      },
    });
    // Whole numbers from 0 to 32767 are accepted, so a list may start at zero.
    const options = { minValue: 0, maxValue: mostStart, defaultUnit: '', allowDecimal: false, ariaLabel: t.textStart };
    this.numberField('list-start-value', now, (typed) => (start = typed), options);
  }
}
