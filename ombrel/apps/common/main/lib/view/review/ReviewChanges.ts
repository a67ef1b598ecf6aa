/*
 * Builds the buttons and menus for reviewing and turns what is pressed into events for others to
 * act on. The constructor settles once which buttons exist: those for changes and for comparing
 * depend on the options, those for comments are there in either case. Events leave by two ways,
 * through fireEvent to the listeners of this view and through NotificationCenter for tracking, a
 * new comment and the comment list. In the other direction, callers use turnChanges and
 * turnDisplayMode to bring buttons and check marks in line with a state.
 */
import { BaseView } from '../../component/BaseView.ts';
import type { Button, ButtonOptions } from '../../component/Button.ts';
import { addIcons } from '../../component/icons/sprite.ts';
import { Menu } from '../../component/menus/Menu.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Common } from '../../core/namespaces.ts';
import { texts } from '../../util/Locale.ts';

/**
 * Gives the assignment at the end of the module its type.
 */
declare module '../../core/namespaces.ts' {
  interface CommonViews {
    ReviewChanges: typeof ReviewChanges;
  }
}

const t = texts('Common.Views.ReviewChanges', {
  txtTurnon: 'Track',
  tipReview: 'Make changes that others can accept or reject',
  txtOnForMe: 'On for me',
  txtOffForMe: 'Off for me',
  txtOnForEveryone: 'On for everyone',
  txtOffForEveryone: 'Off for everyone',
  txtPrev: 'Previous',
  txtNext: 'Next',
  tipPrev: 'Previous change',
  tipNext: 'Next change',
  txtWindow: 'Go through the changes in a window',
  txtAccept: 'Accept',
  txtReject: 'Reject',
  tipAccept: 'Accept the change',
  tipReject: 'Reject the change',
  txtAcceptCurrent: 'This change',
  txtAcceptAll: 'All changes',
  txtView: 'Markup',
  tipReviewView: 'How changes are shown',
  txtMarkup: 'Markup',
  txtMarkupHint: 'All changes, with what they are beside them',
  txtMarkupSimple: 'Simple markup',
  txtMarkupSimpleHint: 'All changes in the text alone',
  txtFinal: 'Final',
  txtFinalHint: 'As with all changes accepted, to read',
  txtOriginal: 'Original',
  txtOriginalHint: 'As with all changes rejected, to read',
  txtCompare: 'Compare',
  tipCompare: 'Show how another document differs from this one',
  txtCombine: 'Combine',
  tipCombine: 'Bring in the text, changes and comments of another document',
  mniFromFile: 'Document from a file',
  mniFromUrl: 'Document from an address',
  mniFromStorage: 'Document from the storage',
  mniSettings: 'Comparison settings',
  txtAddComment: 'Comment',
  tipAddComment: 'Comment on the selected text',
  txtCommentList: 'Comments',
  tipCommentList: 'Show the list of comments',
  txtCommentRemove: 'Remove',
  tipCommentRem: 'Remove comments',
  txtCommentResolve: 'Settle',
  tipCommentResolve: 'Settle comments',
  txtCommentCurrent: 'Comments at the cursor',
  txtCommentMy: 'My comments',
  txtCommentAll: 'All comments',
});

/**
 * The same words are the values of the view menu's checkable items; turnDisplayMode finds the item
 * to check by comparing them, so both lists change together.
 */
export type DisplayName = 'markup' | 'simple' | 'final' | 'original';

/** Puts a button into a place of the ribbon. */
export type AddButton = (name: string, icon: string, hint: string, options: ButtonOptions) => Button;

interface ReviewOptions {
  addButton: AddButton;
  canReview: boolean;
  canFeatureComparison: boolean;
  /** The host has documents to choose from. */
  hasStorage: boolean;
}

/**
 * Causes shared by the buttons that settle, compare or track changes; each of them adds
 * "docLockReview" to these.
 */
const locks = ['previewReviewMode', 'viewFormMode', 'viewMode', 'docLockView', 'docLockForms', 'docLockComments'];
// A protection of the text may leave comments.
const commentLocks = ['previewReviewMode', 'viewFormMode', 'viewMode', 'docLockRead', 'docLockForms'];
const large = 'btn-toolbar x-huge icon-top';

