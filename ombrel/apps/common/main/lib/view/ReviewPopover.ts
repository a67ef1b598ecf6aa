import { Comments } from '../collection/Comments.ts';
import { ReviewChanges } from '../collection/ReviewChanges.ts';
import { FocusManager } from '../component/FocusManager.ts';
import { consume, Keys } from '../component/keys.ts';
import { topClearOf } from '../component/placement.ts';
import { Window, type WindowOptions } from '../component/Window.ts';
import { isVisible, resolveElement } from '../core/dom.ts';
import { element, html, type Markup } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import { Scroller } from '../core/Scroller.ts';
import { getBoundingClientRect } from '../util/geometry.ts';
import { tellAfterKey } from '../util/ScreenReaderSpeech.ts';
import { CommentList, type CommentPress } from './comments/CommentList.ts';
import { fitBox, followText } from './comments/growTextBox.ts';
import { MentionList } from './ReviewPopoverMentions.ts';
import { ChangeList } from './review/ChangeList.ts';
import { popoverTexts } from './review/changeItem.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    ReviewPopover: typeof ReviewPopover;
  }
}

type Point = readonly [x: number, y: number];

/** What the popover asks the engine. */
export interface PopoverApi {
  /** The corners of the selection in the area of the document; of a caret its upper end twice, and its lower one. */
  kwe_GetSelectionBounds?(): readonly Point[];
  /** Scrolls so that the selection is seen beside what covers the pages. */
  kwe_revealSelection?(): void;
}

export interface PopoverOptions extends Omit<WindowOptions, 'template'> {
  template?: Markup;
  commentsStore?: Comments;
  reviewStore?: ReviewChanges;
  /** The area of the document. */
  renderTo: HTMLElement | string;
  canRequestUsers?: boolean | undefined;
  canRequestSendNotify?: boolean | undefined;
  mentionShare?: boolean | undefined;
  api: PopoverApi | null;
}

const popoverWidth = 265;
/** Between the window and the text that it must not cover. */
const textGap = 6;
/** So much stays free below the button that sends a text. */
const belowButton = 7;

const contents = html`<div class="box"><div id="id-popover" class="comments-popover"><div id="id-review-popover"></div><div id="id-comments-popover"></div></div></div>`;

/**
 * The small window beside the text with its tracked changes and, below them, its comments. On a phone it is a sheet at the
 * lower edge, and the text is scrolled to where it can be seen. It fires "reviewchange:…" (the engine's change),
 * "comment:press" (what was pressed) and "popover:close".
 */
export class ReviewPopover extends Window {
  private static shared: ReviewPopover | null = null;

  commentsStore: Comments;
  reviewStore: ReviewChanges;
  readonly canRequestUsers: boolean;
  readonly canRequestSendNotify: boolean;
  readonly mentionShare: boolean;
  readonly api: PopoverApi | null;
  readonly commentsView: CommentList;
  readonly reviewChangesView: ChangeList;
  readonly emailMenu: MentionList;
  readonly _state = { commentsVisible: false, reviewVisible: false, arrowCls: 'left' };
  readonly arrow = { margin: 20, width: 10, height: 30 };
  readonly sdkBounds = { width: 0, height: 0, outerWidth: 0, outerHeight: 0, padding: 10, paddingTop: 20 };
  textVal: string | undefined;
  /** What was written of a new comment that nobody sent. */
  private dummyText = '';
  arrowPosX = 0;
  arrowPosY = 0;
  leftX: number | undefined;
  /** Runs when the window hides. */
  handlerHide: (() => void) | null = null;
  scroller!: Scroller;
  private readonly area: HTMLElement;
  /** What the cursor came to, for who doesn't see the popover. */
  private readonly newsEl = element(html`<div class="sr-only" aria-live="polite"></div>`);
  private readonly arrowEl = element(html`<div class="popover-arrow" aria-hidden="true"></div>`);

