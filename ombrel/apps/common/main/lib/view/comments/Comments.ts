/*
 * Shows the document's comments with a header of tools and a box for a comment on the whole
 * document. What people do is passed on as events, and listeners are to change the comments and
 * call back with `update`, `setGroups`, `setOrder` or `endNewComment`. `render` has to come first,
 * since it makes the elements and buttons that the other methods look up. `setupLayout` comes
 * next, since opening or closing the box needs `layout`. From then on the height is shared between
 * the list and the box, and typing, dragging and window resizing each move the border between
 * them.
 */
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import type { Comments as CommentCollection } from '../../collection/Comments.ts';
import { BaseView } from '../../component/BaseView.ts';
import { VBoxLayout } from '../../component/BoxLayout.ts';
import { Button } from '../../component/Button.ts';
import { addIcons } from '../../component/icons/sprite.ts';
import { Menu } from '../../component/menus/Menu.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import { isVisible } from '../../core/dom.ts';
import { element, html } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Common } from '../../core/namespaces.ts';
import type { ViewOptions } from '../../core/View.ts';
import type { Comment } from '../../model/Comment.ts';
import { getBoundingClientRect } from '../../util/geometry.ts';
import { CommentList, type CommentPress, hasUnsentText } from './CommentList.ts';
import { maxCommLength } from './commentItem.ts';
import { followText, spareOf } from './growTextBox.ts';
import { notifyMentioned } from './mentions.ts';
import { commentTexts as t } from './texts.ts';

/**
 * Lets the assignment at the end of the module pass the type check, and gives the view its type
 * wherever `Common.Views` is used.
 */
declare module '../../core/namespaces.ts' {
  interface CommonViews {
    Comments: typeof Comments;
  }
}

/**
 * `canComments` governs the add button and the list, and taking it away closes the box.
 * `canCommentDocument` governs just one entry of the add menu.
 */
export interface CommentsMode {
  canComments: boolean;
  canCommentDocument: boolean;
  compatibleFeatures: boolean;
}

interface CommentsOptions extends ViewOptions {
  store: CommentCollection;
}

/** Both buttons below the box stand in so many pixels. */
const buttonsHeight = 48;
/**
 * The text counts as at least this high when room is worked out. With the buttons that makes 96
 * pixels, still less than the 120 or 150 reserved, so short texts leave the border where it is.
 */
const leastTextHeight = 48;
/**
 * The box is pressed down to this height before its text is measured.
 */
const oneLine = 44;

/**
 * The first of each pair is the key sent with "comment:sort" and looked for by `setOrder`. The
 * second names a caption in the texts, and `as const` keeps it narrow enough to index them.
 */
const orders = [
  ['date-desc', 'mniDateDesc'],
  ['date-asc', 'mniDateAsc'],
  ['author-asc', 'mniAuthorAsc'],
  ['author-desc', 'mniAuthorDesc'],
  ['position-asc', 'mniPositionAsc'],
  ['position-desc', 'mniPositionDesc'],
] as const;
const filters = [
  ['all', 'mniShowAll'],
  ['open', 'mniShowOpen'],
  ['resolved', 'mniShowResolved'],
] as const;

/**
 * The panel of the document's comments. "comment:press" (what was pressed), "comment:pick" (comment), "comment:add"
 * (text, whether it concerns the document), "comment:new", "comment:sort" (key), "comment:filter" (state),
 * "comment:group" (group of authors) and "comment:close" tell what people do there.
 */
