import { html } from '../../../../../common/main/lib/core/markup.ts';
import { FieldsDialog } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { mailMergeTexts as t } from './mailMergeTexts.ts';
import { readRows, writeRows } from './recipientRows.ts';

/** Takes the recipients of a letter as a table, as it comes from a sheet. */
export class RecipientsDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    super({
      isOfWhole: true,
      title: t.textRecipients,
      contentWidth: 440,
      pages: [
        {
          id: 'id-dlg-recipients',
          caption: t.textRecipients,
          content: html`<p>${t.textPaste}</p><textarea class="recipients form-control" spellcheck="false" style="height:180px;resize:vertical" wrap="off" aria-label="${t.textRecipients}"></textarea>`,
        },
      ],
      handler: (result) => {
        if (result === 'ok') api.kwe_SetMailMergeData(readRows(this.rows.value));
      },
    });
    this.rows.value = writeRows(api.kwe_GetMailMergeData());
    // A list that is pasted again takes the place of the former one: behind it, people would get two letters.
    this.rows.select();
  }

  private get rows(): HTMLTextAreaElement {
    return this.place('recipients') as HTMLTextAreaElement;
  }
}