/**
 * The tab with which changes and comments are gone through. It fires "reviewchange:accept" and "reviewchange:reject"
 * (menu, item), "reviewchange:preview" (direction), "reviewchange:view" (menu, item), "reviewchange:dialog", "comment:menu" (menu)
 * for one whose items are about to be shown and, with what they concern, "comment:removeComments" and
 * "comment:resolveComments".
 */
export class ReviewChanges extends BaseView {
  /**
   * The buttons from here to btnReviewView stay null unless the options allow reviewing, and the
   * two after them unless they allow comparing. Whoever uses one has to check for null first.
   */
  readonly btnTurnOn: Button | null = null;
  readonly btnAccept: Button | null = null;
  readonly btnReject: Button | null = null;
  readonly btnPrev: Button | null = null;
  readonly btnNext: Button | null = null;
  readonly btnReviewView: Button | null = null;
  readonly btnCompare: Button | null = null;
  readonly btnCombine: Button | null = null;
  readonly btnAddComment: Button;
  readonly btnCommentRemove: Button;
  readonly btnCommentResolve: Button;
  /**
   * Holds the tracking button or nothing, so turnChanges can loop over it without asking whether
   * reviewing is allowed.
   */
  readonly btnsTurnReview: Button[];

  constructor({ addButton, canReview, canFeatureComparison, hasStorage }: ReviewOptions) {
    super({ alias: 'Common.Views.ReviewChanges' });
    // Registered before the buttons below name these icons.
    addIcons({
      'btn-prev-change': { line: 'M4.5 2.5h11v6M4.5 2.5v15h5', accent: 'M17.5 13.5h-6M14 11l-2.5 2.5L14 16' },
      'btn-combine': { line: 'M2.5 3.5h6v9h-6zM11.5 7.5h6v9h-6z', accent: 'M8.5 8h3M10 6.5 11.5 8 10 9.5' },
      'btn-next-change': { line: 'M4.5 2.5h11v6M4.5 2.5v15h5', accent: 'M11.5 13.5h6M15 11l2.5 2.5L15 16' },
    });
    if (canReview) {
      // The position of a caption becomes the item's value: 0 and 1 are on and off for oneself, 2
      // and 3 on and off for everyone. The click handler below and the order of checks in
      // turnChanges both count on this, so a caption can't be moved alone.
      this.btnTurnOn = addButton('trackchanges', 'btn-ic-review', t.tipReview, {
        cls: large,
        caption: t.txtTurnon,
        enableToggle: true,
        split: true,
        lock: [...locks, 'docLockReview'],
        menu: new Menu({
          items: [t.txtOnForMe, t.txtOffForMe, t.txtOnForEveryone, t.txtOffForEveryone].map((caption, value) => ({
            caption,
            value,
            checkable: true,
            toggleGroup: 'menuTurnReview',
          })),
        }),
      });
      // The button itself sends one word, "on" or "off", and says nothing of whom it is for; the
      // menu sends two booleans under the same event name.
      this.btnTurnOn.on('click', (button: Button) =>
        NotificationCenter.trigger('reviewchanges:turn', button.pressed ? 'on' : 'off'),
      );
      // Even values turn tracking on, and values above 1 concern everyone. Value 2 gives true and
      // true, on for everyone; value 1 gives false and false, off for oneself.
      (this.btnTurnOn.menu as Menu).on('item:click', (_menu: Menu, { value }: MenuItem) =>
        NotificationCenter.trigger('reviewchanges:turn', Number(value) % 2 === 0, Number(value) > 1),
      );
      this.btnPrev = this.stepButton(addButton, 'prevchange', 'btn-prev-change', t.tipPrev, t.txtPrev, 'prev');
      this.btnNext = this.stepButton(addButton, 'nextchange', 'btn-next-change', t.tipNext, t.txtNext, 'next');
      this.btnAccept = this.settleButton(addButton, 'accept', t.tipAccept, t.txtAccept);
      this.btnReject = this.settleButton(addButton, 'reject', t.tipReject, t.txtReject);
      this.btnReviewView = this.viewButton(addButton);
    }
    if (canFeatureComparison) {
      this.btnCompare = this.compareButton(addButton, 'compare', 'btn-compare', t.tipCompare, t.txtCompare, hasStorage);
      this.btnCombine = this.compareButton(addButton, 'combine', 'btn-combine', t.tipCombine, t.txtCombine, hasStorage);
    }
    this.btnsTurnReview = this.btnTurnOn ? [this.btnTurnOn] : [];
    this.btnAddComment = addButton('addcomment', 'btn-add-comment', t.tipAddComment, {
      cls: large,
      caption: t.txtAddComment,
      lock: commentLocks,
    });
    this.btnAddComment.on('click', () => NotificationCenter.trigger('comment:new'));
    // No field keeps this button and its list of locks is empty; getButtons doesn't return it
    // either.
    addButton('allcomments', 'btn-menu-comments', t.tipCommentList, {
      cls: large,
      caption: t.txtCommentList,
      lock: [],
    }).on('click', () => NotificationCenter.trigger('comment:list'));
    // The menu has to be in the options before commentsButton runs, since that attaches its
    // listeners to the finished button's menu.
    this.btnCommentResolve = this.commentsButton(
      addButton('resolvecomments', 'btn-resolve', t.tipCommentResolve, this.commentsMenu(t.txtCommentResolve)),
      'comment:resolveComments',
    );
    this.btnCommentRemove = this.commentsButton(
      addButton('removecomments', 'btn-delete', t.tipCommentRem, this.commentsMenu(t.txtCommentRemove)),
      'comment:removeComments',
    );
  }