export class Comments extends BaseView<CommentsOptions> {
  readonly store: CommentCollection;
  hasFilters = false;
  readonly showCommentToDocAtBottom = false;
  /**
   * What is kept free under the list while the box is closed. At 0 the list may take the full
   * height.
   */
  readonly addCommentHeight = 0;
  /** A finger wants larger buttons. */
  readonly newCommentHeight = matchMedia('(pointer: coarse)').matches ? 150 : 120;
  readonly commentsView: CommentList;
  layout!: VBoxLayout;
  txtComment!: HTMLTextAreaElement;
  /**
   * Stays null until `autoHeightTextBox` has found the box.
   */
  textBox: HTMLTextAreaElement | null = null;
  /**
   * True once somebody has dragged the border: typing then no longer moves it. Emptying the box or
   * opening it again lifts the lock.
   */
  textBoxAutoSizeLocked: boolean | undefined;
  buttonSort!: Button;
  buttonAdd!: Button;
  mode: CommentsMode = { canComments: true, canCommentDocument: true, compatibleFeatures: false };
  /** The list is to be drawn, or filtered, once it is seen. */
  needRender = false;
  needUpdateFilter: readonly string[] | null = null;

  /**
   * The list exists before the frame does, so its events are passed on from the start. `render`
   * then puts its element into place.
   */
  constructor(options: CommentsOptions) {
    super({ alias: 'Common.Views.Comments', ...options });
    this.store = options.store;
    this.setElement(element(html`<div class="comments-panel"></div>`));
    this.commentsView = new CommentList(this.store, 'panel', t.textEmpty);
    this.listenTo(this.commentsView, 'press', (press: CommentPress) => this.fireEvent('comment:press', [press]));
    this.listenTo(this.commentsView, 'pick', (comment: Comment) => this.fireEvent('comment:pick', [comment]));
  }

  /** Makes the frame of the panel. The list itself is drawn by `update`. */
  render(): this {
    addIcons({ 'btn-sort-comments': { line: 'M3 5h9M3 10h7M3 15h5', accent: 'M15.5 4.5v11M13 13l2.5 2.5L18 13' } });
    // The three `layout-item` blocks must keep this order, because `setupLayout` takes them by
    // position: messages, link, box. The header carries no such class and is left out of the
    // sharing of height. The box starts hidden.
    this.setContent(html`<div id="comments-box" class="layout-ct vbox">
      <div class="messages-ct stretch layout-item"></div>
      <div class="add-link-ct layout-item"><label id="add-comment-doc" class="btn-link" data-hint="1" data-hint-direction="bottom" data-hint-offset="medium">${t.textAddCommentToDoc}</label></div>
      <div class="new-comment-ct layout-item" hidden>
        <textarea id="comment-msg-new" class="comment-textarea" maxlength="${maxCommLength}" placeholder="${t.textEnterCommentHint}" aria-label="${t.textEnterCommentHint}" data-hint="1" data-hint-direction="left-top"></textarea>
        <div class="comment-buttons">
          <button type="button" class="btn dlg-btn primary add" data-hint="1" data-hint-direction="bottom" data-hint-offset="big">${t.textAddComment}</button>
          <button type="button" class="btn dlg-btn cancel" data-hint="1" data-hint-direction="bottom" data-hint-offset="big">${t.textCancel}</button>
        </div>
      </div>
      <div id="comments-header" class="panel-header"><h2>${t.textComments}</h2><span class="comments-tools">
        <span id="comments-btn-add"></span><span id="comments-btn-sort"></span><span id="comments-btn-close"></span>
      </span></div>
    </div>`);
    this.find('.messages-ct')!.append(this.commentsView.el);
    this.txtComment = this.find<HTMLTextAreaElement>('#comment-msg-new')!;
    this.makeHeader();
    // Adding sends the trimmed text, with `true` for a comment on the document. The box is not
    // emptied here: that waits for `endNewComment`, so a text that was not accepted is still
    // there.
    this.delegateEvents({
      'click .new-comment-ct .add': () => this.fireEvent('comment:add', [this.txtComment.value.trim(), true]),
      'click .new-comment-ct .cancel': () => this.endNewComment(),
      'click #add-comment-doc': () => this.showEditContainer(true),
      'keydown #comment-msg-new': (event: KeyboardEvent) => {
        // Enter alone makes a new line. With Ctrl, or the Meta key of a Mac keyboard, it sends.
        if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
        event.preventDefault();
        this.fireEvent('comment:add', [this.txtComment.value.trim(), true]);
      },
    });
    return this;
  }

