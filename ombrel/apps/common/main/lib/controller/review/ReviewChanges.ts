/*
 * Brings tracked changes from the engine to a popover beside the text and carries people's
 * decisions back to the engine. initialize wires the views, onLaunch fetches the shared
 * collections, and setApi then reads the rights and registers the engine's callbacks. The engine
 * reports the changes at the cursor to onApiShowChange, which keeps them in _state, turns them
 * into models in popoverChanges and decides whether the popover appears. A recent edit, a phone
 * that nobody has touched yet or another display mode can hold it back. Further handlers come from
 * two groups of methods mixed into the class.
 */
import { c_oKweDisplayModeInReview } from '#pravik/common/base/codes/textFormatting.ts';
import { addMethods, type MethodsIn } from '#pravik/common/base/methods.ts';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { getUserInitials } from '#pravik/common/base/userInitials.ts';
import { ReviewChanges as ReviewChangeCollection } from '../../collection/ReviewChanges.ts';
import type { Users } from '../../collection/Users.ts';
import '../../collection/Users.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import { Controller } from '../../core/Controller.ts';
import { Gateway } from '../../core/Gateway.ts';
import { localStorage } from '../../core/localStorage.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Common } from '../../core/namespaces.ts';
import { ReviewChange } from '../../model/ReviewChange.ts';
import { type ExternalUser, ExternalUsers } from '../../util/ExternalUsers.ts';
import { InternalSettings } from '../../util/InternalSettings.ts';
import { texts } from '../../util/Locale.ts';
import { dateToLocaleTimeString } from '../../util/readDate.ts';
import { strings } from '../../util/strings.ts';
import { ReviewPopover } from '../../view/ReviewPopover.ts';
import { type AddButton, ReviewChanges as ReviewChangesView } from '../../view/review/ReviewChanges.ts';
import { ReviewChangesDialog } from '../../view/review/ReviewChangesDialog.ts';
import { noProtection } from '../comments/types.ts';
import { type ComparisonSettings, compareDocuments, type RequestedDocument } from '../compare/compareDocuments.ts';
import { changeText } from './changeText.ts';
import { reviewDisplay } from './reviewDisplay.ts';
import type { EngineChange, ReviewApi, ReviewConfig } from './types.ts';

/**
 * Declares types only; the assignment at the end of the file fills the entry at run time.
 */
declare module '../../core/namespaces.ts' {
  interface CommonControllers {
    ReviewChanges: typeof ReviewChanges;
  }
}
declare module '../../core/Application.ts' {
  interface ApplicationControllers {
    'Common.Controllers.ReviewChanges': ReviewChanges;
  }
}

const t = texts('Common.Controllers.ReviewChanges', {
  textOnGlobal: '{0} has turned on tracking of changes for everyone.',
  textOffGlobal: '{0} has turned off tracking of changes for everyone.',
});
const messageTime = 5000;
/** The window stands in the corner of the document's area. */
const [dialogRoom, dialogGap] = [330, 12];
/** Whoever changes the document goes on doing so for as long, in milliseconds. */
const writingTime = 1000;
/** After a tap, the engine knows what is there. */
const tapTime = 100;

/**
 * As a fixed tuple the groups keep their exact types, from which MethodsIn derives the methods
 * that the class uses but does not define.
 */
const groups = [reviewDisplay, compareDocuments] as const;
/**
 * Merges with the class of the same name, so that handlers like onCompareWithOlder pass the type
 * check. An interface leaves nothing behind at run time: the groups themselves are handed over by
 * addMethods, below the class.
 */
export interface ReviewChanges extends MethodsIn<typeof groups> {}

