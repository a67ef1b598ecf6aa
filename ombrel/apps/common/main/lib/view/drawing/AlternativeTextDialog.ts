/*
 * Shows the title and description of drawings in two fields and hands back a property object with
 * the changes. The texts shown at the start are kept, and OK compares the fields with them.
 * Closing the window, by whichever button, reports that editing is complete.
 */
import { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import { InputField } from '../../component/fields/InputField.ts';
import { html } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { PlacedWindow } from '../PlacedWindow.ts';
import { drawingTexts as t } from './texts.ts';

/** Asks what screen readers say of drawings. Only what was changed is written. */
export class AlternativeTextDialog extends PlacedWindow {
  constructor(settings: kwe_CImgProperty, onChosen: (changed: kwe_CImgProperty) => void) {
    super({
      title: t.titleAlternative,
      width: 380,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields stacked">
        <label><span>${t.textTitle}</span><span class="alternative-title"></span></label>
        <label><span>${t.textDescription}</span><textarea class="alternative-description" rows="4"></textarea></label>
      </div>`,
      // Uses constants that are declared further down, which works because it runs on a button,
      // after the constructor has set them.
      handler: (result) => {
        if (result !== 'ok') return false;
        const changed = new kwe_CImgProperty();
        // A field that was emptied counts as changed: 'Map' turned into '' is written as ''. An
        // untouched field is not put at all.
        if (title._input.value !== shownTitle) changed.put_Title(title._input.value);
        if (description.value !== shownDescription) changed.put_Description(description.value);
        onChosen(changed);
        return false;
      },
    });
    // A missing text becomes '', so that an untouched field equals it later.
    const shownTitle = settings.get_Title() ?? '';
    const shownDescription = settings.get_Description() ?? '';
    this.render();
    const title = new InputField({
      el: this.getChild('.alternative-title'),
      ariaLabel: t.textTitle,
      value: shownTitle,
    });
    const description = this.getChild('.alternative-description') as HTMLTextAreaElement;
    description.value = shownDescription;
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
    description.focus();
  }
}