  /** The controls of the tab that causes can lock. */
  getButtons(): Button[] {
    const { btnTurnOn, btnAccept, btnReject, btnPrev, btnNext, btnReviewView, btnCompare, btnCombine } = this;
    const own = [btnTurnOn, btnAccept, btnReject, btnPrev, btnNext, btnReviewView, btnCompare, btnCombine];
    // Buttons that the options ruled out are null and drop out here, so callers get real buttons
    // only. With neither reviewing nor comparing allowed, the three for comments remain.
    return [
      ...own.filter((button) => button !== null),
      this.btnAddComment,
      this.btnCommentRemove,
      this.btnCommentResolve,
    ];
  }

  private stepButton(
    addButton: AddButton,
    name: string,
    icon: string,
    hint: string,
    caption: string,
    direction: 'prev' | 'next',
  ): Button {
    // A single cause locks stepping, against seven for accepting and rejecting, so one can still
    // go through changes where settling them is locked, as under "viewMode".
    const button = addButton(name, icon, hint, { cls: large, caption, lock: ['previewReviewMode'] });
    button.on('click', () => this.fireEvent('reviewchange:preview', [direction]));
    return button;
  }

  /**
   * One name yields all the others: "accept" makes the button "acceptchange", the icon
   * "btn-accept" and the event "reviewchange:accept". Renaming it would change what listeners have
   * to wait for.
   */
  private settleButton(addButton: AddButton, name: 'accept' | 'reject', hint: string, caption: string): Button {
    const menu = new Menu({
      items: [
        { caption: t.txtAcceptCurrent, value: 'current' },
        { caption: t.txtAcceptAll, value: 'all' },
      ],
    });
    const button = addButton(`${name}change`, `btn-${name}`, hint, {
      cls: large,
      caption,
      split: true,
      lock: [...locks, 'docLockReview'],
      menu,
    });
    const event = `reviewchange:${name}`;
    // The main part of the button stands for the first item, "This change". It sends the same pair
    // of menu and item as a choice from the menu, so listeners need no second case; the first item
    // must therefore stay the one for the current change.
    button.on('click', () => this.fireEvent(event, [menu, menu.items[0]]));
    menu.on('item:click', (_menu: Menu, item: MenuItem) => this.fireEvent(event, [menu, item]));
    return button;
  }