/** Whether changes are tracked, what has been changed, and what becomes of it. */
export class ReviewChanges extends Controller {
  override readonly collections = ['Common.Collections.ReviewChanges', 'Common.Collections.Users'];
  collection!: ReviewChangeCollection;
  /**
   * Models of the changes at the cursor, refilled by onApiShowChange. setMode puts a new
   * collection in its place, so a reference kept across that call goes stale.
   */
  popoverChanges = new ReviewChangeCollection();
  userCollection!: Users;
  view: ReviewChangesView | null = null;
  popover: ReviewPopover | null = null;
  dlgChanges: ReviewChangesDialog | null = null;
  api: ReviewApi | null = null;
  /** How documents are compared, once somebody has. */
  compareSettings: ComparisonSettings | null = null;
  appPrefix = '';
  /**
   * These defaults hold until setMode replaces the whole object, which setApi does before it
   * registers its callbacks.
   */
  appConfig: ReviewConfig = {
    canReview: true,
    canViewReview: true,
    canFeatureComparison: false,
    canRequestSelectDocument: false,
    canRequestCompareFile: false,
    fileChoiceUrl: '',
    isReviewOnly: false,
    isEdit: true,
    isRestrictedEdit: false,
    canRequestUsers: false,
    canRequestSendNotify: false,
    mentionShare: true,
    lang: 'en',
  };
  /** When the document was changed last. */
  private changedAt = 0;
  /** On a phone changes take half of the window: they wait until somebody does something there. */
  private isTouched = true;
  viewmode = false;
  prevcanReview = true;
  readonly sdkViewName = '#editor_sdk';
  /**
   * What the engine last reported and what is on screen. sdkchange keeps the last list so that
   * onApiShowChange can show it again without one. popoverVisible means that the popover is
   * wanted: it stays true while the place is scrolled out of sight.
   */
  readonly _state = {
    posx: -1000,
    posy: -1000,
    popoverVisible: false,
    previewMode: false,
    displayMode: c_oKweDisplayModeInReview.Edit as number,
    disableEditing: false,
    docProtection: noProtection(),
    prevReviewProtected: false,
    sdkchange: null as readonly EngineChange[] | null,
    /** Whether the engine wants them beside the text. */
    isShow: false,
    /** Somebody else has the changes at the cursor, or they are not this person's to settle. */
    lock: false,
  };

  override initialize(): void {
    // The toolbar view, the dialog and the popover share these two handlers, so a decision takes
    // the same path through settle wherever it is made.
    const settle = {
      'reviewchange:accept': this.onAcceptClick,
      'reviewchange:reject': this.onRejectClick,
    };
    this.addListeners({
      'Common.Views.ReviewChanges': {
        ...settle,
        'reviewchange:preview': this.onBtnPreviewClick,
        'reviewchange:view': this.onReviewViewClick,
        'reviewchange:dialog': this.showDialog,
        'reviewchange:compare': this.onCompareClick,
        'reviewchange:combine': this.onCombineClick,
      },
      'Common.Views.ReviewChangesDialog': { ...settle, 'reviewchange:preview': this.onBtnPreviewClick },
      'Common.Views.ReviewPopover': {
        ...settle,
        'reviewchange:delete': this.onDeleteClick,
        'reviewchange:goto': this.onGotoClick,
        'popover:close': () => {
          this.popover?.hideReview();
          this._state.popoverVisible = false;
        },
      },
    });
  }

  /**
   * Has to run before the engine reports changes or users, since colors and names are looked up in
   * userCollection, which is empty of any value until now.
   */
  override onLaunch(): void {
    const { collections } = this.getApplication();
    this.collection = collections['Common.Collections.ReviewChanges'] as ReviewChangeCollection;
    this.userCollection = collections['Common.Collections.Users'] as Users;
    this.appPrefix = localStorage.getPrefix();
    NotificationCenter.on(
      {
        'reviewchanges:turn': this.onTurnPreview,
        'editing:disable': this.hidePopover,
        'app:ready': this.restoreDisplayMode,
        'api:disconnect': this.onCoAuthoringDisconnect,
        'collaboration:sharingdeny': this.onCoAuthoringDisconnect,
        'protect:update': this.onChangeProtectDocument,
        'mentions:setusers': this.avatarsUpdate,
      },
      this,
    );
    this.listenTo(this.userCollection, 'add change reset', () => this.onUpdateUsers());
  }

  /**
   * Takes over the rights and starts with an empty set of models. The view is built on the first
   * call only, so later calls change appConfig but not the rights its buttons were built with.
   */
  setMode(mode: ReviewConfig): this {
    this.appConfig = mode;
    this.popoverChanges = new ReviewChangeCollection();
    const { toolbar } = this.getApplication().getController('Toolbar')!;
    const addButton: AddButton = (name, icon, hint, options) => toolbar.addButton(name, icon, hint, options);
    const { canReview, canViewReview, canFeatureComparison } = mode;
    // One way of getting at another document is enough: a host that answers either request, or an
    // address for choosing files.
    const hasStorage = mode.canRequestSelectDocument || mode.canRequestCompareFile || mode.fileChoiceUrl !== '';
    const can = { canReview: canReview || canViewReview, canFeatureComparison, hasStorage };
    this.view ??= new ReviewChangesView({ addButton, ...can });
    return this;
  }

