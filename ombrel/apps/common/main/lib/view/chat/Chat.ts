/*
 * Draws a chat panel of three stacked parts, people, messages and a text box, and keeps them in
 * step with two stores. Store events lead to the `_onReset…` and `_onAddMessage` methods, which do
 * nothing until `render` has built the page and the scrollers. What is typed leaves only as the
 * "chat:send" event; a message shows up once it is added to the store. The sizes hang on two
 * splitters: 0 ends the people, 1 ends the messages, and the text box takes what remains.
 * `updateLayout` sets both, and typing moves the second.
 */
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { getUserInitials } from '#pravik/common/base/userInitials.ts';
import { isOfInputMethod } from '#pravik/common/view/input/keyboardElements.ts';
import type { ChatMessages } from '../../collection/ChatMessages.ts';
import type { Users } from '../../collection/Users.ts';
import { BaseView } from '../../component/BaseView.ts';
import { type Splitter, VBoxLayout } from '../../component/BoxLayout.ts';
import { Button } from '../../component/Button.ts';
import { isVisible } from '../../core/dom.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Common } from '../../core/namespaces.ts';
import { Scroller } from '../../core/Scroller.ts';
import type { ViewOptions } from '../../core/View.ts';
import type { ChatMessage } from '../../model/ChatMessage.ts';
import type { User } from '../../model/User.ts';
import { ExternalUsers } from '../../util/ExternalUsers.ts';
import { getBoundingClientRect } from '../../util/geometry.ts';
import { texts } from '../../util/Locale.ts';
import { authorPicture, maxCommLength } from '../comments/commentItem.ts';
import { followText, spareOf } from '../comments/growTextBox.ts';
import { pickLink } from './pickLink.ts';

declare module '../../core/namespaces.ts' {
  interface CommonViews {
    Chat: typeof Chat;
  }
}

const t = texts('Common.Views.Chat', {
  textChat: 'Chat',
  textEnterMessage: 'Enter your message here',
  textSend: 'Send',
  textClosePanel: 'Close chat',
});

interface ChatOptions extends ViewOptions {
  storeUsers: Users;
  storeMessages: ChatMessages;
}

/** What stands below the text in its area, in pixels. */
const buttonHeight = 40;
/**
 * The height that the text box is pressed to while its content is measured.
 */
const oneLine = 44;

/** People who write to each other beside the document: "chat:send" (text) and "chat:close". */
export class Chat extends BaseView<ChatOptions> {
  readonly storeUsers: Users;
  readonly storeMessages: ChatMessages;
  readonly usersBoxHeight = 72;
  readonly messageBoxHeight = 70;
  /**
   * Serves twice: as the room kept below the messages, and as the least distance of the second
   * splitter from the top.
   */
  readonly addMessageBoxHeight = 110;
  /**
   * The height that `updateLayout` gives the people unless told to fit the list; dragging a
   * splitter renews it.
   */
  usersCachedHeigt = 72;
  minHeight = oneLine;
  lineHeight = 0;
  /**
   * While this is true, typing leaves the second splitter where it is. Emptying the box by input
   * clears it.
   */
  textBoxAutoSizeLocked: boolean | undefined;
  panelBox!: HTMLElement;
  panelUsers!: HTMLElement;
  panelMessages!: HTMLElement;
  panelOptions!: HTMLElement;
  txtMessage!: HTMLTextAreaElement;
  layout!: VBoxLayout;
  /**
   * Null until `render`, which is how the store handlers know that there is nothing to draw into
   * yet.
   */
  private scrollers: { users: Scroller; messages: Scroller; options: Scroller } | null = null;

  readonly templateUserList = (people: readonly User[]): Markup => html`<ul>${people.map(this.tplUser)}</ul>`;
  /**
   * An arrow field, so that it can be handed to `map` and still be bound to the view.
   */
  readonly tplUser = (user: User): Markup => {
    const { username, color, avatar, initials } = user.attributes;
    return html`<li>${authorPicture(username, color, avatar, initials)}<span>${UserInfoParser.getParsedName(username)}</span></li>`;
  };
  readonly tplMsg = (message: ChatMessage): Markup => {
    // The defaults step in for undefined only: without a parsed name the full username is shown.
    const { username, parsedName = username, usercolor = null, avatar, initials } = message.attributes;
    return html`<li>${authorPicture(username, usercolor, avatar, initials)}
      <div><b>${parsedName}</b><p>${pickLink(message.get('message'))}</p></div></li>`;
  };