  constructor({ template, ...options }: PopoverOptions) {
    super({
      closable: false,
      width: popoverWidth,
      height: 120,
      header: false,
      modal: false,
      automove: false,
      enableKeyEvents: false,
      alias: 'Common.Views.ReviewPopover',
      cls: 'review-popover covers-document',
      tpl: template ?? contents,
      ...options,
    });
    this.area = resolveElement(options.renderTo)!;
    this.commentsStore = options.commentsStore ?? new Comments();
    this.reviewStore = options.reviewStore ?? new ReviewChanges();
    this.canRequestUsers = options.canRequestUsers === true;
    this.canRequestSendNotify = options.canRequestSendNotify === true;
    this.mentionShare = options.mentionShare !== false;
    this.api = options.api;
    this.commentsView = new CommentList(this.commentsStore, 'popover');
    this.reviewChangesView = new ChangeList(this.reviewStore);
    this.emailMenu = new MentionList(this);
    this.listenTo(this.commentsView, 'press', (press: CommentPress) => this.fireEvent('comment:press', [press]));
    this.listenTo(this.commentsView, 'item:add', () => this.onItemAdded());
    this.listenTo(this.reviewChangesView, 'press', (event: string, change: object) => this.fireEvent(event, [change]));
  }

  /** There is one for comments and changes alike. */
  static getPopover(options: PopoverOptions): ReviewPopover {
    return (ReviewPopover.shared ??= new ReviewPopover(options));
  }

  override render(): this {
    if (this.$window) return this;
    super.render();
    const frame = this.$window!;
    this.area.append(frame, this.newsEl);
    frame.setAttribute('aria-label', popoverTexts.textPopover);
    frame.append(this.arrowEl);
    this.getChild('#id-review-popover')!.append(this.reviewChangesView.el);
    this.getChild('#id-comments-popover')!.append(this.commentsView.el);
    this.scroller = new Scroller({ el: this.getChild('#id-popover')! });
    frame.addEventListener('keydown', (event) => this.onKey(event));
    // What is pressed here is not meant for the document around it.
    for (const name of ['contextmenu', 'wheel'])
      frame.addEventListener(name, (event) => event.stopPropagation(), { passive: true });
    const close = element(
      html`<button type="button" class="btn-item popover-close" aria-label="${popoverTexts.textClose}">✕</button>`,
    );
    close.addEventListener('click', () => this.fireEvent('popover:close'));
    frame.append(close);
    // What it opens with was there before its window.
    this.onItemAdded();
    return this;
  }

  /** Tab stays among the controls, as in other windows: past the last one nobody would take what is typed. */
  private onKey(event: KeyboardEvent): void {
    if (event.defaultPrevented) return;
    if (event.keyCode !== Keys.ESC) {
      FocusManager.onKeyDown(this, this.$window!, event);
      return;
    }
    consume(event);
    const box = (event.target as Element).closest('.comment-edit');
    const cancel = box?.querySelector<HTMLElement>('[data-action="cancel"]');
    if (cancel) cancel.click();
    else NotificationCenter.trigger('edit:complete', this);
  }

  setCommentsStore(store: Comments): void {
    this.commentsStore = store;
    this.commentsView.setStore(store);
  }
  setReviewStore(store: ReviewChanges): void {
    this.reviewStore = store;
    this.reviewChangesView.setStore(store);
  }

  // Coming and going: comments and changes each for themselves

  get hasCommentsInSight(): boolean {
    return this.isVisible() && this._state.commentsVisible;
  }
  get hasChangesInSight(): boolean {
    return this.isVisible() && this._state.reviewVisible;
  }

  /** Shows the comments. A saved text, or the one that is given, comes back into the box. */
  showComments(animate: boolean, loadText?: boolean, _focus?: boolean, showText?: string): void {
    this.options.animate = animate;
    this.commentsView.showAll();
    const box = this.commentsView.getTextBox();
    if (box && loadText && this.textVal) box.value = this.textVal;
    if (box && showText) box.value = showText;
    this._state.commentsVisible = true;
    this.getChild('#id-comments-popover')?.removeAttribute('hidden');
    this.show();
    if (box) box.dispatchEvent(new Event('input'));
  }

  /** Shows the changes. */
  showReview(): void {
    this._state.reviewVisible = true;
    this.getChild('#id-review-popover')?.removeAttribute('hidden');
    this.show();
  }

