/*
 * Holds the state of a document's comments and ties the engine, the list panel, the popover and
 * the review menu to it. onLaunch builds the view and its listeners; setApi must come later,
 * because reading the configuration already needs the view and the user collection. A press in the
 * panel or popover runs through onPress to the mixed-in methods, which send a record to the
 * engine. The engine's events then come back to the handlers registered in setApi, and these
 * change the collections and redraw.
 */
import type { HeldPlace } from '#pravik/common/api/WaitingChanges.ts';
import { g_inputContext } from '#pravik/common/base/globals.ts';
import { addMethods, type MethodsIn } from '#pravik/common/base/methods.ts';
import { type CommentPermissions, UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { Comments as CommentCollection } from '../../collection/Comments.ts';
import type { Users } from '../../collection/Users.ts';
import '../../collection/Users.ts';
import type { Menu } from '../../component/menus/Menu.ts';
import { Controller } from '../../core/Controller.ts';
import { holdsKeyboard } from '../../core/dom.ts';
import { localStorage } from '../../core/localStorage.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Common } from '../../core/namespaces.ts';
import type { Comment } from '../../model/Comment.ts';
import { ExternalUsers } from '../../util/ExternalUsers.ts';
import { type CommentPress, hasUnsentText } from '../../view/comments/CommentList.ts';
import { Comments as CommentsView } from '../../view/comments/Comments.ts';
import type { ReviewPopover } from '../../view/ReviewPopover.ts';
import { commentActions } from './commentActions.ts';
import { commentNews } from './commentNews.ts';
import { commentOrder, oldestFirst } from './commentOrder.ts';
import { commentPopover } from './commentPopover.ts';
import { commentRecords } from './commentRecords.ts';
import { type CommentsApi, type CommentsConfig, type DocumentProtection, noProtection } from './types.ts';

/**
 * These two declarations extend interfaces of the core, so that the assignment at the end of the
 * file and lookups by controller name are typed.
 */
declare module '../../core/namespaces.ts' {
  interface CommonControllers {
    Comments: typeof Comments;
  }
}
declare module '../../core/Application.ts' {
  interface ApplicationControllers {
    'Common.Controllers.Comments': Comments;
  }
}

/**
 * One list serves twice: the interface below takes the method types from it, and addMethods at the
 * end takes the methods themselves. A new group belongs here, or it would be neither typed nor
 * callable.
 */
const groups = [commentRecords, commentActions, commentNews, commentOrder, commentPopover] as const;
/**
 * An interface and a class of the same name merge in TypeScript, which is why the class can call
 * methods that its own body does not contain.
 */
export interface Comments extends MethodsIn<typeof groups> {}

/** Joins the comments of the document with the panel that lists them and the popover beside their text. */
export class Comments extends Controller {
  /**
   * onLaunch reads the two collections from the application under exactly these names.
   */
  override readonly collections = ['Common.Collections.Comments', 'Common.Collections.Users'];
  /** Those that the panel lists. */
  collection!: CommentCollection;
  /** Those that stand beside the text. */
  readonly popoverComments = new CommentCollection();
  /** Comments that belong to groups, by the names of these. */
  readonly groupCollection = new Map<string, readonly Comment[]>();
  userCollection!: Users;
  view!: CommentsView;
  /**
   * Stays null until there is a popover, hence the optional calls on it throughout.
   */
  popover: ReviewPopover | null = null;
  api: CommentsApi | null = null;
  /**
   * Defaults that hold until readConfig puts a whole new object in their place.
   */
  mode: CommentsConfig = {
    canComments: true,
    canCommentDocument: true,
    canEditComments: true,
    canRequestSendNotify: false,
    canRequestUsers: false,
    mentionShare: true,
    canUseCommentPermissions: false,
    compatibleFeatures: false,
    lang: 'en',
  };
  currentUserId = '';
  /** The comment that the host leads the person to. */
  linkedGuid = '';
  appPrefix = '';
  /**
   * Two independent causes of read-only work: disableEditing follows the set of reasons below,
   * docProtection is the last protection that was reported. updatePreviewMode combines them.
   */
  readonly _state = { disableEditing: false, docProtection: noProtection() };
  /**
   * Names of the reasons that forbid writing at the moment. As a set it counts a reason once,
   * however often it is reported.
   */
  private readonly disabledBy = new Set<string>();
  viewmode = false;
  /**
   * What canComments was before read-only work began; updatePreviewMode puts it back afterwards.
   */
  prevcanComments = true;
  /**
   * Texts of the popover that nobody sent: by the id of the comment, with "-R" behind it for an answer, and behind that the
   * id of one that is being changed.
   */
  readonly subEditStrings = new Map<string, string>();
  /**
   * Ids of the comments that the popover is about. An empty list means that none is shown, and the
   * first one is what Delete acts on when the engine names no id.
   */
  uids: string[] = [];
  oldUids: string[] = [];
  isSelectedComment = false;
  /**
   * Set when the person sends a new comment and taken back in onApiAddComment, which opens the
   * popover for the comment that arrives in between.
   */
  showPopover = false;
  editPopover = false;
  hidereply = false;
  isDummyComment = false;
  /** Where somebody has begun a new comment. */
  dummyPlace: HeldPlace | null = null;
  hintmode = false;
  animate = true;
  /**
   * Raised by onApiAddComment right before it asks the engine to show a comment that was just
   * added.
   */
  _dontScrollToComment = false;
  readonly sdkViewName = '#editor_sdk';
  readonly isPDFEditor = false;
  filter: readonly string[] | null = null;
  userGroups: readonly string[] = [];
  currentGroupFilter: string | number | undefined;
  currentTypeFilter: string | undefined;
  updateCommentsTime = 0;
  timerUpdateComments: ReturnType<typeof setInterval> | undefined;
  disableSort = false;

  override onLaunch(): void {
    const application = this.getApplication();
    this.appPrefix = localStorage.getPrefix();
    this.collection = application.collections['Common.Collections.Comments'] as CommentCollection;
    this.userCollection = application.collections['Common.Collections.Users'] as Users;
    this.setComparator();
    this.popoverComments.order = oldestFirst;
    this.view = new CommentsView({ store: this.collection }).render();
    const { leftMenu } = application.getController('LeftMenu')!;
    leftMenu.setOptionsPanel('comments', this.view);
    this.view.setupLayout();
    this.view.setOrder(this.getComparator());
    // readConfig resets this collection later, so the listener has to be in place before setApi
    // runs.
    this.listenTo(this.userCollection, 'reset add', () => this.onUpdateUsers());
    // The last argument is the context for handlers given as bare methods, such as avatarsUpdate;
    // without it they would lose the controller.
    NotificationCenter.on(
      {
        'mentions:setusers': this.avatarsUpdate,
        // Buttons and menus give the keys back to the document after their command: the box takes them after that.
        'comment:new': () => queueMicrotask(() => this.addDummyComment()),
        'comment:list': () => leftMenu.showMenu('comments'),
        'doc:mode-changed': (mode: string) => this.setDisabled(mode === 'view', 'mode'),
        'editing:disable': (isDisabled: boolean, parts: { leavesComments?: boolean }, reason: string) =>
          this.setDisabled(isDisabled && !parts.leavesComments, reason),
        'collaboration:sharingdeny': () => this.setDisabled(true, 'sharing'),
        'protect:update': this.onChangeProtectDocument,
      },
      this,
    );
    const shortcuts = application.getController('Common.Controllers.Shortcuts');
    shortcuts?.onAction('InsertComment', () => NotificationCenter.trigger('comment:new'), true);
    this.addListeners({
      LeftMenu: {
        'panel:show': (name: string) => this.onPanel(name, true),
        'panel:hide': (name: string) => this.onPanel(name, false),
      },
      'Common.Views.Comments': {
        'comment:press': (press: CommentPress) => this.onPress(press, false),
        'comment:pick': (comment: Comment) => this.onPick(comment),
        'comment:add': (text: string, isOnDocument: boolean) =>
          this.onCreateComment(this.view, text, false, false, isOnDocument),
        'comment:new': () => this.addDummyComment(),
        'comment:sort': (key: string) => this.setComparator(key),
        'comment:group': (group: string | number) => this.chooseGroup(group),
        'comment:filter': (state: string) => this.chooseState(state),
        'comment:close': () => leftMenu.closeMenu(),
      },
      'Common.Views.ReviewChanges': {
        'comment:menu': ({ items }: Menu) => {
          // The value of an item becomes two flags: 'my' asks with (true, false), 'current' with
          // (false, true), anything else with (false, false). While there is no engine yet, the
          // negated undefined disables each item.
          for (const item of items)
            item.setDisabled(!this.api?.kwe_hasComments(item.value === 'my', item.value === 'current'));
        },
        'comment:removeComments': (which: string) => {
          // Uses the same two flags as the menu above, so a command reaches the comments whose
          // presence enabled its item.
          this.api?.kwe_RemoveAllComments(which === 'my', which === 'current');
          this.complete();
        },
        'comment:resolveComments': (which: string) => {
          this.api?.kwe_ResolveAllComments(which === 'my', which === 'current');
          this.complete();
        },
      },
      'Common.Views.ReviewPopover': {
        'comment:press': (press: CommentPress) => this.onPress(press, true),
        'popover:close': () => this.closePopover(),
      },
    });
  }

  setApi(api: CommentsApi): this {
    // Has to come before readConfig, which asks the engine whether it knows comments on the whole
    // document.
    this.api = api;
    this.readConfig();
    const handlers = {
      kwe_onAddComment: this.onApiAddComment,
      kwe_onAddComments: this.onApiAddComments,
      kwe_onRemoveComment: this.onApiRemoveComment,
      kwe_onRemoveComments: this.onApiRemoveComments,
      kwe_onChangeCommentData: this.onApiChangeCommentData,
      kwe_onChangeComments: this.onChangeComments,
      kwe_onLockComment: this.onApiLockComment,
      kwe_onUnLockComment: this.onApiUnLockComment,
      kwe_onChangeCommentLogicalPosition: this.onApiChangeCommentLogicalPosition,
      kwe_onShowComment: this.onApiShowComment,
      kwe_onHideComment: this.onApiHideComment,
      kwe_onUpdateCommentPosition: this.onApiUpdateCommentPosition,
      kwe_onDocumentPlaceChanged: this.onDocumentPlaceChanged,
      kwe_onDeleteComment: this.onDeleteComment,
      kwe_onFinishComments: this.finishComments,
      kwe_onUnfinished: this.addUnsent,
    };
    // The handlers are plain methods taken off the controller, so each is bound before the engine
    // gets it.
    for (const [event, handler] of Object.entries(handlers))
      api.kwe_registerCallback(event, handler.bind(this) as never);
    api.kwe_registerCallback('kwe_onCloseFile', () => this.forgetDocument());
    // On a phone they would cover what the person writes there.
    api.kwe_registerCallback('kwe_onUserActionEnd', () => {
      // Applies only if the popover has comments, the keyboard is up and the focus is in the
      // engine's own input. Somebody who types in a comment box has the focus elsewhere and keeps
      // the popover.
      if (this.uids.length > 0 && holdsKeyboard() && document.activeElement === g_inputContext?.HtmlArea)
        queueMicrotask(() => this.leaveComments());
    });
    return this;
  }

  /** What the host says of the person and of the document. */
  private readConfig(): void {
    // Reads the host's settings in one go: first the group permissions for the name parser, then
    // the mode, and last the user collection, which is refilled with the current person alone.
    const { editorConfig, document } = this.getApplication().getController('Main')!;
    const { user, customization, mode, lang = 'en', actionLink } = editorConfig;
    // Stays empty unless the link is of the type 'comment'; onApiAddComments looks for this guid
    // when the comments arrive.
    this.linkedGuid = actionLink?.action?.type === 'comment' ? (actionLink.action.data ?? '') : '';
    const { permissions = {} } = document;
    const commentGroups = permissions['commentGroups'] as CommentPermissions | undefined;
    UserInfoParser.setCommentPermissions(commentGroups);
    // Only then do names begin with the groups of their people.
    UserInfoParser.setParser(commentGroups !== undefined);
    this.currentUserId = user?.id ?? '';
    // A permission that is absent counts as granted, because the test is for an explicit false.
    // With mode 'edit' and no 'comment' entry, canComments is true; with mode 'view' it is false
    // whatever the permissions say.
    this.setMode({
      canComments: mode !== 'view' && permissions['comment'] !== false,
      canCommentDocument: this.api?.kwe_hasDocumentComments?.() !== false,
      canEditComments: mode !== 'view',
      canRequestSendNotify: editorConfig.canRequestSendNotify === true,
      canRequestUsers: editorConfig.canRequestUsers === true,
      mentionShare: customization?.mentionShare !== false,
      canUseCommentPermissions: commentGroups !== undefined,
      compatibleFeatures: customization?.compatibleFeatures === true,
      lang,
    });
    const username = UserInfoParser.getCurrentName();
    // Without an id the color is derived from the name, so people who are not identified get one
    // as well.
    const person = {
      id: this.currentUserId,
      idOriginal: this.currentUserId,
      username,
      color: ExternalUsers.getColor(this.currentUserId || username),
      online: true,
      view: mode === 'view',
    };
    this.userCollection.reset([person]);
    this.getApplication().getController('Viewport')?.header.setUsers(this.userCollection);
  }

  /**
   * Stores the settings and passes them on to the view. updatePreviewMode calls it with the very
   * object stored here, after changing canComments in it, so that the view learns of the change.
   */
  setMode(mode: CommentsConfig): void {
    this.mode = mode;
    this.view.setMode(mode);
    this.showSortHint();
  }

  /** Another document takes the place of this one. */
  private forgetDocument(): void {
    // The unfinished comment and the popover go first, then the kept texts and groups, then the
    // list. The redraw stands last so that it finds everything empty.
    this.clearDummyComment(true);
    this.forgetDummy();
    this.view.endNewComment();
    this.onApiHideComment();
    this.subEditStrings.clear();
    this.groupCollection.clear();
    this.collection.reset();
    this.updateComments(true);
  }

  // What may be done

  /** Nobody writes comments until every reason is gone. */
  private setDisabled(isDisabled: boolean, reason: string): void {
    // If 'mode' and 'sharing' are both in the set and 'mode' is lifted, one reason is left and
    // writing stays forbidden. A single boolean would have allowed it again too early.
    if (isDisabled) this.disabledBy.add(reason);
    else this.disabledBy.delete(reason);
    this._state.disableEditing = this.disabledBy.size > 0;
    this.updatePreviewMode();
  }
  onChangeProtectDocument(protection?: DocumentProtection | null): void {
    // An event without protection data changes nothing: the last known protection stays in force.
    if (!protection) return;
    this._state.docProtection = protection;
    this.updatePreviewMode();
  }

  /** Who only reads the document writes no comments either. */
  updatePreviewMode(): void {
    const { disableEditing, docProtection } = this._state;
    const viewmode = disableEditing || docProtection.isReadOnly || docProtection.isFormsOnly;
    // Nothing may happen when the outcome is the same. A second pass in read-only work would store
    // the false already in canComments as the earlier value, and writing would not come back.
    if (viewmode === this.viewmode) return;
    this.viewmode = viewmode;
    // Taken before the next line overwrites it. If canComments was true, it turns false here and
    // true again on leaving; if it was false from the start, it stays false both ways.
    if (viewmode) this.prevcanComments = this.mode.canComments;
    this.mode.canComments = viewmode ? false : this.prevcanComments;
    this.closeEditing();
    this.setMode(this.mode);
    this.updateComments(true);
    // The popover has a list of its own, which gets the permission here, before it is updated or
    // hidden.
    if (this.popover) this.popover.commentsView.canComment = this.mode.canComments;
    if (viewmode) this.popover?.hide();
    else this.popover?.update(true);
  }

  // What people press

  private onPanel(name: string, isShown: boolean): void {
    if (name !== 'comments') return;
    // Beside the list, the marks of settled comments are of use, too.
    this.api?.kwe_markComments?.(true, isShown);
    if (isShown) this.onAfterShow();
  }

  onAfterShow(): void {
    const { view } = this;
    // The panel can be opened before setApi has run, and then there is nothing to bring up to
    // date.
    if (!this.api) return;
    view.updateLayout();
    view.focus();
    // Catches up on work left from the time the panel was hidden. A full update takes precedence,
    // and the filter is applied by itself only if no full update is due.
    if (view.needRender) this.updateComments(true);
    else if (view.needUpdateFilter) this.onUpdateFilter(view.needUpdateFilter);
    view.update();
  }

  private onPick(comment: Comment): void {
    const { leftMenu } = this.getApplication().getController('LeftMenu')!;
    // The panel may lie over the text, so it makes way before the comment is shown there.
    leftMenu.uncoverDocument();
    this.onShowComment(comment.get('uid'), true, true);
  }

  private closePopover(): void {
    this.clearDummyComment();
    this.leaveComments();
    this.complete();
  }
  /**
   * Hides the popover and lets the engine release its comments as well. A comment that was just
   * begun is not cleared here; closePopover does that beforehand.
   */
  private leaveComments(): void {
    this.onApiHideComment();
    this.api?.kwe_releaseComments();
  }

  private complete(): void {
    NotificationCenter.trigger('edit:complete', this.view);
  }

  /**
   * Takes the presses of both lists, told apart by isInPopover. Opening a box for an edit or an
   * answer returns early; resolve, remove, submit and cancel reach complete() at the end, except a
   * submit while writing is forbidden.
   */
  private onPress({ action, comment, replyId, box, text }: CommentPress, isInPopover: boolean): void {
    const uid = comment.get('uid');
    // The panel and the popover have separate flags for the same comment, so that opening a box in
    // one leaves the other as it is.
    const [edit, answer] = isInPopover
      ? (['editTextInPopover', 'showReplyInPopover'] as const)
      : (['editText', 'showReply'] as const);
    // A press in the popover proves that the popover exists, which is what the assertion relies
    // on.
    const list = isInPopover ? this.popover!.commentsView : this.view.commentsView;
    if (action === 'edit' || action === 'reply') {
      // What stands in a box that is open already has been typed by somebody.
      const lists = [list, this.view.commentsView, this.popover?.commentsView];
      // The panel may have been closed since.
      if (this.view.commentsView.begun.includes(comment)) NotificationCenter.trigger('comment:list');
      // Leaves before closeEditing below, which would drop the texts kept for this comment.
      if (lists.some((one) => one?.focusUnsent(comment))) return;
      // So has what waits for the popover to come back.
      if (this.waitingTexts.some((one) => one.comment === comment)) {
        this.onPick(comment);
        if (this.popover?.commentsView.focusUnsent(comment)) return;
      }
      // Closes what else is open before the wanted box opens, so the flag must be set after this
      // line.
      this.closeEditing(uid);
      if (replyId) this.onShowEditReplyComment(uid, replyId, isInPopover);
      else comment.set(action === 'edit' ? edit : answer, true);
      list.focusBoxOf(comment);
      return;
    }
    // The order matters: the unsent texts go to the engine first, their boxes are closed next, and
    // only then is the state switched.
    if (action === 'resolve') {
      // What stands in a box still has been written about it, and would go out of sight with it.
      const unsent = list.unsent.filter((one) => one.comment === comment);
      for (const one of unsent) this.sendText(uid, one.replyId, one.box, one.text);
      // Without unsent text nothing is closed, since nothing was sent that would make a box
      // obsolete.
      if (unsent.length > 0) this.closeEditing(uid);
      this.onResolveComment(uid);
    } else if (action === 'remove' && replyId) this.onRemoveReplyComment(uid, replyId);
    else if (action === 'remove') this.onRemoveComment(uid);
    else if (box === 'dummy') {
      // This box belongs to a comment that the document does not have yet, so submit creates it
      // and any other action discards it.
      if (action === 'submit') this.onAddDummyComment(text);
      else this.clearDummyComment(true);
    } else {
      // It waits in its box until comments may be written again.
      if (action === 'submit' && !this.mode.canComments) return;
      if (action === 'submit') this.sendText(uid, replyId, box, text);
      // Reached by submit and by cancel alike: cancel is simply the case in which nothing was sent
      // before.
      this.closeEditing(uid);
    }
    this.complete();
  }

  /**
   * A reply id wins over the kind of box: with an id the text replaces that answer, with 'answer'
   * alone it becomes a new one, and otherwise it replaces the comment's own text.
   */
  private sendText(uid: string | number, replyId: string | null, box: string, text: string): void {
    if (replyId) this.onChangeReplyComment(uid, replyId, text);
    else if (box === 'answer') this.onAddReplyComment(uid, text);
    else this.onChangeComment(uid, text);
  }

  /** Sends what is being written: the document may go. */
  private finishComments(): void {
    // The boxes are copied into an array first, because a click below may remove some of them from
    // the page.
    const boxes = [this.popover?.commentsView.el, this.view.el].flatMap((el) => [
      ...(el?.querySelectorAll('textarea') ?? []),
    ]);
    // Clicking the box's own button takes the same way as a press by the person, with its checks
    // and its cleaning up.
    for (const box of boxes) if (hasUnsentText(box)) box.parentElement!.querySelector<HTMLElement>('.primary')!.click();
    for (const { comment, replyId, box, text } of this.waitingTexts)
      this.sendText(comment.get('uid'), replyId, box, text);
    // A text left from a comment that was begun has no box any more, so it is sent directly and
    // then forgotten.
    const { leftText } = this;
    if (!leftText) return;
    this.checkMentions(this.addDummy(leftText).kwe_getGuid(), leftText);
    this.forgetDummy();
  }
  /** Adds what would send it, and change nothing here. */
  private addUnsent(changes: (() => void)[]): void {
    // Each change is a function that sends one text when it is called; up to then nothing goes to
    // the engine. They use say, addDummy and addOwn directly, because the handlers for presses
    // would also close boxes and ask about mentions.
    const { txtComment, commentsView } = this.view;
    const lists = this.popover ? [this.popover.commentsView, commentsView] : [commentsView];
    const seen = lists.flatMap((list) => list.unsent);
    for (const { comment, replyId, box, text } of seen)
      if (text)
        changes.push(() => void (box === 'dummy' ? this.addDummy(text) : this.say(comment, replyId, box, text)));
    // A comment with a box on screen is skipped here, since its text was taken above and would
    // otherwise be sent twice.
    for (const { comment, replyId, box, text } of this.waitingTexts)
      if (!seen.some((one) => one.comment === comment)) changes.push(() => void this.say(comment, replyId, box, text));
    const { leftText } = this;
    if (leftText) changes.push(() => void this.addDummy(leftText));
    // The box of the panel is about the whole document, hence the flag.
    if (hasUnsentText(txtComment)) changes.push(() => void this.addOwn(txtComment.value.trim(), true));
  }

  /** Delete was pressed on the mark of a comment. */
  private onDeleteComment(id?: string): void {
    // Falls back on the first comment of the popover when the engine names none; with neither, the
    // search runs with an empty id.
    const comment = this.findComment(id ?? this.uids[0] ?? '');
    // The right to delete depends on the author's name, so being allowed to comment is not enough.
    if (!comment || !this.mode.canComments || !UserInfoParser.canDeleteComment(comment.get('username'))) return;
    this.onRemoveComment(comment.get('uid'));
  }
}
// Has to run before the first instance is used, as methods such as setComparator, called in
// onLaunch, come from the groups.
addMethods(Comments, groups);

Common.Controllers.Comments = Comments;