  constructor(options: ChatOptions) {
    super({ alias: 'Common.Views.Chat', ...options });
    this.storeUsers = options.storeUsers;
    this.storeMessages = options.storeMessages;
    this.setElement(element(html`<div class="chat-panel"></div>`));
    this.listenTo(this.storeUsers, 'add change reset', () => this._onResetUsers());
    this.listenTo(this.storeMessages, 'add', (message: ChatMessage) => this._onAddMessage(message));
    this.listenTo(this.storeMessages, 'reset', () => this._onResetMessages());
    // The host's pictures of people come later than what these have written.
    NotificationCenter.on('mentions:setusers', (kind: string) => {
      if (kind === 'info') this._onResetMessages();
    });
  }

  /**
   * The order matters: the scrollers must exist before the two resets, which draw what the stores
   * already hold, and `setupLayout` measures the result. "render:after" comes when all of this is
   * done.
   */
  render(): this {
    this.setContent(html`<div id="chat-box" class="layout-ct vbox">
      <div id="chat-users" class="layout-item"><div id="chat-user-ct"></div></div>
      <div id="chat-messages" class="layout-item" role="log"><div id="chat-message-ct"><ul></ul></div></div>
      <div id="chat-options" class="layout-item"><div id="chat-options-ct">
        <textarea id="chat-msg-text" class="comment-textarea" maxlength="${maxCommLength}" placeholder="${t.textEnterMessage}" aria-label="${t.textEnterMessage}" data-hint="1" data-hint-direction="left-top"></textarea>
        <button type="button" id="chat-msg-btn-add" class="btn dlg-btn primary" data-hint="1" data-hint-direction="bottom" data-hint-offset="big">${t.textSend}</button>
      </div></div>
      <div id="chat-header" class="panel-header"><h2>${t.textChat}</h2><span id="chat-btn-close"></span></div>
    </div>`);
    this.panelBox = this.find('#chat-box')!;
    this.panelUsers = this.find('#chat-users')!;
    this.panelMessages = this.find('#chat-messages')!;
    this.panelOptions = this.find('#chat-options')!;
    this.txtMessage = this.find<HTMLTextAreaElement>('#chat-msg-text')!;
    this.scrollers = {
      users: new Scroller({ el: this.find('#chat-user-ct')!, useKeyboard: true, minScrollbarLength: 25 }),
      messages: new Scroller({ el: this.find('#chat-message-ct')!, useKeyboard: true, minScrollbarLength: 40 }),
      options: new Scroller({ el: this.find('#chat-options-ct')! }),
    };
    new Button({
      parentEl: this.find('#chat-btn-close'),
      cls: 'btn-toolbar',
      iconCls: 'toolbar__icon btn-close',
      hint: t.textClosePanel,
    }).on('click', () => this.onClickClosePanel());
    this.find('#chat-msg-btn-add')!.addEventListener('click', () => this._onBtnAddMessage());
    this.txtMessage.addEventListener('keydown', (event) => this._onKeyDown(event));
    this._onResetUsers();
    this._onResetMessages();
    this.setupLayout();
    this.fireEvent('render:after', [this]);
    return this;
  }

  // The lists

  /** Each person once, however many connections they have. */
  _onResetUsers(): void {
    if (!this.scrollers) return;
    const people = new Map<string | undefined, User>();
    // Of several online connections with the same `idOriginal`, the first in the store is shown.
    // Three entries with the ids a, b, a give two people.
    for (const user of this.storeUsers.where({ online: true }))
      if (!people.has(user.get('idOriginal'))) people.set(user.get('idOriginal'), user);
    this.find('#chat-user-ct')!.replaceChildren(element(this.templateUserList([...people.values()])));
    this.scrollers.users.update({ minScrollbarLength: 25, alwaysVisibleY: true });
  }

