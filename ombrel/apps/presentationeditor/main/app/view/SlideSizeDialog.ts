/*
 * Asks for a slide size in two length fields and reports only what was changed. Each field writes
 * its new length into a shared object, which the handler passes on when the dialog is confirmed.
 */
import type { SlideSize } from '#pravik/slide/transfer/fitToSize.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FieldsDialog, fieldRow } from '../../../../common/main/lib/view/FieldsDialog.ts';

const t = texts('PE.Views.SlideSizeDialog', {
  textTitle: 'Slide size',
  textWidth: 'Width',
  textHeight: 'Height',
});

/** What files can hold, in millimetres. */
const limits = { minValue: 25.4, maxValue: 1422.4 };

/** Asks for the width and the height of all slides: posters have those of their paper. */
export class SlideSizeDialog extends FieldsDialog {
  /** `onChosen` gets what was changed. */
  constructor({ Width, Height }: SlideSize, onChosen: (size: Partial<SlideSize>) => void) {
    // Starts empty instead of with the current size, so a changed width alone arrives as { Width }
    // without a Height. It is made before super because the handler passed there holds on to it.
    const size: { Width?: number; Height?: number } = {};
    super({
      isOfWhole: true,
      title: t.textTitle,
      contentWidth: 300,
      pages: [
        {
          id: 'id-dlg-slide-size',
          caption: t.textTitle,
          content: html`<div class="setting-columns">
            ${fieldRow(t.textWidth, 'slide-width')}${fieldRow(t.textHeight, 'slide-height')}
          </div>`,
        },
      ],
      handler: (result) => {
        // Confirming without a change calls nothing.
        if (result === 'ok' && Object.keys(size).length) onChosen(size);
      },
    });
    const set = (name: keyof SlideSize) => (length: number) => {
      size[name] = length;
    };
    this.lengthField('slide-width', t.textWidth, Width, set('Width'), limits);
    this.lengthField('slide-height', t.textHeight, Height, set('Height'), limits);
  }
}