  /**
   * Fills the three empty spans of the header, so the frame must be in place already.
   */
  private makeHeader(): void {
    const options = { cls: 'btn-toolbar no-caret', canFocused: true } as const;
    this.buttonAdd = new Button({
      ...options,
      parentEl: this.find('#comments-btn-add'),
      iconCls: 'btn-add-comment',
      hint: t.textAddComment,
      menu: new Menu({
        menuAlign: 'tr-br',
        items: [
          { caption: t.textAddComment, value: 'text' },
          { caption: t.textAddCommentToDoc, value: 'document' },
        ],
      }),
    });
    (this.buttonAdd.menu as Menu).on('item:click', (_menu: Menu, { value }: MenuItem) => {
      // A comment on the document is written in the panel's own box. For one on the text the panel
      // just reports the wish, without arguments.
      if (value === 'document') this.showEditContainer(true);
      else this.fireEvent('comment:new');
    });
    this.buttonSort = new Button({
      ...options,
      parentEl: this.find('#comments-btn-sort'),
      iconCls: 'btn-sort-comments',
      hint: t.textSort,
      menu: this.sortMenu(),
    });
    new Button({
      ...options,
      parentEl: this.find('#comments-btn-close'),
      iconCls: 'btn-close',
      hint: t.textClose,
    }).on('click', () => this.fireEvent('comment:close'));
  }

