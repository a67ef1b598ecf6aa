/*
 * Builds a one-page dialog over the frame properties that the engine gives for the cursor. The
 * fields write their new values into that one settings object, and nothing reaches the engine
 * before the dialog ends with ok. Then the whole object goes back, or the frame is removed if the
 * place is None.
 */
import { c_oKweDropCap } from '#pravik/common/base/codes/textFormatting.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { textToolTexts as t } from './texts.ts';

const { None, Drop, Margin } = c_oKweDropCap;
const places: readonly Choice<number>[] = [
  [None, t.textNone],
  [Drop, t.textInText],
  [Margin, t.textInMargin],
];
const mostLines = 10;

/** The drop cap at the cursor: where it stands, how large it is, and its font. */
export class DropCapDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    // Where the engine has no frame properties, an empty object collects just the values that were
    // set.
    const settings = api.kwe_GetFrameProps() ?? {};
    let isChanged = false;
    // All fields report through here, so ok without an edit leaves the engine alone.
    const set = (values: typeof settings): void => {
      Object.assign(settings, values);
      isChanged = true;
    };
    super({
      title: t.textDropCap,
      contentWidth: 320,
      pages: [
        {
          id: 'id-dlg-drop-cap',
          caption: t.textDropCap,
          content: html`${fieldRow(t.textPosition, 'place')}${fieldRow(t.textFont, 'font')}
            ${fieldRow(t.textLines, 'lines')}${fieldRow(t.textFromText, 'distance')}`,
        },
      ],
      handler: (result) => {
        if (result !== 'ok' || !isChanged) return;
        if (settings.DropCap === None) api.kwe_RemoveFrame();
        else api.kwe_SetFrameProps(settings);
      },
    });
    this.choiceField('place', t.textPosition, places, settings.DropCap, (DropCap) => set({ DropCap }));
    // The font in use is offered even where the engine's list lacks it, and the Set keeps it from
    // standing twice: B in use with A and B listed gives B, A.
    const own = settings.FontFamily?.Name;
    const names = new Set([...(own ? [own] : []), ...api.kwe_getFontNames()]);
    const fonts = Array.from(names, (name): Choice<string> => [name, name]);
    this.choiceField('font', t.textFont, fonts, own, (Name) => set({ FontFamily: { Name, Index: -1 } }));
    this.numberField('lines', settings.Lines ?? 1, (Lines) => set({ Lines }), {
      defaultUnit: '',
      allowDecimal: false,
      minValue: 1,
      maxValue: mostLines,
      ariaLabel: t.textLines,
    });
    this.lengthField('distance', t.textFromText, settings.HSpace ?? 0, (HSpace) => set({ HSpace }));
  }
}