  /**
   * Connects the controller to the engine. The rights are read first, because they decide which
   * callbacks are registered: without canReview and canViewReview the engine's changes are not
   * listened to at all.
   */
  setApi(api: ReviewApi): this {
    this.api = api;
    this.setMode(this.readConfig());
    const { canReview, canViewReview } = this.appConfig;
    const handlers = {
      ...((canReview || canViewReview) && {
        kwe_onShowRevisionsChange: this.onApiShowChange,
        kwe_onUpdateRevisionsChangesPosition: this.onApiUpdateChangePosition,
        kwe_onChangeDisplayModeInReview: this.onChangeDisplayModeInReview,
      }),
      ...(canReview && { kwe_onOnTrackRevisionsChange: this.onApiTrackRevisionsChange }),
      kwe_onCoAuthoringDisconnect: this.onCoAuthoringDisconnect,
      kwe_onAcceptChangesBeforeCompare: this.onAcceptChangesBeforeCompare,
      kwe_onCompareWithOlder: this.onCompareWithOlder,
      kwe_onDocumentsAreSame: this.onDocumentsAreSame,
      kwe_onDocumentsClash: this.onDocumentsClash,
    };
    // Both events mark the moment of the last edit, which onApiShowChange compares with
    // writingTime.
    for (const name of ['kwe_onUserActionEnd', 'kwe_onBeforeUndoRedo'])
      api.kwe_registerCallback(name, () => {
        this.changedAt = Date.now();
      });
    // Object.entries yields bare functions, so each is bound here; otherwise this would be lost
    // when the engine calls them.
    for (const [event, handler] of Object.entries(handlers))
      api.kwe_registerCallback(event, handler.bind(this) as never);
    // A phone reports taps through the engine, while elsewhere a released pointer in the
    // document's area is the sign to look again.
    if (api.isMobileVersion) this.waitForTouch(api);
    else document.querySelector(this.sdkViewName)?.addEventListener('pointerup', () => this.showAgain());
    Gateway.on('setrevisedfile', (data: RequestedDocument | undefined) => this.setRevisedFile(data));
    // From here on it is only about comparison with a chosen document; setrevisedfile, registered
    // above, is heard either way.
    if (!this.appConfig.canFeatureComparison) return this;
    NotificationCenter.on(
      {
        'storage:document-load': this.openDocumentFromStorage,
        'storage:document-insert': this.insertDocumentFromStorage,
      },
      this,
    );
    Gateway.on('setrequesteddocument', (data: RequestedDocument | undefined) => this.setRequestedDocument(data));
    return this;
  }

  /**
   * Holds the popover back until the first press, and again after each file that is closed.
   */
  private waitForTouch(api: ReviewApi): void {
    const wait = (): void => {
      this.isTouched = false;
      const touch = (): void => {
        this.isTouched = true;
      };
      // Listening in the capture phase notices the press even where an element below stops the
      // event. With once the listener goes after one press, and wait adds a new one for the next
      // file.
      window.addEventListener('pointerdown', touch, { capture: true, once: true });
    };
    wait();
    api.kwe_registerCallback('kwe_onCloseFile', wait);
    // A tap is a wish to see what is there, so the writing pause is cut short before the changes
    // are shown.
    api.kwe_registerCallback('kwe_onTapEvent', () => {
      this.changedAt = 0;
      this.showAgain();
    });
  }

  /** Where somebody presses or goes, the changes that are there are shown, even if the engine has told of them before. */
  private showAgain(): void {
    // The state is read after the delay, not before, so that a report which the press itself
    // causes counts. If that report has already opened the popover, nothing more happens.
    setTimeout(() => {
      const { popoverVisible, sdkchange, isShow } = this._state;
      if (!popoverVisible && sdkchange?.length && isShow) this.onApiShowChange();
    }, tapTime);
  }

