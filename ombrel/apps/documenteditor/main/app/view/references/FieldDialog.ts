import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import { FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { referencesTexts as t } from './texts.ts';

/** Asks for the code of a field: that of the one at the cursor, or of a new one. */
export class FieldDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    let code: InputField | null = null;
    super({
      title: t.textFieldTitle,
      contentWidth: 340,
      pages: [{ id: 'id-dlg-field', caption: t.textFieldTitle, content: fieldRow(t.textFieldCode, 'field-code') }],
      handler: (result) => {
        const line = String(code?.getValue() ?? '').trim();
        if (result === 'ok' && line) api.kwe_SetFieldInstruction(` ${line} `);
      },
    });
    code = new InputField({
      el: this.place('field-code'),
      ariaLabel: t.textFieldCode,
      placeHolder: 'DATE \\@ "d MMMM yyyy"',
    });
    code.setValue((api.kwe_GetFieldInstruction() ?? '').trim());
  }
}
