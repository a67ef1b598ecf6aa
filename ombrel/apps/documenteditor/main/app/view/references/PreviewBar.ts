import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { element, html } from '../../../../../common/main/lib/core/markup.ts';
import { strings } from '../../../../../common/main/lib/util/strings.ts';
import { mailMergeTexts as t } from './mailMergeTexts.ts';

/** Stands below the letter to a recipient while that is shown: the way to the next one, and out. */
export class PreviewBar {
  readonly el = element(
    html`<div class="table-draw-bar header-bar below covers-document" role="toolbar" hidden></div>`,
  );
  private readonly place: Button;
  private readonly close: Button;
  private readonly ways: readonly Button[];
  private index = 0;

  constructor(parent: HTMLElement, onGo: (index: number) => void, onClose: () => void) {
    parent.append(this.el);
    const button = (look: { iconCls?: string; caption?: string; hint?: string }, run: () => void): Button => {
      const made = new Button({ cls: 'btn-toolbar', parentEl: this.el, ...look });
      made.on('click', run);
      return made;
    };
    const back = button({ iconCls: 'toolbar__icon btn-arrow-left', hint: t.tipPrevious }, () => onGo(this.index - 1));
    this.place = button({ caption: ' ' }, () => onGo(this.index));
    const next = button({ iconCls: 'toolbar__icon btn-arrow-right', hint: t.tipNext }, () => onGo(this.index + 1));
    this.ways = [back, this.place, next];
    this.close = button({ caption: t.textClose }, onClose);
  }

  /** An index below 0 ends it. While all letters are being made, nobody chooses the next one. */
  show(index: number, count: number, isMaking = false): void {
    this.index = index;
    this.el.hidden = index < 0;
    for (const button of this.ways) button.setDisabled(isMaking);
    this.close.setCaption(isMaking ? t.textStop : t.textClose);
    this.place.setCaption(strings.format(t.textPlace, index + 1, count));
  }
}