  override show(): this {
    if (!this.isVisible()) super.show(0, 0);
    this.calculateSizeOfContent();
    this.setLeftTop(this.arrowPosX, this.arrowPosY, this.leftX);
    this.tellNews();
    return this;
  }

  private tellNews(): void {
    const parts = this.$window!.querySelectorAll('.author b, .change-text, .comment-message');
    const seen = [...parts].filter(isVisible).map((part) => part.textContent.trim());
    const news = seen.join('. ');
    tellAfterKey(() => {
      // The same again would be read at every step of the cursor.
      if (this.isVisible() && news !== this.newsEl.textContent) this.newsEl.textContent = news;
    });
  }

  hideComments(): void {
    this._state.commentsVisible = false;
    this.hideTips();
    this.getChild('#id-comments-popover')?.setAttribute('hidden', '');
    if (this._state.reviewVisible && this.reviewStore.length) this.calculateSizeOfContent();
    else this.hide();
  }
  hideReview(): void {
    this._state.reviewVisible = false;
    this.hideTips();
    this.getChild('#id-review-popover')?.setAttribute('hidden', '');
    if (this._state.commentsVisible && this.commentsStore.length) this.calculateSizeOfContent();
    else this.hide();
  }

  override hide(): void {
    this.hideTips();
    this.emailMenu.hide();
    if (!this.isVisible()) return;
    super.hide();
    this.newsEl.textContent = '';
    this.handlerHide?.();
  }

  /** Draws what it shows anew. */
  update(isForced = false): void {
    if (!isForced && !this.isVisible()) return;
    this.commentsView.showAll();
    this.reviewChangesView.showAll();
    this.calculateSizeOfContent();
  }

  hideTips(): void {
    this.commentsView.hideTips();
    this.reviewChangesView.hideTips();
  }

  isCommentsViewMouseOver(): boolean {
    return this.commentsView.el.matches(':hover');
  }

  // Texts

  getEditText(): string {
    return this.commentsView.getTextBox()?.value ?? '';
  }
  /** Keeps the text that is being written; with the flag an empty one, too. */
  saveText(isAlways = false): void {
    const text = this.getEditText();
    this.textVal = text || isAlways ? text : this.textVal;
  }
  saveDummyText(): void {
    const box = this.commentsView.el.querySelector<HTMLTextAreaElement>('[data-box="dummy"]');
    if (box) this.dummyText = box.value;
  }
  clearDummyText(): void {
    this.dummyText = '';
    const box = this.commentsView.el.querySelector<HTMLTextAreaElement>('[data-box="dummy"]');
    if (box) box.value = '';
  }
  getDummyText(): string {
    return this.dummyText;
  }

  private onItemAdded(): void {
    const box = this.commentsView.getTextBox();
    if (!box || !this.scroller || box.dataset['grows']) return;
    box.dataset['grows'] = 'yes';
    followText(box, () => {
      this.disableTextBoxButton(box);
      const top = this.scroller.getScrollTop();
      const change = fitBox(box);
      if (change) this.calculateSizeOfContent();
      if (change === 'shrunk') {
        this.setLeftTop(this.arrowPosX, this.arrowPosY, this.leftX);
        this.calculateSizeOfContent();
      }
      this.scroller.scrollTop(top);
      this.autoScrollToEditButtons();
    });
    if (this.canRequestUsers) this.emailMenu.watch(box);
  }

  disableTextBoxButton(box: HTMLTextAreaElement): void {
    const button = box.closest('.comment-edit')?.querySelector<HTMLButtonElement>('.primary');
    if (button) button.disabled = box.value.trim() === '';
  }

  autoScrollToEditButtons(): void {
    const button = document.getElementById('id-comments-change-popover');
    if (!button || !this.$window || !isVisible(button)) return;
    const free = getBoundingClientRect(this.$window).bottom - (getBoundingClientRect(button).bottom + belowButton);
    if (free < 0) this.scroller.scrollTop(this.scroller.getScrollTop() - free);
  }

  // Mentions