  /** Orders, then the groups of authors, which stand there only where there are some, then what is shown. */
  private sortMenu(): Menu {
    // Positions matter here, as other code counts from the end: -1 is the filter, -2 a separator,
    // -3 the groups, -4 the separator before them. An entry added after the orders shifts these,
    // and `groupItem`, `setGroups` and `states` must follow.
    const menu = new Menu({
      menuAlign: 'tr-br',
      items: [
        ...orders.map(([value, caption]) => ({
          caption: t[caption],
          value,
          checkable: true,
          toggleGroup: 'sortcomments',
        })),
        { caption: '--', visible: false },
        { caption: t.textGroups, visible: false, menu: new Menu({ menuAlign: 'tl-tr', items: [] }) },
        { caption: '--' },
        {
          caption: t.mniShowAll,
          menu: new Menu({
            menuAlign: 'tl-tr',
            items: filters.map(([value, caption]) => ({
              caption: t[caption],
              value,
              checkable: true,
              checked: value === 'all',
              toggleGroup: 'showcomments',
            })),
          }),
        },
      ],
    });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      // Entries without a value, such as those that open a further menu, are no orders and send
      // nothing.
      if (value) this.fireEvent('comment:sort', [value]);
    });
    const states = menu.items.at(-1)!;
    (states.menu as Menu).on('item:click', (_menu: Menu, { value, caption }: MenuItem) => {
      // The entry takes over the caption of the chosen state, so the filter in force can be read
      // without opening its menu.
      states.setCaption(String(caption));
      this.fireEvent('comment:filter', [value]);
    });
    // The menu is handed over because `buttonSort` is not assigned yet: this method runs while the
    // arguments of that button are being put together.
    (this.groupItem(menu).menu as Menu).on('item:click', (_menu: Menu, { value }: MenuItem) =>
      this.fireEvent('comment:group', [value]),
    );
    return menu;
  }

  private groupItem(menu: Menu = this.buttonSort.menu as Menu): MenuItem {
    return menu.items.at(-3)!;
  }

  /** Offers to see the comments of one group of authors alone. */
  setGroups(groups: readonly string[], chosen: string | number): void {
    // May be called again whenever the groups change, as the old choices are cleared first. The
    // value -1 stands for all authors. With the groups `['Sales']` and `'Sales'` chosen, the list
    // holds "all" and "Sales", the second one checked. With no groups the entry and its separator
    // are hidden.
    const menu = this.buttonSort.menu as Menu;
    for (const item of menu.items.slice(-4, -2)) item.setVisible(groups.length > 0);
    const list = this.groupItem().menu as Menu;
    list.removeAll();
    const choices = [[t.textAll, -1] as const, ...groups.map((group) => [group, group] as const)];
    for (const [caption, value] of choices)
      list.addItem({ caption, value, checkable: true, checked: value === chosen, toggleGroup: 'filtercomments' });
  }

  setOrder(key: string): void {
    // Searches the top level of the menu alone, so the filter states in the menu below are not
    // found. An unknown key changes nothing.
    (this.buttonSort.menu as Menu).items.find(({ value }) => value === key)?.setChecked(true, true);
  }

  /**
   * Needs the header, and the layout too when commenting is not allowed, because the box is closed
   * then. Text already typed stays in the closed box.
   */
  setMode(mode: CommentsMode): void {
    this.mode = mode;
    this.commentsView.canComment = mode.canComments;
    this.buttonAdd.setVisible(mode.canComments);
    // The second entry of the add menu is the one for the document.
    (this.buttonAdd.menu as Menu).items[1]!.setVisible(mode.canCommentDocument);
    if (!mode.canComments) this.showEditContainer(false);
  }

  getUserName(username: string): string {
    return UserInfoParser.getParsedName(username);
  }

  // Places and sizes

  private get box(): HTMLElement {
    return this.find('#comments-box')!;
  }
  private get newComment(): HTMLElement {
    return this.find('.new-comment-ct')!;
  }
  /**
   * Comes out as 0 while the panel is not displayed, which `updateLayout` takes as a sign to leave
   * things alone.
   */
  private get height(): number {
    return getBoundingClientRect(this.box).height;
  }

  setupLayout(): void {
    const [messages, link, block] = this.findAll('#comments-box > .layout-item') as [
      HTMLElement,
      HTMLElement,
      HTMLElement,
    ];
    const { newCommentHeight: reserved, addCommentHeight } = this;
    // Asked anew at each call, since the limits below change when the box opens or closes.
    const isWriting = (): boolean => isVisible(block);
    this.layout = new VBoxLayout({
      box: this.box,
      freeze: true,
      items: [
        {
          el: messages,
          rely: true,
          resize: {
            hidden: false,
            autohide: false,
            // The list keeps half of the height, unless the other half is too small for the box.
            // At a height of 600 with 120 reserved it may have 300 to 480 while somebody writes.
            // At 200 the half, 100, is less than 120, so both limits become 80.
            fmin: () => (isWriting() && this.height / 2 < reserved ? this.height - reserved : this.height / 2),
            fmax: () => this.height - (isWriting() ? reserved : addCommentHeight),
          },
        },
        { el: link, stretch: true },
        { el: block, stretch: true },
      ],
    });
    // A height chosen by hand must survive the next letter typed, hence the lock.
    this.layout.on('layout:resizedrag', () => {
      this.updateScrolls();
      this.textBoxAutoSizeLocked = true;
    });
    NotificationCenter.on('window:resize', () => {
      if (this.isVisible()) this.updateLayout();
    });
    // Has to come after the layout is made, because the callback runs once at once and sets the
    // border.
    this.autoHeightTextBox();
  }

  updateLayout(): void {
    const { height, newCommentHeight: reserved, addCommentHeight } = this;
    // A hidden panel measures nothing, and a border worked out from that would be wrong when it is
    // shown.
    if (height === 0) return;
    // The border is counted from the top, so it equals the height of the list. At a height of 600
    // with 120 reserved, a box of 200 gives 600 - 204 = 396. A box of 90 would give 506, but the
    // reserve holds it at 480. While the box is closed the link takes its place in the sum.
    const position = isVisible(this.newComment)
      ? Math.max(-reserved, Math.min(height - (getBoundingClientRect(this.newComment).height + 4), height - reserved))
      : Math.max(
          -addCommentHeight,
          Math.min(height - getBoundingClientRect(this.find('.add-link-ct')!).height, height - addCommentHeight),
        );
    this.layout.setResizeValue(0, position);
    this.updateScrolls();
  }

  updateScrolls(): void {
    this.commentsView.scroller.update();
  }

  /** Opens the box for a comment on the document as a whole, or closes it. */
  showEditContainer(show: boolean): void {
    // The order counts: link and box are switched before `updateLayout`, which measures whichever
    // is visible, and the box is shown before it gets the focus, as a hidden element cannot take
    // it. The layout is frozen while the box is closed.
    const { newComment, mode } = this;
    this.layout.freezePanels(!show);
    this.find('.add-link-ct')!.hidden = show;
    newComment.hidden = !show;
    const isStretched = !mode.canComments || mode.compatibleFeatures || !this.showCommentToDocAtBottom;
    this.find('.messages-ct')!.classList.toggle('stretch', !show && isStretched);
    if (show) {
      this.textBoxAutoSizeLocked = undefined;
      this.disableTextBoxButton(this.txtComment);
      this.txtComment.focus();
    }
    this.updateLayout();
  }

  /** The new comment has been added, or given up. */
  endNewComment(): void {
    // Setting the value by script fires no input event, so the box is not measured again here.
    // `showEditContainer` places the border, and brings the button up to date at the next opening.
    this.txtComment.value = '';
    this.showEditContainer(false);
  }

  /** Closes the box for a new comment, unless somebody has begun to write one. */
  closeEmptyBox(): void {
    if (!hasUnsentText(this.txtComment)) this.showEditContainer(false);
  }

  /** The box grows with its text, as far as the list leaves it room. */
  autoHeightTextBox(): void {
    const box = this.find<HTMLTextAreaElement>('#comment-msg-new');
    if (!box) return;
    this.textBox = box;
    const spare = spareOf(box);
    followText(box, () => {
      const { newCommentHeight: reserved } = this;
      // An empty box goes back to its reserved height, even after a drag.
      if (box.value === '') {
        this.layout.setResizeValue(0, Math.max(-reserved, this.height - reserved));
        this.textBoxAutoSizeLocked = undefined;
      } else if (!this.textBoxAutoSizeLocked) {
        // `scrollHeight` is never less than the box itself, so without this step the box could
        // grow but not shrink. Afterwards it fills its block again.
        box.style.height = `${oneLine}px`;
        const content = Math.max(box.scrollHeight + spare, leastTextHeight);
        box.style.height = '100%';
        const { height } = this;
        // With a height of 600, 120 reserved, and text of 100 plus 5 spare, the list gets 600 -
        // 105 - 48 = 447. Text of 50 would leave 497, which is cut to 480 so that the box keeps
        // its reserve.
        this.layout.setResizeValue(
          0,
          Math.max(-reserved, Math.min(height - content - buttonsHeight, height - reserved)),
        );
      }
      this.disableTextBoxButton(box);
    });
  }

  /** Nothing can be sent that says nothing. */
  disableTextBoxButton(box: HTMLTextAreaElement): void {
    // Blanks and line breaks alone count as nothing. A box without a primary button beside it is
    // passed over.
    const button = box.parentElement?.querySelector<HTMLButtonElement>('.primary');
    if (button) button.disabled = box.value.trim() === '';
  }

  // The list

  /** Draws the list anew. */
  update(): void {
    // The scroller is updated after drawing, when the list has its new height.
    this.commentsView.showAll();
    this.updateScrolls();
  }

  /**
   * Without `oldText` every address mentioned in the new text is notified. With it, those
   * mentioned before are left out.
   */
  pickEMail(guid: string, newText: string, oldText?: string): void {
    notifyMentioned(guid, newText, oldText);
  }

  focus(): void {
    if (!this.newComment.hidden) this.txtComment.focus();
  }
}

Common.Views.Comments = Comments;
