/*
 * Turns a comment and its replies into markup, for the panel or the popover. `commentItem` is the
 * way in: it decides what may be changed, then puts together the heading, the message or a box for
 * text, the replies and the way to answer. No events are bound here: the buttons carry a
 * `data-action` and the boxes a `data-box` key, by which the code around them can tell what was
 * used.
 */
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { getUserInitials } from '#pravik/common/base/userInitials.ts';
import { injectIcons } from '../../component/icons/sprite.ts';
import { html, type Markup } from '../../core/markup.ts';
import type { Comment, Reply } from '../../model/Comment.ts';
import { strings } from '../../util/strings.ts';
import { commentTexts as t } from './texts.ts';

/** Where comments are shown: their boxes for text are open in the one place or the other. */
export type CommentPlace = 'panel' | 'popover';

/** A colour that a page can show; what else a record may hold is no colour. */
const cssColor = (color: string | null): string => (color && CSS.supports('color', color) ? color : '#cfcfcf');

/**
 * With an avatar the colour becomes a border, and no colour means no border. Without an avatar the
 * initials stand on the colour, or on grey if there is none that CSS knows. They are hidden from
 * screen readers, being no more than a short form of the name.
 */
export const authorPicture = (
  name: string,
  color: string | null,
  avatar: string | null | undefined,
  initials = getUserInitials(UserInfoParser.getParsedName(name)),
): Markup =>
  avatar
    ? html`<span class="author-picture"><img alt="" src="${avatar}" style="${color && `border: 2px solid ${cssColor(color)}`}"></span>`
    : html`<span class="author-picture" aria-hidden="true" style="background:${cssColor(color)}">${initials}</span>`;

/** A small button of an item; a list knows it by its class. */
export function itemButton(cls: string, icon: string, label: string, action = '', caption = ''): Markup {
  // The icon is drawn by a reference into the page's sprite, so the sprite has to be there.
  injectIcons();
  return html`<button type="button" class="btn-item ${cls}" data-action="${action}" aria-label="${label}"><svg class="icon" aria-hidden="true"><use href="#${icon}"/></svg>${caption && html`<span>${caption}</span>`}</button>`;
}
/**
 * Takes the action first, whereas `itemButton` takes the class first.
 */
const button = (action: string, cls: string, icon: string, label: string): Markup =>
  itemButton(cls, icon, label, action);

/** A box for text. What is typed there is found again by its key when the item is drawn anew. */
const textBox = (key: string, text: string, hint: string, ok: string, place: CommentPlace): Markup =>
  html`<div class="comment-edit">
    <textarea class="comment-textarea" data-box="${key}" aria-keyshortcuts="Control+Enter" rows="2" maxlength="${maxCommLength}" placeholder="${hint}" aria-label="${hint}">${text}</textarea>
    <div class="comment-buttons">
      <button type="button" class="btn dlg-btn primary" id="${place === 'panel' ? 'id-comments-change' : 'id-comments-change-popover'}" data-action="submit">${ok}</button>
      <button type="button" class="btn dlg-btn" data-action="cancel">${t.textCancel}</button>
    </div>
  </div>`;

/** The longest comment that files take. */
export const maxCommLength = 32767;

/**
 * Each place has its own flag, so a text opened for editing in the popover is not opened in the
 * panel as well.
 */
const isEdited = (said: Comment | Reply, place: CommentPlace): boolean =>
  said.attributes[place === 'panel' ? 'editText' : 'editTextInPopover'];

const heading = (said: Comment | Reply, buttons: Markup): Markup => {
  const { username, usercolor, avatar, date } = said.attributes;
  return html`<header>${authorPicture(username, usercolor, avatar)}
    <span class="author"><b>${UserInfoParser.getParsedName(username)}</b><time>${date}</time></span>${buttons}</header>`;
};

