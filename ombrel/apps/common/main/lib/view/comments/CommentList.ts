import type { Comments } from '../../collection/Comments.ts';
import { BaseView } from '../../component/BaseView.ts';
import { consume, Keys } from '../../component/keys.ts';
import { isVisible } from '../../core/dom.ts';
import { element, html } from '../../core/markup.ts';
import { Scroller } from '../../core/Scroller.ts';
import { Tooltip } from '../../core/Tooltip.ts';
import type { Comment } from '../../model/Comment.ts';
import { type CommentPlace, commentItem, nameOf } from './commentItem.ts';
import { commentTexts as t } from './texts.ts';

export type CommentAction = 'edit' | 'remove' | 'resolve' | 'reply' | 'submit' | 'cancel';

/** What a person has pressed: in a comment, or in one of its answers; and what stood in the box for text. */
export interface CommentPress {
  readonly action: CommentAction;
  readonly comment: Comment;
  readonly replyId: string | null;
  /** What the box was for: "comment", "answer", "reply …" or "dummy". */
  readonly box: string;
  readonly text: string;
}

/** What was begun in the panel stays there while that is closed. */
const isOpen = (box: HTMLTextAreaElement): boolean =>
  box.closest('.comments-panel') ? !box.closest('.new-comment-ct[hidden]') : isVisible(box);

/** Whether somebody is writing there what nobody has yet. */
export const hasUnsentText = (box: HTMLTextAreaElement): boolean =>
  isOpen(box) && box.value.trim() !== box.defaultValue.trim();

export interface CommentItemView {
  el: HTMLElement;
  readonly model: Comment;
  tipsArray: Tooltip[];
}

/** The texts that tell what a button does while the pointer rests on it. */
const tips = [
  ['.btn-resolve:not(.comment-resolved)', 'textResolve'],
  ['.comment-resolved', 'textOpenAgain'],
  ['.i-comment-resolved', 'textResolved'],
  ['.btn-edit-common', 'textEdit'],
  ['.btn-delete', 'textDelete'],
] as const;

/**
 * Comments one below the other: "press" (CommentPress), "pick" (comment) when one is chosen, and "item:add" (list, item,
 * comment) whenever one is drawn. A text that is being written outlives the drawing.
 */
export class CommentList extends BaseView {
  items: CommentItemView[] = [];
  readonly scroller: Scroller;
  canComment = true;
  private active: Comment | null = null;

  constructor(
    public store: Comments,
    private readonly place: CommentPlace,
    private readonly emptyText = '',
  ) {
    super();
    this.setElement(element(html`<div class="comment-list"></div>`));
    this.scroller = new Scroller({ el: this.el, useKeyboard: true, minScrollbarLength: 40 });
    this.follow();
    this.delegateEvents({
      'click [data-action]': (event: MouseEvent, target: HTMLElement) => this.press(event, target),
      'click .comment-item': (event: MouseEvent, target: HTMLElement) => this.pick(event, target),
      keydown: (event: KeyboardEvent) => this.onKey(event),
    });
  }

  setStore(store: Comments): void {
    if (store === this.store) return;
    this.stopListening(this.store);
    this.store = store;
    this.follow();
    this.showAll();
  }

  private follow(): void {
    this.listenTo(this.store, 'change', (comment: Comment) => this.redraw(comment));
  }

  /** A filter of the panel hides nothing beside the text. */
  private get seen(): Comment[] {
    const isFiltered = this.place === 'panel';
    return this.store.models.filter((comment) => !comment.get('hide') && !(isFiltered && comment.get('filtered')));
  }

  /** Draws all comments anew, in the order of the store. */
  showAll(): void {
    const drafts = this.drafts();
    for (const { tipsArray } of this.items) for (const tip of tipsArray) tip.destroy();
    const { seen } = this;
    this.items = seen.map((comment) => ({ el: this.draw(comment), model: comment, tipsArray: [] }));
    const isFiltered = this.store.length > 0;
    const empty =
      this.emptyText && element(html`<p class="comments-empty">${isFiltered ? t.textEmptyFilter : this.emptyText}</p>`);
    this.el.replaceChildren(...(this.items.length || !empty ? this.items.map(({ el }) => el) : [empty]));
    for (const item of this.items) this.prepare(item);
    this.restore(drafts);
  }

