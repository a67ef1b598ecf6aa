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
  textOwnFormat: '{0} file',
});

/** The forms in which the person can get the document: "saveas:format" (format). */
export class SaveAsPanel extends BaseView {
  constructor(savedFormat: EditorSetup['savedFormat']) {
    super({ alias: 'FileSaveAs' });
    this.setElement(element(html`<section><h2>${t.textDownload}</h2><div class="file-formats"></div></section>`));
    const place = this.find('.file-formats')!;
    markUnseen(place);
    const offer = (format: number, iconCls: string, caption: string): void =>
      new Button({
        parentEl: place,
        cls: 'btn-toolbar x-huge icon-top',
        iconCls,
        caption,
        canFocused: true,
      }).on('click', () => this.fireEvent('saveas:format', [format]));
    if (savedFormat !== 'pdf')
      offer(FORMAT[savedFormat], 'btn-save', t.textOwnFormat.replace('{0}', savedFormat.toUpperCase()));
    offer(FORMAT.pdf, 'btn-print', t.textPdf);
  }

  override show(): this {
    buildUnseen(this.find('.file-formats')!);
    super.show();
    return this;
  }
}