  onEmailListMenu(text: unknown, left = 0, right = 0): void {
    this.emailMenu.search(text, left, right);
  }
  moveMentions(): void {
    this.emailMenu.move();
  }

  // Places

  /** There is no room beside the text. */
  private get isSheet(): boolean {
    return this.area.closest('.phone') !== null;
  }

  calculateSizeOfContent(): void {
    if (!this.$window) return;
    this.measureArea();
    const { height, padding } = this.sdkBounds;
    const { style } = this.$window;
    style.height = '';
    this.getChild('.body')!.style.height = '';
    style.maxHeight = this.isSheet ? '' : `${Math.max(120, height - 2 * padding)}px`;
    this.scroller.update();
  }

  private measureArea(): void {
    const { clientWidth, clientHeight } = this.area;
    const { padding, paddingTop } = this.sdkBounds;
    const bounds = { width: clientWidth, height: clientHeight, outerWidth: clientWidth, outerHeight: clientHeight };
    Object.assign(this.sdkBounds, bounds, { padding, paddingTop });
  }

  /** Stands beside a place of the document's area, at its right; or left of `leftX`, where only there is room. */
  setLeftTop(x: number, y: number, leftX?: number): void {
    Object.assign(this, { arrowPosX: x, arrowPosY: y, leftX });
    this.measureArea();
    const frame = this.$window;
    if (!frame || !this.isVisible()) return;
    const { isSheet } = this;
    frame.classList.toggle('popover-sheet', isSheet);
    if (isSheet) {
      frame.style.left = frame.style.top = frame.style.width = '';
      this.api?.kwe_revealSelection?.();
      return;
    }
    this.setWidth(popoverWidth);
    const { width, height, padding } = this.sdkBounds;
    const { width: arrowWidth, margin } = this.arrow;
    const [own, high] = this.getSize();
    const most = width - padding - own;
    const right = x + arrowWidth;
    const left = leftX === undefined ? Number.NEGATIVE_INFINITY : leftX - arrowWidth - own;
    const isRight = right <= most || left < padding;
    const top = Math.max(padding, Math.min(y - margin, height - padding - high));
    frame.style.left = `${Math.max(padding, Math.min(isRight ? right : left, most))}px`;
    frame.style.top = `${top}px`;
    this._state.arrowCls = isRight ? 'left' : 'right';
    const covered = this.isOverCursor();
    if (covered) {
      const clear = topClearOf([covered[0][1], covered[1][1]], high, textGap, [padding, height - padding]);
      if (clear !== undefined) frame.style.top = `${clear}px`;
    }
    const isBeside = !covered && (isRight ? right <= most : true);
    this.arrowEl.className = `popover-arrow ${isBeside ? this._state.arrowCls : 'hidden'}`;
    this.arrowEl.style.top = `${Math.max(4, Math.min(y - top, high - this.arrow.height))}px`;
  }

  /** The upper and the lower end of the caret or the selection, where some of it lies under the window. */
  isOverCursor(): [Point, Point] | undefined {
    const [first, , third] = this.api?.kwe_GetSelectionBounds?.() ?? [];
    if (!first || !third || !this.$window) return undefined;
    const panel = document.getElementById('id_panel_left');
    const beside = panel && isVisible(panel) ? panel.offsetWidth : 0;
    const [start, end] = [first, third].map(([x, y]): Point => [x + beside, y]) as [Point, Point];
    const [left, top] = [this.getLeft() - this.arrow.width, this.getTop()];
    const [right, bottom] = [this.getLeft() + this.getWidth(), top + this.getHeight()];
    const isCovered = end[0] > left && start[0] < right && end[1] > top && start[1] < bottom;
    return isCovered ? [start, end] : undefined;
  }

  /** The document's area has another size, and the text another place in it: the engine tells which. */
  override _onResizeWindow(): void {
    requestAnimationFrame(() => {
      this.calculateSizeOfContent();
      this.setLeftTop(this.arrowPosX, this.arrowPosY, this.leftX);
      this.revealField();
      if (this.commentsView.el.contains(document.activeElement)) this.autoScrollToEditButtons();
    });
  }
}

Common.Views.ReviewPopover = ReviewPopover;
