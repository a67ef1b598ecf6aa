/*
 * Lets a person set the background of a slide from the side panel. Changes in the fill section go
 * straight to the editor's api, and the two buttons below it apply the background to all slides or
 * reset it. The way back is showProps, which puts a given background into the same section.
 */
import type { kwe_CShapeFill } from '#pravik/common/format/interface/fills.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { html, type Markup } from '../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FillSection, fillRows } from '../../../../common/main/lib/view/settings/FillSection.ts';
import { PanelBase } from '../../../../common/main/lib/view/settings/PanelBase.ts';
import { paneTexts } from '../../../../common/main/lib/view/settings/texts.ts';

const t = texts('PE.Views.SlideSettings', {
  textToAll: 'Apply to all slides',
  textReset: 'Reset background',
});

/** The settings of a slide: what lies behind its drawings. */
export class SlideSettings extends PanelBase<kwe_slides_api, kwe_CShapeFill> {
  /**
   * Is set only in createDelayedControls, which therefore has to run before showProps.
   */
  #fill!: FillSection;

  constructor() {
    super('SlideSettings', paneTexts.textSlide);
  }

  protected form(): Markup {
    return html`${fillRows()}
      <div class="setting"><span class="to-all"></span></div>
      <div class="setting"><span class="reset"></span></div>`;
  }

  protected createDelayedControls(): void {
    this.#fill = new FillSection(this, { apply: (fill) => this.api?.kwe_setSlideBackground(fill) });
    // Each command is followed by complete, also when there is no api yet and the command does
    // nothing.
    const button = (name: string, caption: string, command: () => void): void => {
      this.button(name, { cls: 'dlg-btn', caption }).on('click', () => {
        command();
        this.complete();
      });
    };
    button('to-all', t.textToAll, () => this.api?.kwe_setBackgroundOfAll());
    // Null in place of a fill stands for the reset.
    button('reset', t.textReset, () => this.api?.kwe_setSlideBackground(null));
  }

  protected showProps(background: kwe_CShapeFill): void {
    this.#fill.show(background);
  }
}