  /**
   * Derives the rights from the host's settings, which the Main controller holds, so that
   * controller must have them by the time setApi runs.
   */
  private readConfig(): ReviewConfig {
    const { editorConfig, document, hasTrackedChanges } = this.getApplication().getController('Main')!;
    const { mode, lang = 'en', canRequestUsers = false, canRequestSendNotify = false, customization } = editorConfig;
    const { canRequestSelectDocument = false, canRequestCompareFile = false, fileChoiceUrl = '' } = editorConfig;
    const { permissions = {} } = document;
    const isEdit = mode !== 'view';
    // A missing permission counts as granted here, but isReviewOnly needs both stated. With edit
    // false and review true in edit mode, a document with tracked changes gives canReview true,
    // canFeatureComparison false and isReviewOnly true.
    const canReview = hasTrackedChanges && isEdit && permissions['review'] !== false;
    return {
      canReview,
      canFeatureComparison: canReview && permissions['edit'] !== false,
      canRequestSelectDocument,
      canRequestCompareFile,
      fileChoiceUrl,
      canViewReview: hasTrackedChanges,
      isReviewOnly: isEdit && permissions['edit'] === false && permissions['review'] === true,
      isEdit,
      isRestrictedEdit: false,
      canRequestUsers,
      canRequestSendNotify,
      mentionShare: customization?.mentionShare !== false,
      lang,
    };
  }

  complete(): void {
    NotificationCenter.trigger('edit:complete', this.view);
  }

  // Tracking

  onTurnPreview(state: boolean | string, global = false): void {
    // Where only suggestions are allowed, tracking can't be switched off: the button is set back
    // to on and the engine is not asked.
    if (this.appConfig.isReviewOnly) {
      this.view?.turnChanges(true);
      return;
    }
    if (!this.appConfig.canReview) return;
    // The text 'off' would count as true by itself, hence the second test.
    const isOn = Boolean(state) && state !== 'off';
    if (global) {
      // The local flag is cleared first, since null means that the global one applies; a local
      // value left there would go on overriding it.
      this.api?.kwe_SetLocalTrackRevisions(null);
      this.api?.kwe_SetGlobalTrackRevisions(isOn);
    } else this.api?.kwe_SetLocalTrackRevisions(isOn);
    this.complete();
  }

  /**
   * The engine's answer to a switch, whoever made it. The button follows this report, not the
   * click.
   */
  onApiTrackRevisionsChange(localFlag: boolean | null, globalFlag: boolean, userId?: string): void {
    const { isReviewOnly, canReview } = this.appConfig;
    if (isReviewOnly || this._state.docProtection.isReviewOnly) {
      this.view?.turnChanges(true);
      return;
    }
    if (!canReview) return;
    const isGlobal = localFlag === null;
    const state = localFlag ?? globalFlag;
    // Stores two facts in one number: 1 is added for off and 2 for the global setting. So 0 is on
    // for this person, 1 off for this person, 2 on for everyone and 3 off for everyone.
    InternalSettings.set(`${this.appPrefix}track-changes`, (state ? 0 : 1) + (isGlobal ? 2 : 0));
    this.view?.turnChanges(state, isGlobal);
    // The message appears only if the engine names a user whom the collection knows; otherwise the
    // switch is shown without words.
    const user = userId ? this.userCollection.findOriginalUser(userId) : undefined;
    if (!user) return;
    const msg = strings.format(globalFlag ? t.textOnGlobal : t.textOffGlobal, this.getUserName(user.get('username')));
    NotificationCenter.trigger('showmessage', { msg }, { timeout: messageTime, hideCloseTip: true });
  }

  // Settling

  private settle(kind: 'Accept' | 'Reject', first: object | null, item?: MenuItem): void {
    // With a menu item the choice covers everything or the selection; without one it covers the
    // single change passed as first. If the changes at the cursor are locked, the selection is
    // left alone and the cursor moves on to the next change.
    const { api } = this;
    if (api && item) {
      if (item.value === 'all') api[`kwe_${kind}AllChanges`]();
      else if (this._state.lock) api.kwe_GetNextRevisionsChange();
      else api[`kwe_${kind}ChangesBySelection`](true);
    } else if (first) api?.[`kwe_${kind}Changes`](first);
    // Settling may itself count as an edit. Clearing the time after the engine's calls lets the
    // popover of the next change appear at once instead of waiting out writingTime.
    this.changedAt = 0;
    this.complete();
  }
  onAcceptClick(first: object | null, item?: MenuItem): void {
    this.settle('Accept', first, item);
  }
  onRejectClick(first: object | null, item?: MenuItem): void {
    this.settle('Reject', first, item);
  }
  /** Where everything is a suggestion, one takes back one's own. */
  onDeleteClick(change: object): void {
    this.settle('Reject', change);
  }
  onGotoClick(change: object): void {
    this.api?.kwe_FollowRevisionMove(change);
    this.complete();
  }
  /**
   * The time is cleared before the engine moves, so that a change it reports during the call is
   * not taken for something just written.
   */
  onBtnPreviewClick(direction: 'prev' | 'next'): void {
    this.changedAt = 0;
    if (direction === 'prev') this.api?.kwe_GetPrevRevisionsChange();
    else this.api?.kwe_GetNextRevisionsChange();
    // The cursor may have stood there since the document was opened: the engine has told of that change, and nobody has seen it.
    this.showAgain();
    this.complete();
  }