  private redraw(comment: Comment): void {
    const item = this.items.find(({ model }) => model === comment);
    if (!item) return;
    const drafts = this.drafts(item.el);
    const el = this.draw(comment);
    item.el.replaceWith(el);
    item.el = el;
    this.prepare(item);
    this.restore(drafts);
  }

  private draw(comment: Comment): HTMLElement {
    const { uid, resolved, last } = comment.attributes;
    const classes = `comment-item ${resolved ? 'resolved' : ''} ${last ? 'last' : ''} ${comment === this.active ? 'active' : ''}`;
    return element(
      html`<article class="${classes}" role="group" aria-label="${nameOf(comment)}" data-uid="${uid}">${commentItem(comment, this.place, this.canComment)}</article>`,
    );
  }

  private prepare(item: CommentItemView): void {
    for (const tip of item.tipsArray) tip.destroy();
    item.tipsArray = tips.flatMap(([selector, text]) =>
      [...item.el.querySelectorAll<HTMLElement>(selector)].map(
        (target) => new Tooltip(target, { title: t[text], placement: 'cursor' }),
      ),
    );
    // Who hears nothing but a button knows by this what it belongs to.
    for (const button of item.el.querySelectorAll('button')) {
      const said = button.closest('.comment-reply') ?? item.el;
      const parts = ['.author b', '.comment-quote', '.comment-message'];
      const texts = parts.map((selector) => said.querySelector(selector)?.textContent).filter(Boolean);
      button.setAttribute('aria-description', texts.join(': '));
    }
    this.trigger('item:add', this, item, item.model);
  }

  hideTips(): void {
    for (const { tipsArray } of this.items) for (const tip of tipsArray) tip.hide();
  }

  // Texts that are being written

  private drafts(root: HTMLElement = this.el): Map<string, HTMLTextAreaElement> {
    this.focused = document.activeElement;
    return new Map(this.boxes(root).map((box) => [this.keyOf(box), box]));
  }
  private boxes(root: HTMLElement = this.el): HTMLTextAreaElement[] {
    return [...root.querySelectorAll<HTMLTextAreaElement>('textarea')];
  }
  private keyOf(box: HTMLTextAreaElement): string {
    return `${box.closest<HTMLElement>('.comment-item')?.dataset['uid']} ${box.dataset['box']}`;
  }

  private restore(drafts: Map<string, HTMLTextAreaElement>): void {
    for (const box of this.boxes()) {
      const before = drafts.get(this.keyOf(box));
      if (!before || before === box) continue;
      const { value, defaultValue, selectionStart, selectionEnd } = before;
      // What has only been opened would undo what others have changed there.
      if (value !== defaultValue) box.value = value;
      box.setSelectionRange(selectionStart, selectionEnd);
      if (before === this.focused) box.focus({ preventScroll: true });
      box.dispatchEvent(new Event('input'));
    }
    const { focused } = this;
    if (focused instanceof HTMLButtonElement && !focused.isConnected)
      this.buttonLike(focused)?.focus({ preventScroll: true });
  }

  /** The same button of the same comment, or what is left near it. */
  private buttonLike(former: HTMLButtonElement): HTMLElement | null {
    const uid = former.closest<HTMLElement>('.comment-item')?.dataset['uid'];
    const reply = former.closest<HTMLElement>('.comment-reply')?.dataset['reply'];
    const item = this.items.find(({ el }) => el.dataset['uid'] === uid)?.el ?? this.el;
    const place = (reply && item.querySelector(`[data-reply="${CSS.escape(reply)}"]`)) || item;
    const action = `[data-action="${former.dataset['action']}"]`;
    return place.querySelector<HTMLElement>(action) ?? item.querySelector<HTMLElement>('button');
  }

  /** What had the focus before items were drawn anew: out of the page it has none. */
  private focused: Element | null = null;

