/*
 * Shows the columns of the current section and writes back only what the user touched. The fields
 * edit a working record, while two flags note whether the equal layout or the separator was
 * changed. On OK an equal layout is first measured against the page; then the current record is
 * read again, the flagged parts are copied into it and it is handed to the editor.
 */
import { CDocumentColumnsProps } from '#pravik/word/sections/CDocumentColumnsProps.ts';
import type { CDocumentSectionProps } from '#pravik/word/sections/CDocumentSectionProps.ts';
import { warning } from '../../../../../common/main/lib/component/messageBoxes.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { pageTexts as t } from './texts.ts';

const mostColumns = 12;
/** A column keeps as much room, in millimetres. */
const leastRoom = 5;

/**
 * Tells whether each equal column gets at least the least room. A gutter at the top takes no
 * width. With 210 mm of paper and margins of 30 and 15, 165 remain: twelve columns with gaps of 10
 * leave 55, less than the 60 needed, while gaps of 9 leave 66. One column passes without
 * measuring.
 */
function hasRoom(page: CDocumentSectionProps | null, columns: CDocumentColumnsProps): boolean {
  const { W = 0, Left = 0, Right = 0, Gutter = 0, GutterAtTop } = page ?? {};
  const room = W - Left - Right - (GutterAtTop ? 0 : Gutter);
  const count = columns.get_Num();
  return count < 2 || room - (count - 1) * columns.get_Space() >= count * leastRoom;
}

/** The columns of the section with the cursor. Who asks for another number or another gap gets equal ones. */
export class ColumnsDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    const columns = api.kwe_GetColumnsProps() ?? new CDocumentColumnsProps();
    const changed = { isEqual: false, isSep: false };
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
        if (result !== 'ok') return false;
        if (columns.get_EqualWidth() && !hasRoom(api.kwe_GetSectionProps(), columns)) {
          warning({ msg: t.textNoColumnRoom });
          return true;
        }
        // Others may have changed the rest meanwhile.
        const now = api.kwe_GetColumnsProps() ?? columns;
        // Unequal widths survive if only the separator was changed, because the equal layout is
        // copied just under this flag.
        if (changed.isEqual) {
          now.put_EqualWidth(true);
          now.put_Num(columns.get_Num());
          now.put_Space(columns.get_Space());
        }
        if (changed.isSep) now.put_Sep(columns.get_Sep());
        api.kwe_SetColumnsProps(now);
        return false;
      },
    });
    // Unequal columns are counted from their list. The number also serves when the gap is edited
    // first: two columns of 40 and 80 mm then become two equal ones.
    const count = columns.get_EqualWidth() ? columns.get_Num() : columns.get_ColsCount();
    const makeEqual = (number: number, space: number): void => {
      changed.isEqual = true;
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
    this.checkField('line', t.strLineBetween, columns.get_Sep(), (isOn) => {
      changed.isSep = true;
      columns.put_Sep(isOn);
    });
  }
}