  /**
   * No changes count as locked. With isShow only the first decides, without it one locked change
   * is enough: if the second of three is locked, the answer is false with isShow and true without.
   */
  isSelectedChangesLocked(changes: readonly ReviewChange[] | null | undefined, isShow = false): boolean {
    if (!changes?.length) return true;
    const isLocked = (change: ReviewChange): boolean => change.get('lock') || !change.get('editable');
    return isShow ? isLocked(changes[0]!) : changes.some(isLocked);
  }

  /** A window to go through the changes with. */
  showDialog(): void {
    // One window at a time; its close event empties the field, after which it can be opened again.
    if (this.dlgChanges) return;
    this.dlgChanges = new ReviewChangesDialog();
    this.dlgChanges.on('close', () => {
      this.dlgChanges = null;
    });
    // If the area's right edge is at 1200 and its top at 80, the window is placed at 870 and 92.
    const { right, top } = document.querySelector(this.sdkViewName)!.getBoundingClientRect();
    this.dlgChanges.show(right - dialogRoom, top + dialogGap);
  }

  // The popover

  getPopover(): ReviewPopover | null {
    // Returns null to people who may neither review nor see changes, so callers have to check. The
    // popover is made on first need and then reused.
    const { appConfig, popoverChanges, api } = this;
    if (!appConfig.canReview && !appConfig.canViewReview) return null;
    this.popover ??= ReviewPopover.getPopover({
      reviewStore: popoverChanges,
      renderTo: this.sdkViewName,
      canRequestUsers: appConfig.canRequestUsers,
      canRequestSendNotify: appConfig.canRequestSendNotify,
      mentionShare: appConfig.mentionShare,
      api,
    });
    // Needed on each call, because setMode may have replaced the collection since the popover was
    // made.
    this.popover.setReviewStore(popoverChanges);
    return this.popover;
  }

  /** The changes at the cursor; without a list, the last ones again. */
  onApiShowChange(changes?: readonly EngineChange[], isShow = true): void {
    // An empty list replaces the last one, while a missing list keeps it. That is how showAgain
    // repeats a report and how the engine can say that nothing is at the cursor.
    const { _state: state } = this;
    Object.assign(state, { sdkchange: changes ?? state.sdkchange, isShow });
    const items = (state.sdkchange ?? []).map((change) => this.readChange(change));
    // Without changes the lock is off, although isSelectedChangesLocked answers true for an empty
    // list; settle would otherwise skip to the next change.
    state.lock = items.length > 0 && this.isSelectedChangesLocked(items, isShow);
    this.popoverChanges.reset(items);
    const [first] = state.sdkchange ?? [];
    // What one is writing needs no decision; on a phone, what others wrote would cover it.
    const isWriting = Date.now() - this.changedAt < writingTime;
    // Someone's own change reported 400 milliseconds after the last edit stays hidden, as 400 is
    // below writingTime; after 1000 it is shown. On a phone this holds for changes of other people
    // too.
    const isWaiting = this.api?.isMobileVersion || (first && this.isOwn(first.get_UserId(), first.get_UserName()));
    if (
      !first ||
      !isShow ||
      !this.isTouched ||
      (isWriting && isWaiting) ||
      state.displayMode !== c_oKweDisplayModeInReview.Edit
    ) {
      this.hidePopover();
      return;
    }
    const popover = this.getPopover();
    if (!popover) return;
    // The models were refilled above and the position is set before showReview, so the popover
    // opens with the right content in the right place.
    Object.assign(state, { posx: first.get_X(), posy: first.get_Y(), popoverVisible: true });
    popover.setLeftTop(state.posx, state.posy);
    popover.showReview();
  }

