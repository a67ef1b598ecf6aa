/*
 * Builds the file menu panel whose buttons each ask for the document in one format. The
 * constructor renders the heading, hands the button area to markUnseen and then fills it; show()
 * has buildUnseen deal with the same area before the panel appears. A click converts nothing here:
 * it fires 'saveas:format' with the format code and the choice of sheets, and a listener has to do
 * the rest.
 */
import { c_oKwePrintType } from '#pravik/common/api/downloadOptions.ts';
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { BaseView } from '../../lib/component/BaseView.ts';
import { Button } from '../../lib/component/Button.ts';
import { buildUnseen, markUnseen } from '../../lib/component/unseenParts.ts';
import { element, html } from '../../lib/core/markup.ts';
import { texts } from '../../lib/util/Locale.ts';
import type { EditorSetup } from '../setup.ts';

const t = texts('DE.Views.FileMenuPanels', {
  textDownload: 'Download as',
  textPdf: 'PDF document',
  textSheetPdf: 'PDF of this sheet',
  textAllSheetsPdf: 'PDF of all sheets',
  textOwnFormat: '{0} file',
});

/** The forms in which the person can get the document: "saveas:format" (format, and which sheets). */
export class SaveAsPanel extends BaseView {
  constructor(savedFormat: EditorSetup['savedFormat']) {
    super({ alias: 'FileSaveAs' });
    this.setElement(element(html`<section><h2>${t.textDownload}</h2><div class="file-formats"></div></section>`));
    const place = this.find('.file-formats')!;
    markUnseen(place);
    const offer = (format: number, iconCls: string, caption: string, sheets?: number): void =>
      new Button({
        parentEl: place,
        cls: 'btn-toolbar x-huge icon-top',
        iconCls,
        caption,
        canFocused: true,
      }).on('click', () => this.fireEvent('saveas:format', [format, sheets]));
    // A document kept as PDF gets no button of its own, because the last branch already offers
    // PDF. For 'xlsx' the caption becomes "XLSX file", and two PDF buttons follow; otherwise
    // sheets stays undefined in the event.
    if (savedFormat !== 'pdf')
      offer(FORMAT[savedFormat], 'btn-save', t.textOwnFormat.replace('{0}', savedFormat.toUpperCase()));
    if (savedFormat === 'xlsx') {
      // Who hands out one sheet may not want to show the others.
      offer(FORMAT.pdf, 'btn-print', t.textSheetPdf, c_oKwePrintType.ActiveSheets);
      offer(FORMAT.pdf, 'btn-print', t.textAllSheetsPdf, c_oKwePrintType.EntireWorkbook);
    } else offer(FORMAT.pdf, 'btn-print', t.textPdf);
  }

  override show(): this {
    buildUnseen(this.find('.file-formats')!);
    super.show();
    return this;
  }
}
