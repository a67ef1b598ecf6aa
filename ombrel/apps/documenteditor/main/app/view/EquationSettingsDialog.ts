/*
 * Shows the equation settings that the engine gives and hands them back changed. The constructor
 * reads one settings object, lays out named places in the page's markup, and then puts a field
 * into each. The fields write into that same object as they change, and only "ok" passes it to the
 * engine. The markup has to be there before the fields, so the call of super comes first, and the
 * names in both have to agree.
 */
import {
  c_oKweMathInterfaceSettingsAlign as aligns,
  c_oKweMathInterfaceSettingsBrkBin as breaks,
  c_oKweMathInterfaceNaryLimitLocation as limits,
} from '#pravik/word/math/menu/mathInterface.ts';
import type { EquationApi } from '../../../../common/main/app/view/equationCommands.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FieldsDialog, fieldRow } from '../../../../common/main/lib/view/FieldsDialog.ts';

const t = texts('DE.Views.EquationSettingsDialog', {
  txtTitle: 'Equation settings',
  txtAlign: 'Alignment',
  txtGroup: 'Centered as a group',
  txtCenter: 'Center',
  txtLeft: 'Left',
  txtRight: 'Right',
  txtBreak: 'A line breaks',
  txtBefore: 'before an operator',
  txtAfter: 'behind an operator',
  txtIntegrals: 'Limits of integrals',
  txtOperators: 'Limits of other operators',
  txtBeside: 'At the side',
  txtOver: 'Above and below',
  txtLeftMargin: 'Left margin',
  txtRightMargin: 'Right margin',
  txtIndent: 'Indent of further lines',
  txtToTheRight: 'Further lines at the right margin',
  txtSmallFractions: 'Small fractions in fractions',
});

/**
 * Factor between the engine's lengths and those of the fields: a margin of 2.5 is shown as 25, and
 * 25 is stored as 2.5.
 */
const millimetres = 10;

/** How the whole document sets its equations. */
export class EquationSettingsDialog extends FieldsDialog {
  constructor(api: EquationApi) {
    const settings = api.kwe_GetMathSettings();
    super({
      title: t.txtTitle,
      contentWidth: 360,
      pages: [
        {
          id: 'id-dlg-equations',
          caption: t.txtTitle,
          content: html`${fieldRow(t.txtAlign, 'align')}${fieldRow(t.txtBreak, 'break')}
            ${fieldRow(t.txtIntegrals, 'integrals')}${fieldRow(t.txtOperators, 'operators')}
            ${fieldRow(t.txtLeftMargin, 'left')}${fieldRow(t.txtRightMargin, 'right')}
            ${fieldRow(t.txtIndent, 'indent')}<div class="toright"></div><div class="small"></div>`,
        },
      ],
      handler: (result) => {
        // With any other result the engine is not called.
        if (result === 'ok' && settings) api.kwe_SetMathSettings(settings);
      },
    });
    // Without settings the dialog has no fields, and "ok" sends nothing.
    if (!settings) return;
    // Integrals and the other operators offer the same two places but store their choice in
    // separate settings.
    const places = [
      [limits.SubSup, t.txtBeside],
      [limits.UndOvr, t.txtOver],
    ] as const;
    this.choiceField(
      'align',
      t.txtAlign,
      [
        [aligns.Justify, t.txtGroup],
        [aligns.Center, t.txtCenter],
        [aligns.Left, t.txtLeft],
        [aligns.Right, t.txtRight],
      ],
      settings.Justification,
      (align) => {
        settings.Justification = align;
      },
    );
    this.choiceField(
      'break',
      t.txtBreak,
      [
        [breaks.BreakBefore, t.txtBefore],
        [breaks.BreakAfter, t.txtAfter],
      ],
      settings.BrkBin,
      (place) => {
        settings.BrkBin = place;
      },
    );
    this.choiceField('integrals', t.txtIntegrals, places, settings.IntLim, (place) => {
      settings.IntLim = place;
    });
    this.choiceField('operators', t.txtOperators, places, settings.NaryLim, (place) => {
      settings.NaryLim = place;
    });
    const lengths = [
      ['left', t.txtLeftMargin, 'LeftMargin'],
      ['right', t.txtRightMargin, 'RightMargin'],
      ['indent', t.txtIndent, 'WrapIndent'],
    ] as const;
    // A length that is not set is shown as 0; it is written only when its field changes.
    for (const [name, caption, field] of lengths)
      this.lengthField(name, caption, (settings[field] ?? 0) * millimetres, (length) => {
        settings[field] = length / millimetres;
      });
    // A setting that is missing counts as off, here and in the next field.
    this.checkField('toright', t.txtToTheRight, settings.WrapRight ?? false, (isOn) => {
      settings.WrapRight = isOn;
    });
    this.checkField('small', t.txtSmallFractions, settings.SmallFraction ?? false, (isOn) => {
      settings.SmallFraction = isOn;
    });
  }
}