  /** Where a comment is being changed or answered. */
  private boxAbout(comment: Comment): HTMLTextAreaElement | undefined {
    return this.boxes().find((box) => this.commentOf(box) === comment);
  }
  getTextAbout(comment: Comment): string {
    return this.boxAbout(comment)?.value ?? '';
  }
  setTextAbout(comment: Comment, text: string): void {
    const box = this.boxAbout(comment);
    if (!box) return;
    box.value = text;
    box.dispatchEvent(new Event('input'));
  }
  /** The box in which somebody writes. */
  getTextBox(): HTMLTextAreaElement | null {
    return this.boxes()[0] ?? null;
  }
  focusBoxOf(comment: Comment): void {
    this.focusTextBox(this.boxAbout(comment));
  }
  focusTextBox(box = this.getTextBox()): void {
    if (!box) return;
    box.focus({ preventScroll: true });
    box.setSelectionRange(box.value.length, box.value.length);
    box.scrollIntoView({ block: 'nearest' });
  }

  /** Goes to what somebody is writing about a comment. False where nothing waits to be sent. */
  focusUnsent(comment: Comment): boolean {
    const box = this.boxes().find((one) => this.commentOf(one) === comment && hasUnsentText(one));
    if (box) this.focusTextBox(box);
    return box !== undefined;
  }

  // What people do

  private commentOf(target: Element): Comment | undefined {
    const el = target.closest('.comment-item');
    return this.items.find((item) => item.el === el)?.model;
  }

  private press(event: MouseEvent, target: HTMLElement): void {
    event.stopPropagation();
    const press = this.pressOf(target);
    if (press) this.trigger('press', press);
  }
  /** What a button, or a box for text, is for. */
  private pressOf(target: HTMLElement): CommentPress | null {
    const comment = this.commentOf(target);
    const box = target.closest('.comment-edit')?.querySelector('textarea');
    return comment
      ? {
          action: (target.dataset['action'] ?? 'submit') as CommentAction,
          comment,
          replyId: target.closest<HTMLElement>('.comment-reply')?.dataset['reply'] ?? null,
          box: box?.dataset['box'] ?? '',
          text: box?.value.trim() ?? '',
        }
      : null;
  }
  /** Texts that somebody is writing, as they would be sent. */
  get unsent(): CommentPress[] {
    return this.boxes()
      .filter(hasUnsentText)
      .flatMap((box) => this.pressOf(box) ?? []);
  }

  /** What somebody has begun to write about, and nobody has yet. */
  get begun(): Comment[] {
    return this.unsent.map(({ comment }) => comment);
  }

  private pick({ target }: MouseEvent, item: HTMLElement): void {
    const isControl = target instanceof Element && target.closest('button, textarea, a');
    const comment = this.commentOf(item);
    if (!comment || isControl || document.getSelection()?.toString()) return;
    this.setActive(comment);
    this.trigger('pick', comment);
  }

  private onKey(event: KeyboardEvent): void {
    const { target: box, keyCode } = event;
    if (!(box instanceof HTMLTextAreaElement) || event.isComposing) return;
    const press = (action: CommentAction): void =>
      box.closest('.comment-edit')?.querySelector<HTMLElement>(`[data-action="${action}"]`)?.click();
    const isSubmit = keyCode === Keys.RETURN && (event.ctrlKey || event.metaKey) && !event.altKey;
    if (isSubmit) press('submit');
    else if (keyCode === Keys.ESC) press('cancel');
    else if (keyCode === Keys.TAB && this.place === 'panel' && !event.shiftKey)
      box.setRangeText('\t', box.selectionStart, box.selectionEnd, 'end');
    else return;
    consume(event);
  }

  /** Marks a comment as the one that is looked at. */
  setActive(comment: Comment | null): void {
    this.active = comment;
    for (const { el, model } of this.items) el.classList.toggle('active', model === comment);
  }
  clearActive(): void {
    this.setActive(null);
  }
  scrollToComment(comment: Comment): void {
    this.items.find(({ model }) => model === comment)?.el.scrollIntoView({ block: 'nearest' });
  }
}