  _onAddMessage(message: ChatMessage): void {
    const list = this.panelMessages?.querySelector('ul');
    if (!list || !this.scrollers) return;
    // Must come before the template, which reads the colour, picture and initials that this sets
    // on the message.
    this._prepareMessage(message);
    list.append(element(this.tplMsg(message)));
    this.scrollers.messages.update({ minScrollbarLength: 40, alwaysVisibleY: true });
    // The height of the whole list is at least as far as it can scroll, so this asks for the end,
    // where the newest message is.
    this.scrollers.messages.scrollTop(getBoundingClientRect(list).height);
  }

  _onResetMessages(): void {
    this.panelMessages?.querySelector('ul')?.replaceChildren();
    // Goes through `_onAddMessage` for each message, so colours, pictures and initials are looked
    // up afresh on every redraw.
    for (const message of this.storeMessages) this._onAddMessage(message);
  }

  /** What is known of who wrote it. The text itself stays as it was written. */
  _prepareMessage(message: ChatMessage): void {
    // A message without a user id is looked up under the empty string.
    const id = message.get('userid') ?? '';
    const user = this.storeUsers.findOriginalUser(id);
    // For the picture the external users come first and the store second; for the colour below it
    // is the other way round.
    const avatar = ExternalUsers.getImage(id) ?? user?.get('avatar');
    message.set(
      {
        usercolor: user?.get('color') ?? ExternalUsers.getColor(id),
        avatar,
        initials: user?.get('initials') ?? getUserInitials(message.get('parsedName') ?? message.get('username')),
      },
      { silent: true },
    );
    // Asks for the person's details when no picture is known. A "mentions:setusers" notice of kind
    // "info" then redraws the messages.
    if (avatar === undefined) ExternalUsers.get('info', [id]);
  }

  // Writing

  _onBtnAddMessage(): void {
    const text = this.txtMessage.value.trim();
    // Blank text is neither sent nor cleared, which matters for Enter, since that does not pass
    // through the disabled button.
    if (!text) return;
    this.fireEvent('chat:send', [text]);
    this.txtMessage.value = '';
    // Setting `value` from code fires no event, so this one tells those who listen to the box that
    // it is empty and may shrink.
    this.txtMessage.dispatchEvent(new Event('input'));
    this.txtMessage.focus();
  }

  /** Enter makes a new line where a finger would press it by accident. */
  _onKeyDown(event: KeyboardEvent): void {
    // Keys that belong to an input method are left to it, so an Enter that confirms a composed
    // word does not send the message.
    if (isOfInputMethod(event)) return;
    if (event.key === 'Escape') this.onClickClosePanel();
    if (event.key !== 'Enter' || event.shiftKey || matchMedia('(pointer: coarse)').matches) return;
    // Without this, Enter would also put a line break into the box that has just been emptied.
    event.preventDefault();
    this._onBtnAddMessage();
  }

  onClickClosePanel(): void {
    this.fireEvent('chat:close');
  }

  focus(): void {
    // Fits the people to their list rather than to the remembered height, and catches up on
    // resizes that were skipped while the panel was hidden.
    this.updateLayout(true);
    this.txtMessage.focus();
  }

  disableTextBoxButton(): void {
    this.find<HTMLButtonElement>('#chat-msg-btn-add')!.disabled = this.txtMessage.value.trim() === '';
  }

  // Places and sizes

  private heightOf(part: HTMLElement): number {
    return getBoundingClientRect(part).height;
  }

