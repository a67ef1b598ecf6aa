import { CDocumentColumnsProps } from '#pravik/word/sections/CDocumentColumnsProps.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { pageTexts as t } from './texts.ts';

const mostColumns = 12;

/** The columns of the section with the cursor. Who asks for another number or another gap gets equal ones. */
export class ColumnsDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    const columns = api.kwe_GetColumnsProps() ?? new CDocumentColumnsProps();
    super({
      title: t.textColumns,
      contentWidth: 300,
      pages: [
        {
          id: 'id-dlg-columns',
          caption: t.textColumns,
          content: html`${fieldRow(t.textCount, 'count')}${fieldRow(t.textSpacing, 'space')}<div class="line"></div>`,
        },
      ],
      handler: (result) => {
        if (result === 'ok') api.kwe_SetColumnsProps(columns);
      },
    });
    const count = columns.get_EqualWidth() ? columns.get_Num() : columns.get_ColsCount();
    const makeEqual = (number: number, space: number): void => {
      columns.put_EqualWidth(true);
      columns.put_Num(number);
      columns.put_Space(space);
    };
    this.numberField('count', count, (number) => makeEqual(number, columns.get_Space()), {
      defaultUnit: '',
      allowDecimal: false,
      minValue: 1,
      maxValue: mostColumns,
      ariaLabel: t.textCount,
    });
    this.lengthField('space', t.textSpacing, columns.get_Space(), (space) =>
      makeEqual(columns.get_EqualWidth() ? columns.get_Num() : count, space),
    );
    this.checkField('line', t.strLineBetween, columns.get_Sep(), (isOn) => columns.put_Sep(isOn));
  }
}
