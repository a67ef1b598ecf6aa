/*
 * Asks for the code of a field as a line of text and hands it to the editor. The line starts with
 * the code of the field at the cursor, if there is one, and a choice of usual fields can replace
 * it. A code that the editor turns down brings up a message.
 */
import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import { info } from '../../../../../common/main/lib/component/messageBoxes.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { referencesTexts as t } from './texts.ts';

/** Fields that people need most, by their codes. */
const usualFields = (): readonly Choice<string>[] => [
  ['PAGE', t.textFieldPage],
  ['NUMPAGES', t.textFieldPages],
  ['SEQ Figure \\* ARABIC', t.textFieldFigure],
  ['SEQ Table \\* ARABIC', t.textFieldTable],
  ['SEQ Equation \\* ARABIC', t.textFieldEquation],
  ['STYLEREF 1', t.textFieldHeading],
  ['DATE \\@ "d MMMM yyyy"', t.textFieldDate],
];

/** Asks for the code of a field: that of the one at the cursor, or of a new one. */
export class FieldDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    // Declared before super because the handler needs it, but made only afterwards, since place
    // needs this.
    let code: InputField | null = null;
    super({
      title: t.textFieldTitle,
      contentWidth: 340,
      pages: [
        {
          id: 'id-dlg-field',
          caption: t.textFieldTitle,
          content: html`${fieldRow(t.textFieldCode, 'field-code')}${fieldRow(t.textFieldUsual, 'field-usual')}`,
        },
      ],
      handler: (result) => {
        const line = String(code?.getValue() ?? '').trim();
        // The code is set with one space on either side, so '  PAGE' becomes ' PAGE '. An empty
        // line is passed over without a message.
        if (result === 'ok' && line && !api.kwe_SetFieldInstruction(` ${line} `)) info({ msg: t.textFieldUnknown });
      },
    });
    code = new InputField({
      el: this.place('field-code'),
      ariaLabel: t.textFieldCode,
      placeHolder: 'DATE \\@ "d MMMM yyyy"',
    });
    const now = (api.kwe_GetFieldInstruction() ?? '').trim();
    code.setValue(now);
    // A usual field replaces the whole line, including what was typed.
    this.choiceField('field-usual', t.textFieldUsual, usualFields(), now, (chosen) => code?.setValue(chosen));
  }
}