  private hidePopover(): void {
    this.popover?.hideReview();
    this._state.popoverVisible = false;
  }

  /**
   * Builds the model that the popover displays. It needs api, which is set by the time the engine
   * can report. The engine's own object stays in changedata, as accepting or rejecting a single
   * change takes that object.
   */
  private readChange(change: EngineChange): ReviewChange {
    const { appConfig, _state: state, api } = this;
    const [userid, username] = [change.get_UserId(), change.get_UserName()];
    // A missing or unreadable time becomes 0 or NaN, and the date is then left empty.
    const time = Number(change.get_DateTime());
    return new ReviewChange({
      userid,
      username,
      usercolor: this.colorOf(userid, username),
      avatar: userid ? ExternalUsers.getImage(userid) : null,
      initials: getUserInitials(this.getUserName(username)),
      date: time ? dateToLocaleTimeString(new Date(time), appConfig.lang) : '',
      changetext: changeText(change, api!),
      type: change.get_Type(),
      changedata: change,
      hint: !appConfig.canReview,
      goto: change.get_MoveType() !== 0,
      editable: !api!.isViewMode && (!this.isOwnWorkOnly || this.isOwn(userid, username)),
      docProtection: state.docProtection,
      scope: this,
    });
  }

  /**
   * The right can come from the host's permissions or from the protection of the document, which
   * may change while it is open, so it is worked out anew each time.
   */
  private get isOwnWorkOnly(): boolean {
    return this.appConfig.isReviewOnly || this._state.docProtection.isReviewOnly;
  }
  /**
   * Names are compared only for changes without a user id, since two people may share a name.
   */
  private isOwn(userid: string, username: string): boolean {
    const { DocInfo } = this.api ?? {};
    return userid ? userid === DocInfo?.get_UserId?.() : username === DocInfo?.get_UserName();
  }

  /**
   * Follows the text as it moves. Outside the visible height the popover is hidden but
   * popoverVisible stays true: at a y of -5 it goes, and at 40 it comes back through the last
   * line.
   */
  onApiUpdateChangePosition(x: number, y: number): void {
    const popover = this.getPopover();
    if (!popover) return;
    if (y < 0 || y > popover.sdkBounds.outerHeight) {
      popover.hideReview();
      return;
    }
    if (this.popoverChanges.length === 0) return;
    Object.assign(this._state, { posx: x, posy: y });
    popover.setLeftTop(x, y);
    if (!popover.hasChangesInSight && this._state.popoverVisible) popover.showReview();
  }

  // People

  getUserName(username: string): string {
    return UserInfoParser.getParsedName(username);
  }

  /**
   * The color from the user list comes first, so that a person looks the same everywhere; for
   * others it is derived from the id, or from the name where there is no id.
   */
  private colorOf(userid: string | number, username: string): string {
    const known = userid ? this.userCollection.findOriginalUser(String(userid)) : undefined;
    return known?.get('color') ?? ExternalUsers.getColor(String(userid || username));
  }
  /**
   * Refreshes models already on display when users join or change. A picture is replaced only if
   * the list has one, so one found earlier through ExternalUsers survives.
   */
  onUpdateUsers(): void {
    for (const item of this.popoverChanges) {
      const { userid, username } = item.attributes;
      const avatar = this.userCollection.findOriginalUser(String(userid))?.get('avatar');
      item.set({ usercolor: this.colorOf(userid, username), ...(avatar && { avatar }) });
    }
  }
  avatarsUpdate(kind: string, users: readonly ExternalUser[]): void {
    if (kind !== 'info') return;
    // Ids are compared as text, because the models' ids are turned into text for the lookup.
    const pictures = new Map(users.map(({ id, image }) => [id, image]));
    for (const item of this.popoverChanges) {
      const avatar = pictures.get(String(item.get('userid')));
      if (avatar) item.set('avatar', avatar);
    }
  }

  /** Nothing that the person does reaches the document any more. */
  onCoAuthoringDisconnect(): void {
    this.SetDisabled(true);
  }
}
// Has to follow the class and come before its first use, or the handlers bound in setApi would be
// missing.
addMethods(ReviewChanges, groups);

Common.Controllers.ReviewChanges = ReviewChanges;
