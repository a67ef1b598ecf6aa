/*
 * Draws the changes of a store as a column of articles and reports which button was pressed on
 * which of them. A reset, addition, removal or change in the store leads to a complete redraw,
 * which keeps the items in the order of the store's models. A press travels the other way: from
 * the button to the item around it, and from there out as one "press" event with the action's name
 * and the change's data.
 */
import type { ReviewChanges } from '../../collection/ReviewChanges.ts';
import { BaseView } from '../../component/BaseView.ts';
import { element, html } from '../../core/markup.ts';
import { Tooltip } from '../../core/Tooltip.ts';
import type { ReviewChange } from '../../model/ReviewChange.ts';
import { reviewChangeItem, popoverTexts as t } from './changeItem.ts';

interface ChangeItemView {
  readonly el: HTMLElement;
  readonly model: ReviewChange;
  tipsArray: Tooltip[];
}

/** Buttons, what they tell their listeners, and what their tips say. */
const buttons = [
  ['btn-goto', 'reviewchange:goto', 'textFollowMove'],
  ['btn-accept', 'reviewchange:accept', 'txtAccept'],
  ['btn-reject', 'reviewchange:reject', 'txtReject'],
  ['btn-delete', 'reviewchange:delete', null],
] as const;

/** Tracked changes one below the other. Pressed buttons are events named "reviewchange:…" (the engine's change). */
export class ChangeList extends BaseView {
  /**
   * What the last redraw made, one entry for a model; presses are looked up here, and tips are
   * reached through it.
   */
  items: ChangeItemView[] = [];

  constructor(private store: ReviewChanges) {
    super();
    this.setElement(element(html`<div class="change-list"></div>`));
    this.delegateEvents({
      'click .btn-item': (_event: MouseEvent, target: HTMLElement) => this.press(target),
    });
    // Comes after setElement, because the first drawing already fills this.el.
    this.follow();
  }

  /**
   * The old store is let go before the new one is followed, so its later events no longer redraw
   * the list.
   */
  setStore(store: ReviewChanges): void {
    if (store === this.store) return;
    this.stopListening(this.store);
    this.store = store;
    this.follow();
  }

  private follow(): void {
    this.listenTo(this.store, 'reset add remove change', () => this.showAll());
    this.showAll();
  }

  showAll(): void {
    // The tips belong to the elements that are about to be replaced, and the next assignment drops
    // the only list of them.
    this.hideTips();
    this.items = this.store.models.map((model) => {
      const el = element(
        html`<article class="change-item" role="group" id="${model.get('id')}">${reviewChangeItem(model.attributes)}</article>`,
      );
      // Who comes to its buttons hears whose change it is, and which.
      const said = [...el.querySelectorAll('.author b, .change-text')].map((part) => part.textContent.trim());
      el.setAttribute('aria-label', said.join('. '));
      // An item without a certain button gets no tip for it, and the delete button has none here
      // because its text is null.
      const tipsArray = buttons.flatMap(([cls, , text]) => {
        const target = text && el.querySelector<HTMLElement>(`.${cls}`);
        return target ? [new Tooltip(target, { title: t[text], placement: 'cursor' })] : [];
      });
      return { el, model, tipsArray };
    });
    this.el.replaceChildren(...this.items.map(({ el }) => el));
  }

  private press(target: HTMLElement): void {
    // A press counts only when both the item and a known class are found.
    const item = this.items.find(({ el }) => el.contains(target));
    const found = buttons.find(([cls]) => target.classList.contains(cls));
    if (!item || !found) return;
    const [, event, text] = found;
    const tip = Tooltip.of(target);
    // What it leads to takes the place of the tip.
    if (text && tip) tip.enabled = false;
    tip?.hide();
    this.trigger('press', event, item.model.get('changedata'));
  }

  hideTips(): void {
    for (const { tipsArray } of this.items) for (const tip of tipsArray) tip.hide();
  }
}