  /**
   * Makes both the button for comparing and the one for combining; they differ in name, icon and
   * texts. Listeners get just the chosen value, so "combine" with the first item fires
   * "reviewchange:combine" with "file". The choice of settings arrives by the same event and has
   * to be told apart by its value.
   */
  private compareButton(
    addButton: AddButton,
    name: 'compare' | 'combine',
    icon: string,
    hint: string,
    caption: string,
    hasStorage: boolean,
  ): Button {
    // Without a storage its entry is left out altogether, and the menu has two sources, a
    // separator and the settings.
    const menu = new Menu({
      items: [
        { caption: t.mniFromFile, value: 'file' },
        { caption: t.mniFromUrl, value: 'url' },
        ...(hasStorage ? [{ caption: t.mniFromStorage, value: 'storage' }] : []),
        { caption: '--' },
        { caption: t.mniSettings, value: 'settings' },
      ],
    });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => this.fireEvent(`reviewchange:${name}`, [value]));
    return addButton(name, icon, hint, { cls: large, caption, lock: [...locks, 'docLockReview'], menu });
  }

  private viewButton(addButton: AddButton): Button {
    const views = [
      ['markup', t.txtMarkup, t.txtMarkupHint],
      ['simple', t.txtMarkupSimple, t.txtMarkupSimpleHint],
      ['final', t.txtFinal, t.txtFinalHint],
      ['original', t.txtOriginal, t.txtOriginalHint],
    ] as const;
    // The group lets one view at a time be checked, and markup is the one at the start. Later
    // states come through turnDisplayMode.
    const items = views.map(([value, header, caption]) => ({
      value,
      header,
      caption,
      checkable: true,
      checked: value === 'markup',
      toggleGroup: 'menuReviewView',
    }));
    const menu = new Menu({
      cls: 'header-mode-menu',
      items: [...items, { caption: '--' }, { caption: t.txtWindow, value: 'window' }],
    });
    // The entry for the window is no view: it goes out as an event of its own without arguments,
    // so listeners of "reviewchange:view" only get items whose value names a way to show changes.
    menu.on('item:click', (_menu: Menu, item: MenuItem) => {
      if (item.value === 'window') this.fireEvent('reviewchange:dialog');
      else this.fireEvent('reviewchange:view', [menu, item]);
    });
    return addButton('reviewview', 'btn-sheet-view', t.tipReviewView, {
      cls: large,
      caption: t.txtView,
      lock: [],
      menu,
    });
  }

  /**
   * Each call makes a new menu, because two buttons use these options and each attaches listeners
   * for its own event.
   */
  private commentsMenu(caption: string): ButtonOptions {
    const items = [
      { caption: t.txtCommentCurrent, value: 'current' },
      { caption: t.txtCommentMy, value: 'my' },
      { caption: t.txtCommentAll, value: 'all' },
    ];
    return { cls: large, caption, lock: commentLocks, menu: new Menu({ items }) };
  }
  /**
   * Expects a button that was made with the options of commentsMenu; the cast relies on a menu
   * being there.
   */
  private commentsButton(button: Button, event: string): Button {
    const menu = button.menu as Menu;
    // Fired before the items show, so that a listener can still adjust them to the comments at
    // hand.
    menu.on('show:before', () => this.fireEvent('comment:menu', [menu]));
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => this.fireEvent(event, [value]));
    return button;
  }

  /** Shows whether changes are tracked, and for whom. */
  turnChanges(state: boolean, global = false): void {
    for (const button of this.btnsTurnReview) {
      // Left alone when it already shows the state.
      if (button.pressed !== state) button.toggle(state, true);
      if (!(button.menu instanceof Menu)) continue;
      // Same order as the items of the tracking menu, and exactly one entry is true. With state
      // true and global false it is the first, on for oneself; with false and true it is the last,
      // off for everyone.
      const checks = [state && !global, !state && !global, state && global, !state && global];
      for (const [index, isChecked] of checks.entries()) button.menu.items[index]!.setChecked(isChecked, true);
    }
    // Stands outside the loop, so the mode is announced even when there is no tracking button.
    NotificationCenter.trigger('doc:mode-apply', state ? 'review' : 'edit', false);
  }

  /**
   * Does nothing where reviewing isn't allowed, as there is no view button then. It changes check
   * marks and fires no "reviewchange:view" itself.
   */
  turnDisplayMode(name: DisplayName): void {
    if (!(this.btnReviewView?.menu instanceof Menu)) return;
    // The separator and the entry for the window aren't checkable and are passed over.
    for (const item of this.btnReviewView.menu.items)
      if (item.options.checkable) item.setChecked(item.value === name, true);
  }
}

Common.Views.ReviewChanges = ReviewChanges;