/** Who comes to the buttons of a comment hears whose it is, and what it says. */
export function nameOf(said: Comment | Reply): string {
  // Comments and replies keep their text under different names, and the presence of `comment`
  // tells them apart. Ann's "Hi" becomes "Ann: Hi". With an empty text just "Ann" is left, without
  // a colon.
  const text = 'comment' in said.attributes ? said.attributes.comment : said.attributes.reply;
  return [UserInfoParser.getParsedName(said.attributes.username), text].filter(Boolean).join(': ');
}

/**
 * `canChange` is worked out once for the whole comment, so a locked comment locks its replies too.
 * On top of that each reply needs its own `editable` or `removable`.
 */
const replyItem = (reply: Reply, place: CommentPlace, canChange: boolean): Markup => {
  const { id, reply: text, editable, removable, hide } = reply.attributes;
  // A hidden reply gives empty markup, not null, so the caller can put it in like the others.
  if (hide) return html``;
  const buttons = html`${canChange && editable && button('edit', 'btn-edit-common', 'btn-edit', t.textEdit)}${
    canChange && removable && button('remove', 'btn-delete', 'btn-delete', t.textDelete)
  }`;
  // The id is part of the key of the box, so that texts begun in several replies are not mixed up
  // with each other or with the boxes "comment" and "answer".
  return html`<div class="comment-reply" role="group" aria-label="${nameOf(reply)}" data-reply="${id}">${heading(reply, buttons)}${
    isEdited(reply, place)
      ? textBox(`reply ${id}`, text, t.textReplyHint, t.textSave, place)
      : html`<p class="comment-message">${text}</p>`
  }</div>`;
};

/** A comment with its answers. */
export function commentItem(comment: Comment, place: CommentPlace, canComment: boolean): Markup {
  const { uid, dummy, quote, comment: text, resolved, replys, hint, lock, lockuserid } = comment.attributes;
  const { editable, removable, showReply, showReplyInPopover, hideAddReply } = comment.attributes;
  // A comment still to be written has no author line, buttons or replies: it is one empty box.
  if (dummy) return textBox('dummy', '', t.textEnterCommentHint, t.textAdd, place);
  // Changing takes the right to comment, and a comment that is neither a hint nor locked by
  // somebody.
  const canChange = canComment && !hint && !lock;
  const isAnswered = place === 'panel' ? showReply : showReplyInPopover;
  // Both buttons send the same action, "resolve", so whoever handles it has to look at the present
  // state to know which way to turn.
  const settle = resolved
    ? button('resolve', 'btn-resolve comment-resolved', 'btn-resolve', t.textOpenAgain)
    : button('resolve', 'btn-resolve', 'btn-resolve', t.textResolve);
  // Stands in for the button where nothing may be changed, so that the state can still be read. An
  // open comment shows nothing there.
  const mark = resolved && html`<span class="i-comment-resolved">${t.textResolved}</span>`;
  const buttons = html`${canChange && editable && button('edit', 'btn-edit-common', 'btn-edit', t.textEdit)}${
    canChange && removable && button('remove', 'btn-delete', 'btn-delete', t.textDelete)
  }${canChange ? settle : mark}`;
  // Offered while no answer is being written. A resolved comment has to be opened again before it
  // gets this button.
  const add = html`<button type="button" class="comment-add-reply" data-action="reply">${t.textReply}</button>`;
  // The quoted text appears in the panel alone. A lock adds a last line that names its holder.
  return html`${heading(comment, buttons)}
    ${place === 'panel' && quote && html`<blockquote class="comment-quote" data-uid="${uid}">${quote}</blockquote>`}
    ${
      isEdited(comment, place)
        ? textBox('comment', text, t.textEnterCommentHint, t.textSave, place)
        : html`<p class="comment-message">${text}</p>`
    }
    ${replys.map((reply) => replyItem(reply, place, canChange))}
    ${isAnswered ? textBox('answer', '', t.textReplyHint, t.textReply, place) : canChange && !hideAddReply && !resolved && add}
    ${lock && html`<div class="comment-lock"><span>${strings.format(t.textLocked, lockuserid)}</span></div>`}`;
}