  setupLayout(): void {
    // The limits below are functions that measure the panel at each call, so they stay right after
    // a resize. At a height of 600 the first splitter may go from 72 to 230, the second from 300
    // to 490.
    const { usersBoxHeight: U, messageBoxHeight: M, addMessageBoxHeight: A } = this;
    const height = (): number => this.heightOf(this.panelBox);
    const part = (el: HTMLElement, fmin: () => number, fmax: () => number) => ({
      el,
      rely: true,
      behaviour: 'splitter',
      resize: { hidden: false, autohide: false, fmin, fmax },
    });
    this.layout = new VBoxLayout({
      box: this.panelBox,
      items: [
        part(
          this.panelUsers,
          () => U,
          () => Math.max(U - 20, height() * 0.5 - M),
        ),
        part(
          this.panelMessages,
          () => Math.max(M + U, height() * 0.5),
          () => height() - A,
        ),
        { el: this.panelOptions, stretch: true },
      ],
    });
    this.layout.on('layout:resizedrag', (splitter: Splitter) => {
      this.updateScrolls();
      this.usersCachedHeigt = this.heightOf(this.panelUsers) + 8 + 1;
      this.textBoxAutoSizeLocked = splitter.index !== 1;
    });
    NotificationCenter.on('window:resize', () => {
      if (isVisible(this.el)) this.updateLayout();
    });
    this.updateLayout();
    this.layout.setResizeValue(0, U);
    this.layout.setResizeValue(1, this.messagesEnd());
    this.setupAutoSizingTextBox();
    this.disableTextBoxButton();
    followText(this.txtMessage, () => this.onTextareaInput());
  }

  /**
   * Where the messages end, from the top of the panel: above the options, yet never higher than
   * half the panel. With 600 and options of 110 that is 486; with options of 400 it is 300, not
   * 196.
   */
  private messagesEnd(): number {
    const height = this.heightOf(this.panelBox);
    return Math.max(this.addMessageBoxHeight, Math.max(height * 0.5, height - this.heightOf(this.panelOptions) - 4));
  }

  /** Fits the list of people to those who are there, or to what somebody has dragged it to. */
  updateLayout(applyUsersAutoSizig = false): void {
    const height = this.heightOf(this.panelBox);
    // A panel that is not displayed measures 0, and sizes worked out from that would be
    // meaningless.
    if (height === 0) return;
    const { usersBoxHeight, messageBoxHeight } = this;
    this.layout.setResizeValue(1, this.messagesEnd());
    const wanted = applyUsersAutoSizig ? this.heightOf(this.find('#chat-user-ct > ul')!) : this.usersCachedHeigt;
    const most = Math.floor(height * 0.5) - messageBoxHeight;
    // The lower bound wins over the upper. At 600 a list of 300 gets 230 and one of 50 gets 72; at
    // 200 the upper bound is only 30, and the people still get 72.
    this.layout.setResizeValue(0, Math.max(usersBoxHeight, Math.min(wanted + 2, most)));
    this.updateScrolls();
    // Null means that nobody typed, so an empty box is measured like any other and a lock stays in
    // force.
    this.updateHeightTextBox(null);
  }

  updateScrolls(): void {
    for (const scroller of Object.values(this.scrollers ?? {})) scroller.update();
  }

  setupAutoSizingTextBox(): void {
    this.minHeight = oneLine;
    // Added to `scrollHeight` on each measurement; it is 0 until this has run.
    this.lineHeight = spareOf(this.txtMessage);
  }

  onTextareaInput(): void {
    this.updateHeightTextBox(new Event('input'));
    this.disableTextBoxButton();
  }

  /** The box grows with what is written, as far as the messages leave it room. */
  updateHeightTextBox(event: Event | null): void {
    const { addMessageBoxHeight: A, txtMessage: box } = this;
    const height = this.heightOf(this.panelBox);
    if (event && box.value === '') {
      // An emptied box goes back to its smallest place: 490 in a panel of 600.
      this.layout.setResizeValue(1, Math.max(A, height - A));
      this.textBoxAutoSizeLocked = undefined;
      this.updateScrolls();
      return;
    }
    if (this.textBoxAutoSizeLocked) return;
    // `scrollHeight` is never less than the box itself, so the box is made small first; otherwise
    // it could grow but not shrink again.
    box.style.height = `${this.minHeight}px`;
    const content = Math.max(box.scrollHeight + this.lineHeight, 1);
    box.style.height = '100%';
    const now = this.heightOf(this.panelBox);
    // At 600, content of 200 puts the splitter at 360, content of 44 at 490 instead of 516, and
    // content of 600 at 110, after which the text has to scroll.
    if (this.layout.setResizeValue(1, Math.max(A, Math.min(now - content - buttonHeight, now - A))))
      this.updateScrolls();
  }
}

Common.Views.Chat = Chat;
